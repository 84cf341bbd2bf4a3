#include "ui/analysis/contour/contour_profile.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "platform/file.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace gridman {
namespace {

constexpr std::string_view signature = "\"Contour v.2\"";

/// In the order of the file.
std::array<std::int32_t*, 9> fieldsOf(LevelStyle& style) {
    auto& [brush, border, line] = style;
    return {&border.width, &border.pattern, &border.colour, &brush.pattern, &brush.fore,
            &brush.back,   &line.width,     &line.pattern,  &line.colour};
}

std::optional<Level> parseLevel(std::string_view line) {
    const std::vector<std::string_view> texts = platform::split(line, ',');
    Level level{};
    const auto fields = fieldsOf(level.style);
    const std::optional<double> value = platform::parseReal(texts.front());
    if (!value || texts.size() != 1 + fields.size()) return {};
    level.value = *value;
    for (std::size_t index = 0; index < fields.size(); ++index) {
        const std::optional<std::int64_t> number = platform::parseInteger(texts[index + 1]);
        if (!number || !std::in_range<std::int32_t>(*number)) return {};
        *fields[index] = static_cast<std::int32_t>(*number);
    }
    return level;
}

std::optional<std::vector<Level>> readLevels(platform::TextFile& file) {
    std::string line;
    if (!file.readLine(line) || line.find(',') == std::string::npos) return {};
    const std::optional<std::int64_t> announced = platform::parseInteger(platform::split(line, ',').front());
    if (!announced || *announced < 1 || *announced > mostLevels + 1) return {};

    std::vector<Level> levels;
    while (file.readLine(line)) {
        if (platform::trimmed(line).empty()) continue;
        const std::optional<Level> level = parseLevel(line);
        if (!level || std::ssize(levels) == *announced) return {};
        levels.push_back(*level);
    }
    if (std::ssize(levels) != *announced || !std::ranges::is_sorted(levels, {}, &Level::value)) return {};
    return levels;
}

/// From `decimals` on, as many as keep every value within a hundredth of the way to its neighbours.
int decimalsFor(std::span<const Level> levels, int decimals) {
    constexpr int mostDecimals = 40;
    constexpr double allowedShare = 0.01;
    const auto blurs = [&decimals](const Level& below, const Level& above) {
        const auto error = [&decimals](double value) {
            return std::abs(platform::leadingReal(platform::formatFixed(value, decimals)) - value);
        };
        const double gap = above.value - below.value;
        return gap > 0 && std::max(error(below.value), error(above.value)) > allowedShare * gap;
    };
    while (decimals < mostDecimals && std::ranges::adjacent_find(levels, blurs) != levels.end()) ++decimals;
    return decimals;
}

}  // namespace

ContourProfileFile ContourProfileFile::read(const std::string& path) {
    platform::TextFile file(path);
    std::string line;
    if (!file.readLine(line) || platform::trimmed(line) != signature) return {Reading::NoProfile};
    std::optional<std::vector<Level>> levels = readLevels(file);
    if (!levels) return {Reading::Damaged};
    return {Reading::Sound, std::move(*levels)};
}

void ContourProfileFile::write(const std::string& path, const LevelList& levels, int decimals) {
    std::vector<Level> bounds = levels.allBounds();
    const auto text = [decimals = decimalsFor(bounds, decimals)](double value) {
        return platform::formatFixed(value, decimals);
    };
    const double first = levels.lower(0);
    const double last = levels.lower(levels.count() - 1);

    platform::NewFile file(path);
    file.writeLine(signature);
    file.writeLine(std::to_string(bounds.size()) + ',' + text((last - first) / levels.count()) + ',' + text(last) +
                   ',' + text(first));
    for (Level& level : bounds) {
        std::string line = text(level.value);
        // Rounded inwards, an outer bound would leave the summit or the deepest pit outside all bands.
        const double written = platform::leadingReal(line);
        if ((&level == &bounds.back() && written < level.value) ||
            (&level == &bounds.front() && written > level.value)) {
            line = platform::formatExact(level.value);
        }
        for (const std::int32_t* field : fieldsOf(level.style)) line += ',' + std::to_string(*field);
        file.writeLine(line);
    }
    file.commit();
}

ColourStops ContourProfileFile::colourStops() const {
    ColourStops colours;
    for (const Level& level : std::span(bounds).first(std::min<std::size_t>(bounds.size(), gridfile::maxInflections))) {
        colours.stops.push_back(gridfile::makeInflection(static_cast<float>(level.value),
                                                         gridfile::unpackHostColour(level.style.line.colour)));
    }
    return colours;
}

}  // namespace gridman

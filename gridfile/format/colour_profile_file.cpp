// Profiles in files: the kind, the number of stops, then a line "value red green blue" for each.
#include <algorithm>
#include <cmath>

#include "gridfile/format/colour_profile.h"
#include "gridfile/format/status.h"
#include "platform/file.h"
#include "platform/float_text.h"
#include "platform/numbers.h"
#include "platform/path.h"
#include "platform/text.h"

namespace gridfile {
namespace {

constexpr std::string_view byValueKind = "VKTR_LUCP_AA_QoLeSt";
constexpr std::string_view byPercentileKind = "VKTR_LUCP_AB_QOLEST";

std::optional<std::uint8_t> takeChannel(std::string_view& text) {
    const auto channel = platform::takeInteger(text);
    if (!channel || *channel < 0 || *channel > 255) return std::nullopt;
    return static_cast<std::uint8_t>(*channel);
}

void skipSpace(std::string_view& text) {
    while (!text.empty() && platform::isSpace(text.front())) text.remove_prefix(1);
}

std::optional<ColourInflection> takeStop(std::string_view& text, bool byPercentile) {
    const auto value = platform::takeReal(text);
    if (!value || !std::isfinite(static_cast<float>(*value))) return std::nullopt;
    if (byPercentile && (*value < 0 || *value > 100)) return std::nullopt;
    const auto red = takeChannel(text);
    const auto green = takeChannel(text);
    const auto blue = takeChannel(text);
    if (!red || !green || !blue) return std::nullopt;
    return ColourInflection{static_cast<float>(*value), *red, *green, *blue};
}

/// Leaves `text` at the item that is at fault.
ProfileFile::Outcome takeProfile(std::string_view& text, ColourProfile& profile) {
    using enum ProfileFile::Outcome;
    skipSpace(text);
    profile.byPercentile = text.starts_with(byPercentileKind);
    if (!profile.byPercentile && !text.starts_with(byValueKind)) return NotAProfile;
    text.remove_prefix(byValueKind.size());

    skipSpace(text);
    const auto count = platform::takeInteger(text);
    if (!count || *count < 0) return BadCount;
    while (std::ssize(profile.stops) < *count) {
        skipSpace(text);
        std::string_view rest = text;
        const auto stop = takeStop(rest, profile.byPercentile);
        if (!stop) return BadStop;
        profile.stops.push_back(*stop);
        text = rest;
    }
    return Complete;
}

}  // namespace

ProfileFile readProfileFile(const std::string& path) {
    const std::string text = withFileStatus([&] { return platform::readWholeFile(path); });
    ProfileFile file;
    file.profile.name = platform::fileNameOf(path);
    std::string_view rest = text;
    file.outcome = takeProfile(rest, file.profile);
    if (file.outcome != ProfileFile::Outcome::Complete) {
        file.faultyLine = 1 + static_cast<int>(std::count(text.data(), rest.data(), '\n'));
    }
    return file;
}

void writeProfileFile(const std::string& path, const ColourProfile& profile) {
    withFileStatus([&] {
        platform::NewFile file(path);
        file.writeLine(profile.byPercentile ? byPercentileKind : byValueKind);
        file.writeLine(std::to_string(profile.stops.size()));
        for (const ColourInflection& stop : profile.stops) {
            file.writeLine(platform::formatFixedAsFloat(stop.value, 6) +
                           platform::formatted(" %u %u %u", stop.red, stop.green, stop.blue));
        }
        file.commit();
    });
}

}  // namespace gridfile

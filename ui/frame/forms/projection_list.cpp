#include "ui/frame/forms/projection_list.h"

#include <algorithm>

#include "gridfile/format/units.h"
#include "platform/file.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace gridman {
namespace {

constexpr std::string_view headerOpening = "\"---";
constexpr std::string_view headerClosing = "---\"";
constexpr const char* longLatName = "Longitude / Latitude";

/// Takes what stands before `end` off the front of `text`, and `end` with it.
std::string_view takeUpTo(std::string_view& text, std::string_view end) {
    const std::string_view piece = text.substr(0, text.find(end));
    text.remove_prefix(std::min(piece.size() + end.size(), text.size()));
    return piece;
}

ListedProjection memberOf(std::string_view line) {
    line.remove_prefix(1);
    const bool isQuoted = line.find('"') != std::string_view::npos;
    ListedProjection member{std::string(takeUpTo(line, isQuoted ? "\"" : ",")), {}};
    if (isQuoted) takeUpTo(line, ",");
    member.parameters = line;
    std::erase_if(member.parameters, platform::isSpace);
    return member;
}

void addLine(std::vector<ProjectionCategory>& categories, std::string_view line) {
    if (line.empty()) return;
    if (categories.empty()) categories.emplace_back();
    if (line.find(headerOpening) == std::string_view::npos) {
        if (ListedProjection member = memberOf(line); !member.name.empty()) categories.back().members.push_back(member);
        return;
    }
    takeUpTo(line, headerOpening);
    // What stands before the first header belongs to its category.
    if (!categories.back().name.empty()) categories.emplace_back();
    categories.back().name = platform::trimmed(takeUpTo(line, headerClosing));
}

std::vector<ProjectionCategory> readCategories(const std::string& path) {
    std::vector<ProjectionCategory> categories;
    try {
        platform::TextFile file(path);
        for (std::string line; file.readLine(line);) {
            if (!platform::isUtf8(line)) line = platform::CodePage::ansi().toUtf8(line);
            addLine(categories, platform::trimmed(line));
        }
    } catch (const platform::FileError&) {
        return {};
    }
    return categories;
}

std::string takeUnit(std::string_view& parameters) {
    const std::optional<std::int64_t> number = platform::parseInteger(takeUpTo(parameters, ","));
    return number && *number == static_cast<int>(*number) ? UnitAbbreviationToken(static_cast<int>(*number)) : "";
}

/// A datum of the list's own is its number; one that is given in full has its figure and shift behind that.
std::string takeDatum(std::string_view& parameters) {
    std::string datum(takeUpTo(parameters, ","));
    for (int further = datum == "999" ? 4 : datum == "9999" ? 9 : 0; further > 0; --further) {
        datum.append(",").append(takeUpTo(parameters, ","));
    }
    return datum;
}

}  // namespace

std::vector<ProjectionCategory> readProjectionList(const std::string& path) {
    std::vector<ProjectionCategory> categories = readCategories(path);
    const bool isEmpty = std::ranges::all_of(categories, [](const auto& category) { return category.members.empty(); });
    if (isEmpty) return {{longLatName, {{longLatName, "1,104"}}}};
    return categories;
}

std::optional<std::string> clauseOfParameters(std::string_view parameters) {
    constexpr int optionStep = 1000;  // added to a projection's number for an affine part or bounds
    const std::string earth = "CoordSys Earth Projection ";
    std::string_view rest = parameters;
    const std::string projection(takeUpTo(rest, ","));
    if (platform::leadingInteger(projection) % optionStep == 1) return earth + std::string(parameters);

    const bool isPlane = projection == "0";
    const std::string datum = isPlane ? "" : takeDatum(rest);
    const std::string unit = takeUnit(rest);
    if (unit.empty()) return {};
    if (isPlane) return "CoordSys Nonearth Units " + unit;
    return earth + projection + ", " + datum + "," + unit + (rest.empty() ? "" : ", ") + std::string(rest);
}

std::string UnitAbbreviationToken(int unitNumber) {
    const auto code = static_cast<gridfile::GridUnitCode>(unitNumber);
    if (static_cast<int>(code) != unitNumber || !gridfile::isDistanceUnit(code)) return {};
    return '"' + std::string(gridfile::gridUnit(code).clauseName) + '"';
}

}  // namespace gridman

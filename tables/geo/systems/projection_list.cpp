/*
 * Finds the display name of a coordinate system in the projection list file. Each readable line
 * becomes a member with a name, a projection number and parameters, and the lookup returns the
 * first one that CompareCoordSysParams accepts. Members and the stamp of their file are kept
 * between calls, so both must change together.
 */
#include "tables/geo/systems/projection_list.h"

#include <vector>

#include "platform/file.h"
#include "platform/file_stamp.h"
#include "platform/numbers.h"
#include "platform/text.h"
#include "tables/errors/message_table.h"
#include "tables/files/file_paths.h"
#include "tables/geo/systems/coordsys_text.h"
#include "tables/geo/systems/units.h"
#include "tables/table_error.h"

namespace tabrix::geo {
namespace {

constexpr int listNameMessage = 6000;

struct Member {
    std::string name;
    std::int16_t projectionId;
    CoordSysParams params;
};

/// The numbers behind a name, each after a comma.
std::vector<ProjectionValue> valuesOf(std::string_view text) {
    std::vector<ProjectionValue> values;
    // Trimming on each turn allows blanks before a comma. A comma without a number discards the
    // values already read, so that a damaged line is not taken for a shorter one.
    while ((text = platform::trimmed(text)).starts_with(',')) {
        text.remove_prefix(1);
        const auto value = platform::takeReal(text);
        if (!value) return {};
        values.emplace_back(*value);
    }
    return values;
}

/// Nothing for a category, and for a line that cannot be read.
std::optional<Member> memberOf(std::string_view line) {
    line = platform::trimmed(line);
    // The search starts behind the opening quote. On an empty line it finds nothing, which the
    // next test catches.
    const std::size_t nameEnd = line.find('"', 1);
    if (!line.starts_with('"') || nameEnd == std::string_view::npos) return std::nullopt;
    const std::string name(line.substr(1, nameEnd - 1));
    const auto values = valuesOf(line.substr(nameEnd + 1));

    // Exactly two values with a leading 0 mean a NonEarth system. valuesOf stores only doubles, so
    // std::get cannot fail here.
    if (values.size() == 2 && std::get<double>(values[0]) == nonEarthProjection) {
        const double units = std::get<double>(values[1]);
        // The range is checked while the value is still a double, before it is narrowed to a unit
        // code.
        if (units < 0 || units >= unit::count) return std::nullopt;
        return Member{name, nonEarthProjection, nonEarthParams(static_cast<std::int16_t>(units))};
    }
    // Refused or left-over values make the line unreadable, but don't keep the rest of the list
    // from loading.
    try {
        const ProjectionList list = ParseProjectionParams(values);
        if (list.valuesUsed == values.size()) return Member{name, list.projectionId, list.params};
    } catch (const TableError&) {
    }
    return std::nullopt;
}

std::vector<Member> readMembers(const std::string& path) {
    std::vector<Member> members;
    platform::TextFile file(path);
    for (std::string line; file.readLine(line);) {
        if (auto member = memberOf(line)) members.push_back(std::move(*member));
    }
    return members;
}

}  // namespace

// The file's base name is itself a message text, to which the extension of its kind is added.
std::string projectionListPath() {
    const std::string name = GetMessageText(listNameMessage) + std::string(FileKindExtension(FileKind::Prj));
    return LocateSupportFile(name, FileKind::Prj).value_or("");
}

std::optional<std::string> LookupProjectionName(const CoordSysContext& context) {
    static platform::FileStamp stampOfMembers;
    static std::vector<Member> members;

    const std::string path = projectionListPath();
    if (path.empty()) return std::nullopt;
    if (const auto stamp = platform::FileStamp::of(path); stamp != stampOfMembers) {
        try {
            members = readMembers(path);
        } catch (const platform::FileError&) {
            return std::nullopt;
        }
        // Set only after a complete read, so a file that could not be read is tried again on the
        // next call.
        stampOfMembers = stamp;
    }
    for (const Member& member : members) {
        if (CompareCoordSysParams(member.projectionId, member.params, context.projectionId, context.params)) {
            return member.name;
        }
    }
    return std::nullopt;
}

}  // namespace tabrix::geo

#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/door.h"

/// The host's list of projections: headers `"--- category ---"`, and under each its members `"name", parameters`.
namespace gridman LU_DOOR {

struct ListedProjection {
    std::string name;        ///< UTF-8
    std::string parameters;  ///< numbers and commas, without blanks

    bool operator==(const ListedProjection&) const = default;
};

struct ProjectionCategory {
    std::string name;
    std::vector<ListedProjection> members;
};

/// Reads the list. Without a readable file, or members in it, it holds longitude and latitude alone.
std::vector<ProjectionCategory> readProjectionList(const std::string& path);

/// The CoordSys clause for a member's parameters; nothing when its units field names no unit.
std::optional<std::string> clauseOfParameters(std::string_view parameters);

/// A distance unit's abbreviation in double quotes; empty for any other number.
std::string UnitAbbreviationToken(int unitNumber);

}  // namespace gridman

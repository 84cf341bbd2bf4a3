#pragma once

// The projection list file gives systems their display names. Its lines are "--- category ---" in quotes, or
// "name", values: those of a clause with units as codes, a NonEarth system being 0 and its units.

#include <optional>
#include <string>

#include "platform/door.h"
#include "tables/geo/systems/coordsys_context.h"

namespace tabrix LU_DOOR {
namespace geo {

/// The path of that file; empty when the file is nowhere to be found.
std::string projectionListPath();

/// The name of the list's first member that is the same system. The file is read again only when it has changed.
std::optional<std::string> LookupProjectionName(const CoordSysContext& context);

}  // namespace geo
}  // namespace tabrix

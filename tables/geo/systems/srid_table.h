#pragma once

// Spatial reference ids: the numbers by which database servers know coordinate systems.

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "platform/door.h"
#include "tables/geo/systems/coordsys_context.h"

namespace tabrix LU_DOOR {
namespace geo {

struct SridRow {
    std::int32_t code;
    /// As `FormatCoordSysClause` writes it without bounds; or asterisks and a name, for a system that has no clause.
    std::string_view text;
};

/// The servers' codes whose datum and projection are known here. A code may stand more than once.
std::span<const SridRow> SridTable();

/// The code of the first row whose text is the system's clause. Bounds don't count.
std::optional<std::int32_t> FindSridForCoordSys(const CoordSysContext& context);

/// Gives longitude/latitude without a datum the ellipsoid of WGS 84, so that it is looked up as that. Tells whether
/// it changed the context.
bool NormalizeSridEllipsoid(CoordSysContext& context);

}  // namespace geo
}  // namespace tabrix

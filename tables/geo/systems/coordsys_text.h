#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <string>
#include <variant>

#include "platform/door.h"
#include "tables/geo/systems/coordsys_context.h"

namespace tabrix LU_DOOR {
namespace geo {

/// One value of an "Earth Projection" list. Only units may be texts.
using ProjectionValue = std::variant<double, std::string>;

/// The code of a distance unit's name. Throws 606 for no unit's name and 646 for an area unit's.
std::int16_t distanceUnitNamed(const std::string& name);

/// Gives a block its affine part. Throws 1357 when that cannot be inverted.
void setAffine(CoordSysParams& params, std::int16_t units, const std::array<double, 6>& coefficients);

struct ProjectionList {
    std::int16_t projectionId = 0;
    CoordSysParams params;
    std::optional<TbxlRect> bounds;
    std::size_t valuesUsed = 0;  ///< a missing value reads as 0 and counts, so this may exceed the values given
};

/// Decodes projection, datum, units, parameters, and the affine part and bounds where the thousands of the projection
/// number announce them.
ProjectionList ParseProjectionParams(std::span<const ProjectionValue> values);

enum class WithBounds : bool { No, Yes };

/// The clause of a system, beginning with "CoordSys"; one system always gives the same text. Empty when it is longer
/// than `maxLength`, or the system has no valid units: a clause is never cut.
std::string FormatCoordSysClause(const CoordSysContext& context, std::size_t maxLength, WithBounds withBounds);

}  // namespace geo
}  // namespace tabrix

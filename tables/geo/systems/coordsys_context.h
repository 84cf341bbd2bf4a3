#pragma once

#include <cstdint>

#include "platform/door.h"
#include "tables/geo/systems/coordsys_record.h"

namespace tabrix LU_DOOR {
namespace geo {

/// The integer grid on which objects are stored: i = round((x - centre) * scale). The longer side of the bounds spans
/// two thousand million steps.
struct IntegerGrid {
    TbxlPoint centre{};
    double scale = 1;
};

/// A coordinate system ready for work. It is a plain value: copy it freely, read it from any thread.
struct CoordSysContext {
    std::int16_t projectionId = -1;  ///< -1 until it is set up
    CoordSysParams params;
    TbxlRect bounds{};
    std::int16_t units = 0;
    IntegerGrid grid;
};

/// Sets a context up with the default bounds of its projection.
void InitCoordSysProjection(CoordSysContext& context, std::int16_t projectionId, const CoordSysParams& params);
void InitCoordSys(CoordSysContext& context, std::int16_t projectionId, const CoordSysParams& params,
                  const TbxlRect& bounds);

/// Keeps the bounds and derives the integer grid. Bounds without extent, or not finite, give way to the defaults.
void SetCoordSysBounds(CoordSysContext& context, const TbxlRect& bounds);

/// The context of a record as it stands.
CoordSysContext contextOf(const TbxlCoordSys& record);
/// The context of a record that a caller gave: an invalid projection id throws 644, and the customary bounds of
/// longitude/latitude, (-360, -90) (360, 90), give way to the default ones.
CoordSysContext CoordSysFromTbxl(const TbxlCoordSys& record);
TbxlCoordSys recordOf(const CoordSysContext& context);

bool IsValidProjectionId(int projectionId);
inline std::int16_t GetRecordKind(const CoordSysContext& context) {
    return context.projectionId;
}
inline const CoordSysParams& GetCoordSysParams(const CoordSysContext& context) {
    return context.params;
}
inline std::int16_t GetCoordSysUnits(const CoordSysContext& context) {
    return context.units;
}
/// The bounds expressed in a distance unit.
TbxlRect GetCoordSysBounds(const CoordSysContext& context, int units);
TbxlRect GetProjectionDefaultBounds(std::int16_t projectionId, const CoordSysParams& params);

/// Whether two descriptions mean the same system. Parameters count to the twelve digits that a clause keeps.
bool CompareCoordSysParams(std::int16_t idA, const CoordSysParams& a, std::int16_t idB, const CoordSysParams& b);
/// The same test on contexts: bounds don't count.
bool IsSameCoordSys(const CoordSysContext& a, const CoordSysContext& b);
/// Whether id, parameters and bounds are exactly equal.
bool AreCoordSysIdentical(const CoordSysContext& a, const CoordSysContext& b);

void ClearCoordSysParams(CoordSysParams& params);
/// Sets the parameters to those of longitude/latitude without a datum.
void InitDefaultCoordSysParams(CoordSysParams& params);
CoordSysParams nonEarthParams(std::int16_t units);

/// The units before any affine transformation.
std::int16_t baseUnits(std::int16_t projectionId, const CoordSysParams& params);

/// Derives the inverse affine coefficients; false, with nothing changed, when there are none.
bool InvertAffine(CoordSysParams& params);

inline TbxlPoint applyAffine(const std::array<double, 6>& c, TbxlPoint p) {
    return {c[0] * p.x + c[1] * p.y + c[2], c[3] * p.x + c[4] * p.y + c[5]};
}

}  // namespace geo
}  // namespace tabrix

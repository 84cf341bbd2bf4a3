/*
 * Measures the distance between two points, either in the plane of their system or along a great
 * circle after taking them to degrees, and converts it to the wanted unit.
 */
#include "tables/geo/systems/distance.h"

#include <algorithm>
#include <cmath>

#include "tables/geo/systems/projection.h"
#include "tables/geo/systems/units.h"

namespace tabrix::geo {

double sphereDistanceMetres(TbxlPoint a, TbxlPoint b) {
    // Squaring the half-angle sines makes whole turns irrelevant: longitudes -179 and 179 count as
    // 2 degrees apart.
    const double north = std::sin((b.y - a.y) * radiansPerDegree / 2);
    const double east = std::sin((b.x - a.x) * radiansPerDegree / 2);
    const double haversine =
        north * north + std::cos(a.y * radiansPerDegree) * std::cos(b.y * radiansPerDegree) * east * east;
    return 2 * earthRadiusMetres * std::asin(std::sqrt(std::clamp(haversine, 0.0, 1.0)));
}

std::optional<double> GetPointDistance(TbxlPoint a, TbxlPoint b, const CoordSysContext& context, int units,
                                       Measure measure) {
    double distance = 0;
    if (context.projectionId == nonEarthProjection ||
        (context.projectionId != longLatProjection && measure == Measure::Plane)) {
        // Dividing the two factors first makes the ratio exactly 1 for equal units, so the
        // distance is not rounded again.
        distance = std::hypot(b.x - a.x, b.y - a.y) * (metresPerUnit(context.units) / metresPerUnit(units));
    } else {
        const Projector projector(context);
        if (!projector.toGeographic(a) || !projector.toGeographic(b)) return std::nullopt;
        distance = sphereDistanceMetres(a, b) / metresPerUnit(units);
    }
    // Catches NaN and infinite coordinates, and a unit size of zero, which would turn the division
    // into infinity or NaN.
    if (!std::isfinite(distance)) return std::nullopt;
    return distance;
}

}  // namespace tabrix::geo

#include "spatial/coordinates/ground_measure.h"

#include <cmath>

#include "spatial/operation.h"
#include "tables/geo/systems.h"

namespace spatial {
namespace {

namespace geo = tabrix::geo;

/// Keeps the cells on a pole from having no width at all.
constexpr double narrowestParallel = 1e-9;
/// Below this sine of their angle two places are the same or opposite, and have no one great circle.
constexpr double leastSine = 1e-12;

}  // namespace

GroundMeasure::GroundMeasure(const gridfile::GridHeader& grid)
    : system_(systemOf(grid.coordSys)),
      metresPerUnit_(isLongLat() ? geo::earthRadiusMetres * radiansPerDegree : geo::metresPerUnit(unitsOf(system_))) {
    require(metresPerUnit_ > 0, status::badCoordSys, grid.coordSys);
}

double GroundMeasure::metresPerUnitEast(double y) const {
    return isLongLat() ? metresPerUnit_ * std::max(std::cos(y * radiansPerDegree), narrowestParallel) : metresPerUnit_;
}

double GroundMeasure::metresBetween(Point from, Point to) const {
    return isLongLat() ? geo::sphereDistanceMetres(from, to) : distanceBetween(from, to) * metresPerUnit_;
}

Point GroundMeasure::between(Point from, Point to, double share) const {
    const double angle = isLongLat() ? metresBetween(from, to) / geo::earthRadiusMetres : 0;
    if (std::sin(angle) < leastSine || share == 0 || share == 1) return pointBetween(from, to, share);
    // Spherical interpolation of the two unit vectors, with longitudes counted from that of `from`.
    const double fromWeight = std::sin((1 - share) * angle);
    const double toWeight = std::sin(share * angle);
    const double toParallel = toWeight * std::cos(to.y * radiansPerDegree);
    const double turn = (to.x - from.x) * radiansPerDegree;
    const double x = fromWeight * std::cos(from.y * radiansPerDegree) + toParallel * std::cos(turn);
    const double y = toParallel * std::sin(turn);
    const double z = fromWeight * std::sin(from.y * radiansPerDegree) + toWeight * std::sin(to.y * radiansPerDegree);
    return {from.x + std::atan2(y, x) / radiansPerDegree, std::atan2(z, std::hypot(x, y)) / radiansPerDegree};
}

double metresPerHeightUnit(const gridfile::GridHeader& grid) {
    const gridfile::GridUnitCode kind = grid.surface->valueKind;
    const std::optional<double> metres = gridfile::metresPerUnit(kind);
    if (!metres) throw StatusError(status::noDistanceUnit(static_cast<std::uint32_t>(kind)), grid.gridPath);
    return *metres;
}

double curvatureDrop(double radiusFactor, double metresPerHeightUnit) {
    return radiusFactor > 0 ? 1 / (2 * radiusFactor * geo::earthRadiusMetres * metresPerHeightUnit) : 0;
}

}  // namespace spatial

#include "desk/data/coord_system.h"

#include <cmath>
#include <vector>

#include "desk/data/host_error.h"
#include "tables/geo/systems.h"

namespace desk {

CoordSys parseCoordSys(std::string_view clause) {
    for (const auto withBounds : {geo::WithBounds::Yes, geo::WithBounds::No}) {
        if (const std::optional<CoordSys> system = geo::ParseCoordSysText(clause, withBounds)) return *system;
    }
    throw HostError(inQuotes(clause) + " is not a coordinate system.");
}

CoordSys longLatSystem() {
    return parseCoordSys("CoordSys Earth Projection 1, 104");
}

std::string clauseOf(const CoordSys& system) {
    constexpr std::size_t longestClause = 1000;
    return geo::FormatCoordSysClause(system, longestClause, geo::WithBounds::Yes);
}

bool isLongLat(const CoordSys& system) {
    return system.projectionId == tabrix::longLatProjection;
}

int distanceUnit(std::string_view name) {
    const auto code = geo::LookupUnitName(name);
    if (!code || std::isnan(geo::metresPerUnit(*code))) throw HostError(inQuotes(name) + " is not a unit of length.");
    return *code;
}

void requireConvertible(const CoordSys& from, const CoordSys& to) {
    const geo::Obstacle obstacle = geo::CoordTransform(from, to).obstacle();
    if (obstacle == geo::Obstacle::None) return;
    if (obstacle == geo::Obstacle::EarthAndNonEarth) {
        throw HostError(
            "A legend, or any other drawing without a place on the earth, has a map of its own. It cannot be "
            "shown together with maps of the earth.");
    }
    throw HostError("Coordinates cannot be converted from " + clauseOf(from) + " to " + clauseOf(to) + ".");
}

void convertPoints(std::span<Point> points, const CoordSys& from, const CoordSys& to) {
    requireConvertible(from, to);
    if (geo::CoordTransform(from, to).convert(points) < points.size()) {
        throw HostError("A point has no place in " + clauseOf(to) + ".");
    }
}

Point converted(Point point, const CoordSys& from, const CoordSys& to) {
    convertPoints({&point, 1}, from, to);
    return point;
}

Extent converted(const Extent& extent, const CoordSys& from, const CoordSys& to) {
    const geo::CoordTransform transform(from, to);
    if (extent.empty() || !transform.possible()) return {};
    if (transform.isIdentity()) return extent;

    constexpr int steps = 16;
    std::vector<Point> mesh;
    for (int row = 0; row <= steps; ++row) {
        for (int column = 0; column <= steps; ++column) {
            mesh.push_back({std::lerp(extent.xMin, extent.xMax, double(column) / steps),
                            std::lerp(extent.yMin, extent.yMax, double(row) / steps)});
        }
    }
    transform.convertEach(mesh);
    Extent result;
    for (const Point point : mesh) result.include(point);
    return result;
}

double groundDistance(Point a, Point b, const CoordSys& system, int unit) {
    // The sphere errs by up to half a percent, so a projection that agrees with it that well is the better measure.
    constexpr double agreement = 0.01;
    const auto inPlane = geo::GetPointDistance(a, b, system, unit, geo::Measure::Plane);
    const auto onSphere = geo::GetPointDistance(a, b, system, unit, geo::Measure::Sphere);
    if (!inPlane) throw HostError("The distance cannot be measured in " + clauseOf(system) + ".");
    return onSphere && std::abs(*onSphere - *inPlane) > agreement * *inPlane ? *onSphere : *inPlane;
}

}  // namespace desk

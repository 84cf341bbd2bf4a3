// Coordinate systems and the measuring of ground. What cannot be done throws HostError.
#pragma once

#include <algorithm>
#include <limits>
#include <span>
#include <string>
#include <string_view>

#include "tables/geo/systems.h"

namespace desk {

namespace geo = tabrix::geo;

using CoordSys = geo::CoordSysContext;
using Point = tabrix::TbxlPoint;

/// A box around points. It starts empty and ignores points that are not numbers.
struct Extent {
    double xMin = std::numeric_limits<double>::infinity();
    double yMin = xMin;
    double xMax = -xMin;
    double yMax = -xMin;

    bool empty() const { return xMin > xMax || yMin > yMax; }
    double width() const { return xMax - xMin; }
    double height() const { return yMax - yMin; }
    Point centre() const { return {(xMin + xMax) / 2, (yMin + yMax) / 2}; }
    bool contains(Point p) const { return xMin <= p.x && p.x <= xMax && yMin <= p.y && p.y <= yMax; }
    bool meets(const Extent& other) const {
        return xMin <= other.xMax && other.xMin <= xMax && yMin <= other.yMax && other.yMin <= yMax;
    }
    Extent widened(double dx, double dy) const { return {xMin - dx, yMin - dy, xMax + dx, yMax + dy}; }

    void include(Point p) { include(Extent{p.x, p.y, p.x, p.y}); }
    void include(const Extent& other) {
        *this = {std::min(xMin, other.xMin), std::min(yMin, other.yMin), std::max(xMax, other.xMax),
                 std::max(yMax, other.yMax)};
    }
};

CoordSys parseCoordSys(std::string_view clause);
CoordSys longLatSystem();
/// A system's clause, which begins with "CoordSys" and has the bounds.
std::string clauseOf(const CoordSys& system);
bool isLongLat(const CoordSys& system);

/// The code of a distance unit such as "km".
int distanceUnit(std::string_view name);

void requireConvertible(const CoordSys& from, const CoordSys& to);
void convertPoints(std::span<Point> points, const CoordSys& from, const CoordSys& to);
Point converted(Point point, const CoordSys& from, const CoordSys& to);
/// The box around as much of `extent` as has a place in the other system; empty when nothing has.
Extent converted(const Extent& extent, const CoordSys& from, const CoordSys& to);

/// The length on the ground of the shortest way between two points.
double groundDistance(Point a, Point b, const CoordSys& system, int unit = geo::unit::metre);

}  // namespace desk

#pragma once

#include <numbers>

#include "gridfile/format/grid_header.h"
#include "spatial/coordinates/coord_sys.h"

namespace spatial {

inline constexpr double radiansPerDegree = std::numbers::pi / 180;

/// Lengths on the ground of a grid: on the sphere in longitude/latitude, else in the plane of its coordinates.
class GroundMeasure {
public:
    /// Takes the grid's coordinate system. Throws status::badCoordSys.
    explicit GroundMeasure(const gridfile::GridHeader& grid);

    const TbxlCoordSys& system() const { return system_; }
    bool isLongLat() const { return system_.projectionId == tabrix::longLatProjection; }

    /// The metres of one unit of the coordinates, northwards and, at that y, eastwards.
    double metresPerUnit() const { return metresPerUnit_; }
    double metresPerUnitEast(double y) const;

    double metresBetween(Point from, Point to) const;
    /// A place on the shortest way between two points.
    Point between(Point from, Point to, double share) const;

private:
    TbxlCoordSys system_;
    double metresPerUnit_;
};

/// The metres of one z unit of a continuous grid. Throws status::noDistanceUnit.
double metresPerHeightUnit(const gridfile::GridHeader& grid);

/// The ground at a distance of d metres lies this times d squared below the horizontal, in units of
/// `metresPerHeightUnit`. `radiusFactor` stretches the earth, as refraction seems to do; 0 makes it flat.
double curvatureDrop(double radiusFactor, double metresPerHeightUnit);

}  // namespace spatial

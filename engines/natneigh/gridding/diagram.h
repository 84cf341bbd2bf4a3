#pragma once

#include <optional>
#include <span>

#include "engines/geometry/mesh/delaunay.h"
#include "gridfile/format/circle.h"

namespace natneigh {

using geometry::Index;
using geometry::Point2;

/// Points with values, surrounded by ghosts, and the Voronoi diagram of both. Any number of threads may read it.
class Diagram {
public:
    /// The values belong to the first points of the mesh; the others are the ghosts. Directions come with their circle.
    Diagram(geometry::DelaunayMesh mesh, geometry::BulkVector<float> values, std::optional<gridfile::Circle> circle);

    const geometry::DelaunayMesh& mesh() const { return mesh_; }
    std::span<const float> values() const { return values_; }
    const std::optional<gridfile::Circle>& circle() const { return circle_; }
    /// How much higher the value of one point is than that of another; for directions the short way round.
    double rise(Index from, Index to) const {
        const double rise = double{values_[to]} - values_[from];
        return circle_ ? circle_->nearest(rise, 0) : rise;
    }
    Point2 place(Index point) const { return mesh_.points()[point]; }
    bool isGhost(Index point) const { return point >= std::ssize(values_); }

    /// The centre of a triangle's circle: a corner of three cells.
    Point2 centre(Index triangle) const { return centres_[triangle]; }

private:
    geometry::DelaunayMesh mesh_;
    geometry::BulkVector<float> values_;
    std::optional<gridfile::Circle> circle_;
    geometry::BulkVector<Point2> centres_;
};

/// Gives points that lie in the very same place the mean of their values. The mesh must have triangles.
void averageEqualPoints(const geometry::DelaunayMesh& mesh, std::span<float> values,
                        const std::optional<gridfile::Circle>& circle);

}  // namespace natneigh

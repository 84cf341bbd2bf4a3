#pragma once

#include <span>

#include "engines/geometry/mesh/delaunay.h"

namespace natneigh {

using geometry::Index;
using geometry::Point2;

/// Points with values, surrounded by ghosts, and the Voronoi diagram of both. Any number of threads may read it.
class Diagram {
public:
    /// The values belong to the first points of the mesh; the others are the ghosts.
    Diagram(geometry::DelaunayMesh mesh, geometry::BulkVector<float> values);

    const geometry::DelaunayMesh& mesh() const { return mesh_; }
    std::span<const float> values() const { return values_; }
    Point2 place(Index point) const { return mesh_.points()[point]; }
    bool isGhost(Index point) const { return point >= std::ssize(values_); }

    /// The centre of a triangle's circle: a corner of three cells.
    Point2 centre(Index triangle) const { return centres_[triangle]; }

private:
    geometry::DelaunayMesh mesh_;
    geometry::BulkVector<float> values_;
    geometry::BulkVector<Point2> centres_;
};

/// Gives points that lie in the very same place the mean of their values. The mesh must have triangles.
void averageEqualPoints(const geometry::DelaunayMesh& mesh, std::span<float> values);

}  // namespace natneigh

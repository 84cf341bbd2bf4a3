#pragma once

#include <vector>

#include "engines/natneigh/aggregation/free_points.h"

namespace natneigh {

/// Finds a seed's group: free points that lie within a radius of their own centroid.
///
/// All points within twice the radius are gathered. The farthest from the seed are dropped until the rest fit into the
/// circle around their centroid; the circle then takes in whatever else it holds, and this is repeated until it rests.
/// One search serves one thread.
class CircleSearch {
public:
    /// The reach that the FreePoints need for a search of this radius.
    static double reachFor(double radius);

    CircleSearch(const FreePoints& points, double radius) : points_(points), squaredRadius_(radius * radius) {}

    /// The seed's group, which may be the seed alone. Valid until the next search.
    Group groupOf(Index seed);

private:
    struct Candidate {
        Point2 offset;  ///< from the seed
        double squaredDistance;
        Index point;
    };

    void gather(Index seed);
    Point2 keepWithin(Point2 centre, double squaredRadius);
    Point2 centroidOfFirst(std::size_t count) const;
    Point2 centroidOfThoseThatFit() const;

    const FreePoints& points_;
    double squaredRadius_;
    geometry::Neighbours scratch_;
    std::vector<Candidate> gathered_;  ///< the seed, then by distance
    // The members in that order, their offsets, and the running sums of these.
    std::vector<Index> members_;
    std::vector<Point2> offsets_;
    std::vector<Point2> sums_;
};

}  // namespace natneigh

#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "engines/geometry/point_index.h"

namespace geometry {

/// The nearest points of one place after another, for places that lie close together, as the nodes of a grid row.
///
/// The reach of a neighbourhood changes by no more than the step from the last place. So the walk keeps a patch of
/// points that covers the next steps, and at each only ranks the few in the ring of doubt: several times faster than a
/// search from the root, which it falls back on after a jump and for other metrics than the plane's straight line.
///
/// The answer, order included, does not depend on the places visited before. One walk serves one thread.
class NearestWalk {
public:
    NearestWalk(const PointIndex& index, std::size_t count, double radius);

    /// The points of `PointIndex::nearest`, in the order of `PointIndex::points`. Valid until the next call.
    std::span<const Neighbour> at(Point2 place);

private:
    std::span<const Neighbour> searchTree(Point2 place, double radius);
    bool patchCovers(Point2 place, double radius) const;
    bool layPatch(Point2 place, Point2 step, double radius);
    std::span<const Neighbour> chooseFromPatch(Point2 place, double leastReach, double mostReach);

    const PointIndex& index_;
    std::size_t count_;
    double radius_;
    double radiusKey_;  ///< the largest squared distance within the radius

    Point2 lastPlace_{0, 0};
    double reach_ = anyDistance;  ///< at the last place: the distance of neighbour number `count_`, else the radius

    bool hasPatch_ = false;
    PointIndex::Box<2> patchBox_{};
    std::vector<const IndexedPoint*> patch_;
    std::vector<double> xs_;
    std::vector<double> ys_;
    std::vector<double> keys_;
    std::vector<double> doubtful_;
    Neighbours found_;
};

}  // namespace geometry

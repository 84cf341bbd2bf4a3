#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "engines/geometry/search/point_index.h"

namespace geometry {

/// The largest squared distance whose root, as rounded, lies within the radius; -1 when none does.
double largestKeyWithin(double radius);

/// The nearest points of one place after another, for places that lie close together, as the nodes of a grid row.
///
/// The reach of a neighbourhood changes by no more than the step from the last place. So the walk keeps a patch of
/// points that covers the next steps, and at each only corrects the last reach by a point or two: several times faster
/// than a search from the root, which it falls back on after a jump and for other metrics than the plane's straight
/// line.
///
/// The answer, order included, does not depend on the places visited before. One walk serves one thread.
class NearestWalk {
public:
    /// The points in a box, laid out for vector code.
    struct Patch {
        PointIndex::Box<2> box{};
        bool isComplete = false;
        std::vector<const IndexedPoint*> points;
        std::vector<double> xs;
        std::vector<double> ys;
        std::vector<std::int64_t> keys;
        std::vector<std::int64_t> scratch;
    };

    NearestWalk(const PointIndex& index, std::size_t count, double radius);

    /// The points of `PointIndex::nearest`, in the order of `PointIndex::points`. Valid until the next call.
    std::span<const Neighbour> at(Point2 place);

private:
    std::span<const Neighbour> searchTree(Point2 place, double radius);
    bool patchCovers(Point2 place, double radius) const;
    bool layPatch(Point2 place, Point2 step, double radius);
    std::span<const Neighbour> chooseFromPatch(Point2 place, double radius);

    const PointIndex& index_;
    std::size_t count_;
    double radius_;
    double radiusKey_;  ///< the largest squared distance within the radius

    Point2 lastPlace_{0, 0};
    double reach_ = anyDistance;  ///< at the last place: the distance of neighbour number `count_`, else the radius

    Patch patch_;
    Neighbours found_;
};

}  // namespace geometry

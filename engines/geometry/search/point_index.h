#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <span>
#include <vector>

#include "engines/geometry/predicates.h"
#include "engines/geometry/search/branch.h"
#include "engines/geometry/search/metric.h"
#include "engines/geometry/search/sectors.h"

namespace geometry {

/// A point as the index keeps it. The value rides along, so that estimators need no second, scattered read.
struct IndexedPoint {
    Point2 place;
    float value;
    std::uint32_t number;  ///< the caller's own
};

/// A point found by a search. It points into the index.
struct Neighbour {
    double distance;
    const IndexedPoint* point;
};

using Neighbours = std::vector<Neighbour>;

constexpr double anyDistance = std::numeric_limits<double>::infinity();

/// How far a point may lie and still be as far as another, by distances or their squares. On a lattice with decimals
/// rounding alone would else choose among the equally distant.
constexpr double asFarAs(double distance) {
    return distance * (1 + 1e-7);
}

/// Finds the points around a place, in the plane or on the sphere: a balanced k-d tree laid out in arrays (Friedman,
/// Bentley and Finkel, 1977), so clustered points cost no more than evenly spread ones.
///
///     const PointIndex index(places);
///     Neighbours found;
///     index.nearest({3, 4}, 12, anyDistance, found);
///
/// Answers are exact. Points count by their distance alone, never by their values or their order: whoever asks for the
/// 12 nearest also gets all others that lie as far as the twelfth, as the samples of one drill hole do. A point at the
/// very radius belongs to them; pass `justBelow(radius)` to leave it out. Searches change nothing, so any number of
/// threads may run them, each with lists of its own; a list that is used again costs no allocation. For places that
/// follow each other closely, as the nodes of a grid row, `NearestWalk` is faster.
///
/// Memory: about 30 bytes a point in the plane, 60 on the sphere.
class PointIndex {
public:
    /// A box with sides along the axes, borders included.
    template <std::size_t dimensions>
    struct Box {
        std::array<double, dimensions> low;
        std::array<double, dimensions> high;
    };

    /// Points whose place is not finite are dropped. Building uses all cores.
    explicit PointIndex(std::vector<IndexedPoint> points, Metric metric = {});

    /// Numbers the places from 0 and gives them the value 0.
    explicit PointIndex(std::span<const Point2> places, Metric metric = {});

    /// All points, in an order in which near ones mostly lie together.
    std::span<const IndexedPoint> points() const { return points_; }
    const Metric& metric() const { return metric_; }

    /// The `count` nearest points within the radius and those equally far as the last of them, or as many as there are;
    /// the nearest first.
    void nearest(Point2 place, std::size_t count, double radius, Neighbours& found) const;

    /// The same points as `nearest`, in no particular order.
    void nearestUnsorted(Point2 place, std::size_t count, double radius, Neighbours& found) const;

    /// All points within the radius, in no particular order.
    void within(Point2 place, double radius, Neighbours& found) const;

    /// One list for each sector: the points that `nearest` would find there, in no particular order. On the sphere a
    /// point's offset is taken eastwards and northwards in the plane that touches the unit sphere at the place.
    void perSector(Point2 place, const Sectors& sectors, std::size_t count, double radius,
                   std::vector<Neighbours>& found) const;

    /// The points whose coordinates lie in a box, in the order of `points()`. Gives up and returns false once there are
    /// more than `most`.
    bool inside(const Box<2>& box, std::size_t most, std::vector<const IndexedPoint*>& found) const;

private:
    template <bool cityBlock>
    class PlaneGauge;
    template <bool cityBlock>
    class SphereGauge;

    Branch root() const { return {1, 0, points_.size()}; }
    bool isLeaf(const Branch& branch) const { return branch.node >= firstLeaf_; }

    void build();
    void divide(const Branch& branch);
    void divideFully(const Branch& branch);
    Box<3> liftOntoSphere(const Branch& branch);

    template <class Use>
    void withGauge(Point2 place, const Use& use) const;
    template <class Gauge, class Collector>
    void search(const Branch& branch, const Gauge& gauge, Collector& collector) const;
    bool gather(const Branch& branch, const Box<2>& box, std::size_t most,
                std::vector<const IndexedPoint*>& found) const;

    Metric metric_;
    std::vector<IndexedPoint> points_;
    std::size_t firstLeaf_ = 1;
    std::vector<Box<2>> boxes_;                       ///< by node
    std::vector<std::array<double, 3>> unitVectors_;  ///< by point, on the sphere only
    std::vector<Box<3>> unitBoxes_;                   ///< by node, around the unit vectors
};

/// The radius that takes in all points nearer than this one.
inline double justBelow(double radius) {
    return std::nextafter(radius, -anyDistance);
}

}  // namespace geometry

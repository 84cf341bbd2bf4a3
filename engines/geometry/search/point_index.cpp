/*
 * Sorts points into a balanced k-d tree and answers nearest, radius, sector and box queries from
 * it. The constructor drops places that are not finite, reorders the points so that each branch is
 * a run of slots, and on the sphere then adds unit vectors with boxes of their own. Searches by
 * distance share one recursion: a gauge supplies keys to compare, and a collector keeps points and
 * says which boxes still deserve a visit. Its `finish` must come last, since it turns keys into
 * distances. The box query needs neither and compares coordinates directly.
 */
#include "engines/geometry/search/point_index.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "engines/geometry/search/for_each_where.h"
#include "engines/geometry/search/point_collectors.h"
#include "platform/parallel.h"

namespace geometry {
namespace {

using Vector3 = std::array<double, 3>;

// Leaves double in number until 16 points in each would suffice: 100 points get 8 leaves of 12 or
// 13 points.
constexpr std::size_t leafSize = 16;
constexpr std::size_t pointsPerTask = 2048;

template <std::size_t dimensions>
PointIndex::Box<dimensions> emptyBox() {
    // Inside out, so that the first point to extend it sets both borders on each axis.
    PointIndex::Box<dimensions> box;
    box.low.fill(anyDistance);
    box.high.fill(-anyDistance);
    return box;
}

template <std::size_t dimensions>
void extend(PointIndex::Box<dimensions>& box, const std::array<double, dimensions>& point) {
    for (std::size_t axis = 0; axis < dimensions; ++axis) {
        box.low[axis] = std::min(box.low[axis], point[axis]);
        box.high[axis] = std::max(box.high[axis], point[axis]);
    }
}

template <std::size_t dimensions>
double squaredGap(const PointIndex::Box<dimensions>& box, const std::array<double, dimensions>& point) {
    double sum = 0;
    for (std::size_t axis = 0; axis < dimensions; ++axis) {
        // At most one of the two differences is positive, and neither is when the point lies
        // between the borders. For a box from (2, 0) to (5, 4) and the point (-1, 8) the gaps are
        // 3 and 4, the sum 25.
        const double gap = std::max(std::max(box.low[axis] - point[axis], point[axis] - box.high[axis]), 0.0);
        sum += gap * gap;
    }
    return sum;
}

/// How far the box reaches from a point in a direction; rounded up generously.
template <std::size_t dimensions>
double reachOf(const PointIndex::Box<dimensions>& box, const std::array<double, dimensions>& point,
               const std::array<double, dimensions>& direction) {
    constexpr double slack = 1e-12;
    double reach = 0;
    for (std::size_t axis = 0; axis < dimensions; ++axis) {
        const double low = box.low[axis] - point[axis];
        const double high = box.high[axis] - point[axis];
        // The farthest corner can be picked axis by axis. From 2 to 5 in direction -1 the larger
        // product is -2, so a negative sum means that the whole box lies behind the point. The
        // slack only adds, so rounding does not make a box look out of reach.
        reach += std::max(low * direction[axis], high * direction[axis]) + slack * (std::abs(low) + std::abs(high));
    }
    return reach;
}

// Longitudes 360 degrees apart give the same vector but for rounding, so chords need no special
// case where the longitude wraps.
Vector3 unitVectorOf(Point2 place) {
    const double longitude = radiansOf(place.x);
    const double latitude = radiansOf(place.y);
    return {std::cos(latitude) * std::cos(longitude), std::cos(latitude) * std::sin(longitude), std::sin(latitude)};
}

std::vector<IndexedPoint> numbered(std::span<const Point2> places) {
    std::vector<IndexedPoint> points;
    points.reserve(places.size());
    for (const Point2 place : places) points.push_back({place, 0, static_cast<std::uint32_t>(points.size())});
    return points;
}

}  // namespace

// A gauge measures from one place. Searches compare keys, which grow with the distance and cost no root or sine; the
// key of a box is never above that of a point in it.

template <bool cityBlock>
class PointIndex::PlaneGauge {
public:
    PlaneGauge(const PointIndex& index, Point2 place) : index_(index), place_(place) {}

    // Squaring loses the sign of a negative radius; the collectors' `finish` still removes the
    // points, as it compares real distances.
    static double keyOf(double distance) { return distance * distance; }
    static double distanceOf(double key) { return std::sqrt(key); }

    Point2 offsetOf(std::size_t slot) const { return index_.points_[slot].place - place_; }
    // The straight gap serves for city blocks too, since (|dx| + |dy|)² is never less than dx² +
    // dy²: for an offset of (3, 4) the keys are 49 and 25. The bound is merely looser there.
    double boxKey(std::size_t node) const { return squaredGap(index_.boxes_[node], {place_.x, place_.y}); }

    double pointKey(std::size_t slot) const {
        const Point2 offset = offsetOf(slot);
        return cityBlock ? keyOf(std::abs(offset.x) + std::abs(offset.y)) : dot(offset, offset);
    }

    double boxReach(std::size_t node, Point2 direction) const {
        return reachOf(index_.boxes_[node], {place_.x, place_.y}, {direction.x, direction.y});
    }

private:
    const PointIndex& index_;
    Point2 place_;
};

/// Keys are squared chords of the unit sphere, or squared city-block angles, which are never smaller.
template <bool cityBlock>
class PointIndex::SphereGauge {
public:
    SphereGauge(const PointIndex& index, Point2 place) : index_(index), place_(place), up_(unitVectorOf(place)) {
        // East depends on the longitude alone and so keeps its length 1 even at a pole. North is
        // the cross product of up and east, hence the order.
        east_ = {-std::sin(radiansOf(place.x)), std::cos(radiansOf(place.x)), 0};
        north_ = {-up_[2] * east_[1], up_[2] * east_[0], std::cos(radiansOf(place.y))};
    }

    double keyOf(double distance) const {
        const double angle = distance / index_.metric_.sphereRadius;
        if (cityBlock) return angle * angle;
        // The chord shrinks again beyond half a turn, so a larger radius would wrongly exclude
        // points; from there on everything is within it. Below that, an angle of 60 degrees gives
        // the chord 1 and the key 1.
        if (angle >= std::numbers::pi) return anyDistance;
        const double chord = 2 * std::sin(angle / 2);
        return chord * chord;
    }

    double distanceOf(double key) const {
        // For opposite places rounding may lift half the chord just above 1, where the arcsine is
        // not a number.
        const double angle = cityBlock ? std::sqrt(key) : 2 * std::asin(std::min(std::sqrt(key) / 2, 1.0));
        return angle * index_.metric_.sphereRadius;
    }

    Point2 offsetOf(std::size_t slot) const {
        const Vector3 chord = chordTo(slot);
        // The part of the chord along `up_` is dropped. What is left is as long as the sine of the
        // angle between the places, so it tells the direction but not the distance.
        return {product(chord, east_), product(chord, north_)};
    }

    double boxKey(std::size_t node) const { return squaredGap(index_.unitBoxes_[node], up_); }

    double pointKey(std::size_t slot) const {
        if (cityBlock) {
            // Radius 1 makes the distance an angle in radians, the unit that `keyOf` squares.
            const double angle = Metric{1, true}.distance(place_, index_.points_[slot].place);
            return angle * angle;
        }
        const Vector3 chord = chordTo(slot);
        return product(chord, chord);
    }

    double boxReach(std::size_t node, Point2 direction) const {
        Vector3 along;
        // Turns the direction in the touching plane into one in space. Its product with a chord
        // equals that of `direction` with `offsetOf`, so the box can be measured without
        // projecting it.
        for (std::size_t axis = 0; axis < 3; ++axis) along[axis] = dot(direction, {east_[axis], north_[axis]});
        return reachOf(index_.unitBoxes_[node], up_, along);
    }

private:
    static double product(const Vector3& a, const Vector3& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }

    Vector3 chordTo(std::size_t slot) const {
        const Vector3& point = index_.unitVectors_[slot];
        return {point[0] - up_[0], point[1] - up_[1], point[2] - up_[2]};
    }

    const PointIndex& index_;
    Point2 place_;
    Vector3 up_;
    Vector3 east_;
    Vector3 north_;
};

PointIndex::PointIndex(std::vector<IndexedPoint> points, Metric metric) : metric_(metric), points_(std::move(points)) {
    // This must precede the sizing and the sorting: a coordinate that is not a number has no place
    // in the order that `nth_element` requires.
    std::erase_if(points_, [](const IndexedPoint& point) {
        return !std::isfinite(point.place.x) || !std::isfinite(point.place.y);
    });
    while (firstLeaf_ * leafSize < points_.size()) firstLeaf_ *= 2;
    // Nodes count from 1 at the root, so entry 0 stays unused. The size is fixed before `build`,
    // whose tasks write to it side by side.
    boxes_.resize(2 * firstLeaf_);
    build();
    if (metric_.onSphere()) {
        unitVectors_.resize(points_.size());
        unitBoxes_.resize(boxes_.size());
        // Only now, because unit vectors are stored by slot and `build` still moves points between
        // slots.
        liftOntoSphere(root());
    }
}

PointIndex::PointIndex(std::span<const Point2> places, Metric metric) : PointIndex(numbered(places), metric) {}

void PointIndex::build() {
    std::vector<Branch> level{root()};
    // A level must be finished before the next begins, as dividing a branch decides which points
    // its halves get. With 10000 points three rounds leave 8 branches of 1250, each then divided
    // by one task.
    while (level.front().end - level.front().first > pointsPerTask) {
        // The body handles only the branch at `share.begin`, so it relies on shares of one branch
        // each. Branches of a level have separate points and nodes, and the tasks need no lock.
        platform::parallelFor(level.size(), 1, [&](platform::Share share) { divide(level[share.begin]); });
        std::vector<Branch> next;
        for (const Branch& branch : level) next.insert(next.end(), {branch.lower(), branch.upper()});
        level = std::move(next);
    }
    platform::parallelFor(level.size(), 1, [&](platform::Share share) { divideFully(level[share.begin]); });
}

/// Finds the box of a branch and, unless it is a leaf, parts its points at the median of the longer side.
void PointIndex::divide(const Branch& branch) {
    IndexedPoint* const first = points_.data() + branch.first;
    IndexedPoint* const middle = points_.data() + branch.middle();
    IndexedPoint* const end = points_.data() + branch.end;

    Box<2> box = emptyBox<2>();
    for (const IndexedPoint& point : std::span(first, end)) extend(box, {point.place.x, point.place.y});
    boxes_[branch.node] = box;
    if (isLeaf(branch)) return;

    // Degrees of longitude shrink towards the poles: around latitude 60 a box 10 degrees wide and
    // 6 high counts as 5 wide and is parted by latitude. This affects only the speed of searches,
    // not their answers.
    const double narrowing = metric_.onSphere() ? std::cos(radiansOf((box.low[1] + box.high[1]) / 2)) : 1;
    if ((box.high[0] - box.low[0]) * narrowing >= box.high[1] - box.low[1]) {
        std::nth_element(first, middle, end, [](const auto& a, const auto& b) { return a.place.x < b.place.x; });
    } else {
        std::nth_element(first, middle, end, [](const auto& a, const auto& b) { return a.place.y < b.place.y; });
    }
}

void PointIndex::divideFully(const Branch& branch) {
    divide(branch);
    if (isLeaf(branch)) return;
    divideFully(branch.lower());
    divideFully(branch.upper());
}

PointIndex::Box<3> PointIndex::liftOntoSphere(const Branch& branch) {
    Box<3> box = emptyBox<3>();
    if (isLeaf(branch)) {
        for (std::size_t slot = branch.first; slot < branch.end; ++slot) {
            unitVectors_[slot] = unitVectorOf(points_[slot].place);
            extend(box, unitVectors_[slot]);
        }
    } else {
        box = liftOntoSphere(branch.lower());
        const Box<3> upper = liftOntoSphere(branch.upper());
        // The two corners suffice to take in the whole box. An empty one would stretch the result
        // to infinity, but leaves are empty only when the index has no points at all.
        extend(box, upper.low);
        extend(box, upper.high);
    }
    unitBoxes_[branch.node] = box;
    return box;
}

template <class Use>
void PointIndex::withGauge(Point2 place, const Use& use) const {
    // The metric is looked up once per search; each of the four gauges then gets its own compiled
    // recursion.
    if (metric_.onSphere()) {
        metric_.cityBlock ? use(SphereGauge<true>(*this, place)) : use(SphereGauge<false>(*this, place));
    } else {
        metric_.cityBlock ? use(PlaneGauge<true>(*this, place)) : use(PlaneGauge<false>(*this, place));
    }
}

template <class Gauge, class Collector>
void PointIndex::search(const Branch& branch, const Gauge& gauge, Collector& collector) const {
    if (isLeaf(branch)) {
        for (std::size_t slot = branch.first; slot < branch.end; ++slot) {
            collector.offer({gauge.pointKey(slot), &points_[slot]}, slot);
        }
        return;
    }
    Branch nearer = branch.lower();
    Branch farther = branch.upper();
    double nearerKey = gauge.boxKey(nearer.node);
    double fartherKey = gauge.boxKey(farther.node);
    if (fartherKey < nearerKey) {
        std::swap(nearer, farther);
        std::swap(nearerKey, fartherKey);
    }
    if (collector.wants(nearerKey, nearer.node)) search(nearer, gauge, collector);
    // Asked only after the nearer half has been searched, because the points found there may have
    // lowered the collector's limit. Asking for both halves beforehand would give the same answer
    // but visit more boxes.
    if (collector.wants(fartherKey, farther.node)) search(farther, gauge, collector);
}

void PointIndex::nearest(Point2 place, std::size_t count, double radius, Neighbours& found) const {
    nearestUnsorted(place, count, radius, found);
    std::sort(found.begin(), found.end(), Nearer());
}

void PointIndex::nearestUnsorted(Point2 place, std::size_t count, double radius, Neighbours& found) const {
    found.clear();
    // A collector for no points would look at the front of an empty list.
    if (count == 0) return;
    withGauge(place, [&](const auto& gauge) {
        NearestCollector collector(gauge, count, radius, found);
        search(root(), gauge, collector);
        collector.finish();
    });
}

void PointIndex::within(Point2 place, double radius, Neighbours& found) const {
    // No list reaches this count, so the limit stays at the radius and no heap is built.
    nearestUnsorted(place, std::numeric_limits<std::size_t>::max(), radius, found);
}

void PointIndex::perSector(Point2 place, const Sectors& sectors, std::size_t count, double radius,
                           std::vector<Neighbours>& found) const {
    found.resize(sectors.count());
    for (Neighbours& list : found) list.clear();
    // A single sector needs no directions. With a count of 0 all lists are already empty. Either
    // way there must be at least one sector.
    if (sectors.count() == 1 || count == 0) return nearestUnsorted(place, count, radius, found.front());
    withGauge(place, [&](const auto& gauge) {
        SectorCollector collector(gauge, sectors, count, radius, found);
        search(root(), gauge, collector);
        collector.finish();
    });
}

// Coordinates are compared as given, on the sphere too: a box from longitude 170 to 190 misses a
// point at -175.
bool PointIndex::inside(const Box<2>& box, std::size_t most, std::vector<const IndexedPoint*>& found) const {
    found.clear();
    return gather(root(), box, most, found);
}

bool PointIndex::gather(const Branch& branch, const Box<2>& box, std::size_t most,
                        std::vector<const IndexedPoint*>& found) const {
    const Box<2>& own = boxes_[branch.node];
    const bool apart =
        own.low[0] > box.high[0] || own.high[0] < box.low[0] || own.low[1] > box.high[1] || own.high[1] < box.low[1];
    if (apart) return true;
    // Lower before upper keeps the order of the slots, and a false from the first half skips the
    // second.
    if (!isLeaf(branch)) return gather(branch.lower(), box, most, found) && gather(branch.upper(), box, most, found);

    const IndexedPoint* const leaf = points_.data() + branch.first;
    const auto isInside = [box, leaf](std::size_t i) {
        const Point2 place = leaf[i].place;
        // The smallest distance to the four sides, negative outside, so one comparison decides; a
        // point on the border gives 0 and counts.
        return std::min(std::min(place.x - box.low[0], box.high[0] - place.x),
                        std::min(place.y - box.low[1], box.high[1] - place.y)) >= 0;
    };
    forEachWhere(branch.end - branch.first, isInside, [&](std::size_t i) { found.push_back(leaf + i); });
    // Checked after each whole leaf, so after a false the list is incomplete and yet longer than
    // `most`.
    return found.size() <= most;
}

}  // namespace geometry

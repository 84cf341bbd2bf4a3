#include "engines/geometry/nearest_walk.h"

#include <algorithm>
#include <cmath>

#include "engines/geometry/point_collectors.h"

namespace geometry {
namespace {

/// Far more than the rounding of a distance, far less than matters for speed.
constexpr double slack = 1e-9;

constexpr double patchMargin = 1.2;     // in reaches, to the sides
constexpr double radiusMargin = 1.001;  // no reach grows beyond the radius
constexpr double patchLength = 2;       // in reaches, ahead
constexpr std::size_t mostRankedByCounting = 24;

double largestKeyWithin(double radius) {
    if (!(radius >= 0)) return -1;
    double key = radius * radius;
    while (std::sqrt(key) > radius) key = justBelow(key);
    while (key < anyDistance && std::sqrt(std::nextafter(key, anyDistance)) <= radius) {
        key = std::nextafter(key, anyDistance);
    }
    return key;
}

/// The key with `rank` others before it. Counting is quadratic but free of branches, and wins for a handful.
double keyOfRank(std::span<double> keys, std::size_t rank) {
    if (keys.size() > mostRankedByCounting) {
        std::nth_element(keys.data(), keys.data() + rank, keys.data() + keys.size());
        return keys[rank];
    }
    std::array<double, mostRankedByCounting> ranked{};
    for (const double key : keys) {
        std::size_t before = 0;
        for (const double other : keys) before += other < key ? 1 : 0;
        ranked[before] = key;
    }
    // Equal keys share the first of their ranks and leave 0 in the others.
    while (rank > 0 && ranked[rank] == 0) --rank;
    return ranked[rank];
}

}  // namespace

NearestWalk::NearestWalk(const PointIndex& index, std::size_t count, double radius)
    : index_(index),
      count_(std::min(count, index.points().size())),
      radius_(radius),
      radiusKey_(largestKeyWithin(radius)) {}

std::span<const Neighbour> NearestWalk::at(Point2 place) {
    const Point2 step = place - lastPlace_;
    lastPlace_ = place;
    if (index_.metric().onSphere() || index_.metric().cityBlock || count_ == 0) return searchTree(place, radius_);

    const double stride = std::sqrt(dot(step, step));
    const double doubt = stride + slack * (stride + reach_);
    const double mostReach = std::min(radius_, reach_ + doubt);
    const bool close = doubt < reach_;
    if (close && (patchCovers(place, mostReach) || layPatch(place, step, mostReach))) {
        return chooseFromPatch(place, reach_ - doubt, mostReach);
    }
    return searchTree(place, mostReach);
}

std::span<const Neighbour> NearestWalk::searchTree(Point2 place, double radius) {
    index_.nearestUnsorted(place, count_, radius, found_);
    std::sort(found_.begin(), found_.end(), [](const Neighbour& a, const Neighbour& b) { return a.point < b.point; });
    reach_ = found_.size() < count_ ? radius_ : 0;
    for (const Neighbour& neighbour : found_) reach_ = std::max(reach_, neighbour.distance);
    return found_;
}

bool NearestWalk::patchCovers(Point2 place, double radius) const {
    const double room = std::min(std::min(place.x - patchBox_.low[0], patchBox_.high[0] - place.x),
                                 std::min(place.y - patchBox_.low[1], patchBox_.high[1] - place.y));
    return hasPatch_ && room > radius * (1 + slack);
}

bool NearestWalk::layPatch(Point2 place, Point2 step, double radius) {
    const double margin = std::min(patchMargin * radius, radiusMargin * radius_);
    const double stride = std::sqrt(dot(step, step));
    const Point2 ahead = stride > 0 ? place + (patchLength * radius / stride) * step : place;
    patchBox_.low = {std::min(place.x, ahead.x) - margin, std::min(place.y, ahead.y) - margin};
    patchBox_.high = {std::max(place.x, ahead.x) + margin, std::max(place.y, ahead.y) + margin};

    // Seen from far outside the data a patch would hold a great many points; there the tree is quicker.
    hasPatch_ = index_.inside(patchBox_, 8 * count_ + 64, patch_);
    if (!patchCovers(place, radius)) return false;

    for (std::vector<double>* column : {&xs_, &ys_, &keys_, &doubtful_}) column->resize(patch_.size());
    for (std::size_t i = 0; i < patch_.size(); ++i) {
        xs_[i] = patch_[i]->place.x;
        ys_[i] = patch_[i]->place.y;
    }
    return true;
}

// The loops write every element and count only the wanted ones: their branches could not be predicted.
std::span<const Neighbour> NearestWalk::chooseFromPatch(Point2 place, double leastReach, double mostReach) {
    const std::size_t size = patch_.size();
    for (std::size_t i = 0; i < size; ++i) keys_[i] = squaredDistance({xs_[i], ys_[i]}, place);

    const double sureBelow = leastReach * leastReach;
    double limit = mostReach < radius_ ? mostReach * mostReach : radiusKey_;
    std::size_t sure = 0;
    std::size_t doubts = 0;
    for (std::size_t i = 0; i < size; ++i) {
        const double key = keys_[i];
        doubtful_[doubts] = key;
        doubts += (key >= sureBelow) & (key <= limit);
        sure += key < sureBelow;
    }
    const bool full = sure + doubts >= count_;
    if (full) limit = keyOfRank({doubtful_.data(), doubts}, count_ - sure - 1);
    reach_ = full ? std::sqrt(limit) : radius_;

    if (found_.size() < size) found_.resize(size);
    std::size_t chosen = 0;
    for (std::size_t i = 0; i < size; ++i) {
        found_[chosen] = {keys_[i], patch_[i]};
        chosen += keys_[i] <= limit;
    }
    for (; chosen > count_; --chosen) {
        // Several points lie at the very reach: those with the highest numbers go.
        Neighbour* const end = found_.data() + chosen;
        Neighbour* const last = std::max_element(found_.data(), end, Nearer());
        std::copy(last + 1, end, last);
    }
    for (std::size_t i = 0; i < chosen; ++i) found_[i].distance = std::sqrt(found_[i].distance);
    return {found_.data(), chosen};
}

}  // namespace geometry

#include "engines/geometry/search/nearest_walk.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>

#include "engines/geometry/search/for_each_where.h"
#include "gridfile/format/vectorised.h"

namespace geometry {
namespace {

/// Far more than equal distances differ by, far less than matters for speed.
constexpr double slack = 1e-6;

constexpr double patchMargin = 1.2;     // in reaches, to the sides
constexpr double radiusMargin = 1.001;  // no reach grows beyond the radius
constexpr double patchLength = 2;       // in reaches, ahead

/// Patches are filled up to whole vectors with points at infinity.
constexpr std::size_t vectorSize = 8;

/// Up to so many points entering or leaving a neighbourhood are found one by one.
constexpr std::size_t fewChanges = 8;

/// A squared distance by its bits, which sort as it does. Compilers turn extremes of integers into vector code.
using Key = std::int64_t;

struct Tally {
    std::size_t count;  ///< of the keys up to a limit
    Key largest;        ///< among them
    Key next;           ///< the smallest beyond
};

LU_IN_LOOP Tally tallyUpTo(Key limit, std::span<const Key> keys) {
    constexpr Key beyondAll = std::numeric_limits<Key>::max();
    Tally tally{0, 0, beyondAll};
    for (std::size_t i = 0; i < keys.size() / vectorSize * vectorSize; ++i) {
        const Key within = keys[i] <= limit ? beyondAll : 0;
        tally.count += within & 1;
        tally.largest = std::max(tally.largest, keys[i] & within);
        tally.next = std::min(tally.next, keys[i] | within);
    }
    return tally;
}

/// The fewest keys, none above `most`, that include the `count` smallest. The search starts from a guess at the
/// largest.
LU_IN_LOOP Tally smallestOf(std::span<const Key> keys, std::size_t count, Key guess, Key most,
                            std::vector<Key>& scratch) {
    Tally tally = tallyUpTo(std::min(guess, most), keys);
    if (tally.count > count + fewChanges || (tally.count + fewChanges < count && tally.next <= most)) {
        scratch.assign(keys.begin(), keys.end());
        Key* const last = &scratch[std::min(count, keys.size()) - 1];
        std::nth_element(scratch.data(), last, scratch.data() + scratch.size());
        return tallyUpTo(std::min(*last, most), keys);
    }
    while (tally.count > count) {
        const Tally fewer = tallyUpTo(tally.largest - 1, keys);
        if (fewer.count < count) break;
        tally = fewer;
    }
    while (tally.count < count && tally.next <= most) tally = tallyUpTo(tally.next, keys);
    return tally;
}

/// Fills `found` with the squared distances of the tally's points. It has room for the whole patch.
LU_VECTORISED Tally chooseNearest(NearestWalk::Patch& patch, Point2 place, std::size_t count, double guess, double most,
                                  Neighbour* found) {
    const std::span<Key> keys = patch.keys;
    for (std::size_t i = 0; i < keys.size() / vectorSize * vectorSize; ++i) {
        keys[i] = std::bit_cast<Key>(squaredDistance({patch.xs[i], patch.ys[i]}, place));
    }
    Tally tally = smallestOf(keys, count, std::bit_cast<Key>(guess), std::bit_cast<Key>(most), patch.scratch);
    const auto equal = std::bit_cast<Key>(std::min(asFarAs(std::bit_cast<double>(tally.largest)), most));
    if (tally.count >= count && tally.next <= equal) tally = tallyUpTo(equal, keys);
    forEachWhere(
        keys.size(), [&](std::size_t i) { return keys[i] <= tally.largest; },
        [&](std::size_t i) { *found++ = {std::bit_cast<double>(keys[i]), patch.points[i]}; });
    return tally;
}

}  // namespace

double largestKeyWithin(double radius) {
    if (!(radius >= 0)) return -1;
    double key = radius * radius;
    while (std::sqrt(key) > radius) key = justBelow(key);
    while (key < anyDistance && std::sqrt(std::nextafter(key, anyDistance)) <= radius) {
        key = std::nextafter(key, anyDistance);
    }
    return key;
}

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
        return chooseFromPatch(place, mostReach);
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
    const double room = std::min(std::min(place.x - patch_.box.low[0], patch_.box.high[0] - place.x),
                                 std::min(place.y - patch_.box.low[1], patch_.box.high[1] - place.y));
    return patch_.isComplete && room > radius * (1 + slack);
}

bool NearestWalk::layPatch(Point2 place, Point2 step, double radius) {
    const double margin = std::min(patchMargin * radius, radiusMargin * radius_);
    const double stride = std::sqrt(dot(step, step));
    const Point2 ahead = stride > 0 ? place + (patchLength * radius / stride) * step : place;
    patch_.box.low = {std::min(place.x, ahead.x) - margin, std::min(place.y, ahead.y) - margin};
    patch_.box.high = {std::max(place.x, ahead.x) + margin, std::max(place.y, ahead.y) + margin};

    // Seen from far outside the data a patch would hold a great many points; there the tree is quicker.
    patch_.isComplete = index_.inside(patch_.box, 8 * count_ + 64, patch_.points);
    if (!patchCovers(place, radius)) return false;

    const std::size_t padded = (patch_.points.size() + vectorSize - 1) / vectorSize * vectorSize;
    patch_.keys.resize(padded);
    patch_.xs.assign(padded, anyDistance);
    patch_.ys.resize(padded);
    for (std::size_t i = 0; i < patch_.points.size(); ++i) {
        patch_.xs[i] = patch_.points[i]->place.x;
        patch_.ys[i] = patch_.points[i]->place.y;
    }
    return true;
}

std::span<const Neighbour> NearestWalk::chooseFromPatch(Point2 place, double radius) {
    if (found_.size() < patch_.points.size()) found_.resize(patch_.points.size());
    const double most = radius < radius_ ? radius * radius : radiusKey_;
    const Tally tally = chooseNearest(patch_, place, count_, reach_ * reach_, most, found_.data());
    reach_ = tally.count < count_ ? radius_ : std::sqrt(std::bit_cast<double>(tally.largest));

    const std::span<Neighbour> chosen(found_.data(), tally.count);
    for (Neighbour& neighbour : chosen) neighbour.distance = std::sqrt(neighbour.distance);
    return chosen;
}

}  // namespace geometry

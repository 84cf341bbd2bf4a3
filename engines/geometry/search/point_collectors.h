#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

#include "engines/geometry/search/point_index.h"

/// What the searches of `PointIndex` keep of the points they meet. Until `finish` the distances in the lists are the
/// keys of a gauge.
namespace geometry {

/// The order of neighbours. Equally distant ones are alike: nothing else about a point may decide whether it counts.
struct Nearer {
    bool operator()(const Neighbour& a, const Neighbour& b) const { return a.distance < b.distance; }
};

/// Keeps the `count` nearest of the points offered, and all others that lie as far as the last of these. In a full list
/// the first `count` are a heap with the farthest in front.
inline void keepIfNear(Neighbours& list, std::size_t count, const Neighbour& candidate) {
    if (list.size() < count) {
        list.push_back(candidate);
        if (list.size() == count) std::make_heap(list.begin(), list.end(), Nearer());
        return;
    }
    const Neighbour farthest = list.front();
    if (candidate.distance >= farthest.distance) {
        if (candidate.distance <= asFarAs(farthest.distance)) list.push_back(candidate);
        return;
    }
    std::size_t hole = 0;
    for (std::size_t child = 1; child < count; child = 2 * hole + 1) {
        if (child + 1 < count) child += Nearer()(list[child], list[child + 1]) ? 1 : 0;
        if (!Nearer()(candidate, list[child])) break;
        list[hole] = list[child];
        hole = child;
    }
    list[hole] = candidate;
    list.push_back(farthest);
    const auto isBeyond = [limit = asFarAs(list.front().distance)](const Neighbour& other) {
        return other.distance > limit;
    };
    list.erase(std::remove_if(list.begin() + std::ptrdiff_t(count), list.end(), isBeyond), list.end());
}

/// A key that rounding cannot bring below that of any point within the radius.
template <class Gauge>
double keyBeyond(const Gauge& gauge, double radius) {
    constexpr double slack = 1 + 1e-12;
    return gauge.keyOf(radius) * slack;
}

template <class Gauge>
void turnKeysIntoDistances(const Gauge& gauge, double radius, Neighbours& list) {
    for (Neighbour& neighbour : list) neighbour.distance = gauge.distanceOf(neighbour.distance);
    std::erase_if(list, [radius](const Neighbour& neighbour) { return neighbour.distance > radius; });
}

template <class Gauge>
class NearestCollector {
public:
    NearestCollector(const Gauge& gauge, std::size_t count, double radius, Neighbours& found)
        : gauge_(gauge), count_(count), radius_(radius), limit_(keyBeyond(gauge, radius)), found_(found) {}

    bool wants(double boxKey, std::size_t /*node*/) const { return boxKey <= limit_; }

    void offer(const Neighbour& candidate, std::size_t /*slot*/) {
        if (!(candidate.distance <= limit_)) return;
        keepIfNear(found_, count_, candidate);
        if (found_.size() >= count_) limit_ = asFarAs(found_.front().distance);
    }

    void finish() { turnKeysIntoDistances(gauge_, radius_, found_); }

private:
    const Gauge& gauge_;
    std::size_t count_;
    double radius_;
    double limit_;
    Neighbours& found_;
};

template <class Gauge>
class SectorCollector {
public:
    SectorCollector(const Gauge& gauge, const Sectors& sectors, std::size_t count, double radius,
                    std::vector<Neighbours>& found)
        : gauge_(gauge),
          sectors_(sectors),
          count_(count),
          radius_(radius),
          limit_(keyBeyond(gauge, radius)),
          found_(found) {}

    /// A box matters only if it meets a sector that could still use a point so far away. Without this a place at the
    /// rim of the data, where some sectors stay empty, would visit every point within the radius.
    bool wants(double boxKey, std::size_t node) const {
        if (!(boxKey <= limit_)) return false;
        for (std::size_t sector = 0; sector < found_.size(); ++sector) {
            const Neighbours& list = found_[sector];
            const bool usable = list.size() < count_ || boxKey <= asFarAs(list.front().distance);
            if (usable && mayMeet(node, sector)) return true;
        }
        return false;
    }

    void offer(const Neighbour& candidate, std::size_t slot) {
        if (candidate.distance <= limit_) keepIfNear(found_[sectors_.of(gauge_.offsetOf(slot))], count_, candidate);
    }

    void finish() {
        for (Neighbours& list : found_) turnKeysIntoDistances(gauge_, radius_, list);
    }

private:
    bool mayMeet(std::size_t node, std::size_t sector) const {
        const auto& outline = sectors_.outline(sector);
        return std::all_of(outline.begin(), outline.end(),
                           [&](Point2 inwards) { return gauge_.boxReach(node, inwards) >= -sectors_.axisMargin(); });
    }

    const Gauge& gauge_;
    const Sectors& sectors_;
    std::size_t count_;
    double radius_;
    double limit_;
    std::vector<Neighbours>& found_;
};

}  // namespace geometry

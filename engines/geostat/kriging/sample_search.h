#pragma once

#include <algorithm>
#include <cstddef>
#include <tuple>

#include "engines/geometry/search/nearest_walk.h"
#include "engines/geostat/kriging/covariances.h"

namespace kriging {

/// The samples of one node after another: the `most` nearest within a radius that is doubled until it holds `least`.
///
/// All that are as far as the last of these count too, or on a lattice the estimates of a slope would lean to one side.
/// Only where they are so many that the system would grow large do their places decide.
class SampleSearch {
public:
    /// The radius is above 0, and `least` no more than `most` or the points there are. No two points share a place.
    SampleSearch(const geometry::PointIndex& index, std::size_t least, std::size_t most, double radius)
        : index_(index),
          least_(least),
          most_(most),
          affordable_(most + std::max(most, surplusOfFew)),
          radius_(radius),
          walk_(index, most, radius) {}

    /// A node's samples in the order of the index, so that equal sets are equal lists. Valid until the next call.
    Samples at(geometry::Point2 node) {
        const Samples near = walk_.at(node);
        const bool areEnough = near.size() >= least_;
        if (areEnough && near.size() <= affordable_) return near;

        areEnough ? found_.assign(near.begin(), near.end()) : widenSearch(node);
        if (found_.size() > affordable_) dropSurplus();
        std::ranges::sort(found_, {}, &geometry::Neighbour::point);
        return found_;
    }

private:
    /// So many may come on top of a few samples, and on top of more as many again. No lattice has more.
    static constexpr std::size_t surplusOfFew = 12;

    void widenSearch(geometry::Point2 node) {
        index_.nearest(node, least_, geometry::anyDistance, found_);
        double radius = radius_;
        while (radius < found_.back().distance) radius *= 2;
        index_.nearestUnsorted(node, most_, radius, found_);
    }

    void dropSurplus() {
        const auto rankOf = [](const geometry::Neighbour& sample) {
            return std::tuple(sample.distance, sample.point->place.x, sample.point->place.y);
        };
        std::ranges::nth_element(found_, found_.begin() + std::ptrdiff_t(most_), {}, rankOf);
        found_.resize(most_);
    }

    const geometry::PointIndex& index_;
    std::size_t least_;
    std::size_t most_;
    std::size_t affordable_;
    double radius_;
    geometry::NearestWalk walk_;
    geometry::Neighbours found_;
};

}  // namespace kriging

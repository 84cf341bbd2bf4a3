#pragma once

#include <algorithm>
#include <cstddef>

#include "engines/geometry/search/nearest_walk.h"
#include "engines/geostat/kriging/covariances.h"

namespace kriging {

/// The samples of one node after another: the `most` nearest within a radius that is doubled until it holds `least`.
class SampleSearch {
public:
    /// The radius is above 0, and `least` no more than `most` or the points there are.
    SampleSearch(const geometry::PointIndex& index, std::size_t least, std::size_t most, double radius)
        : index_(index), least_(least), most_(most), radius_(radius), walk_(index, most, radius) {}

    /// A node's samples in the order of the index, so that equal sets are equal lists. Valid until the next call.
    Samples at(geometry::Point2 node) {
        const Samples near = walk_.at(node);
        if (near.size() >= least_) return near;

        index_.nearest(node, least_, geometry::anyDistance, far_);
        double radius = radius_;
        while (radius < far_.back().distance) radius *= 2;
        index_.nearestUnsorted(node, most_, radius, far_);
        std::ranges::sort(far_, {}, &geometry::Neighbour::point);
        return far_;
    }

private:
    const geometry::PointIndex& index_;
    std::size_t least_;
    std::size_t most_;
    double radius_;
    geometry::NearestWalk walk_;
    geometry::Neighbours far_;
};

}  // namespace kriging

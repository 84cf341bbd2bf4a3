#pragma once

#include <span>
#include <vector>

#include "engines/estimators/kernel/luKernel.h"
#include "engines/geometry/search/point_index.h"

namespace kernel {

/// Gives each point the bandwidth factor (density / g)^-exponent, from a first estimate of the density at the point and
/// the geometric mean g of that over a node's neighbours. Points without a density above 0 keep the factor 1 and stay
/// out of the mean.
class AdaptiveBandwidth {
public:
    /// The points are numbered from 0; the exponent lies between 0 and 1.
    AdaptiveBandwidth(std::span<const geometry::IndexedPoint> points, const T_net_parm& pilot, double exponent);

    /// g^exponent, the part of the factor that all neighbours of a node share.
    double levelOf(std::span<const geometry::Neighbour> neighbours) const;

    double factorOf(const geometry::IndexedPoint& point, double level) const {
        const Pilot& pilot = pilots_[point.number];
        return pilot.ownLevel > 0 ? level / pilot.ownLevel : 1;
    }

private:
    struct Pilot {
        double logDensity = 0;
        double ownLevel = 0;  ///< density^exponent; 0 without a density
    };

    double exponent_;
    std::vector<Pilot> pilots_;
};

}  // namespace kernel

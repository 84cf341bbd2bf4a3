#pragma once

#include <array>

#include "engines/geometry/predicates.h"
#include "engines/tin/gridding/derivatives.h"
#include "platform/door.h"

namespace tin LU_DOOR {

struct PatchCorner {
    geometry::Point2 place;
    double value;
    Derivatives derivatives;
};

/// The polynomial of the fifth degree over a triangle after H. Akima, "A method of bivariate interpolation and smooth
/// surface fitting for irregularly distributed data points" (1978).
///
/// It has the given values and derivatives at the corners, and its slope across each edge is a cubic along that edge;
/// so neighbouring patches join without a kink. A triangle without area gives values that are not finite.
class QuinticPatch {
public:
    explicit QuinticPatch(const std::array<PatchCorner, 3>& corners);

    /// Whether a place lies in the triangle, give or take a thousandth of its heights. Farther out the polynomial soon
    /// runs wild.
    bool holds(geometry::Point2 place) const {
        constexpr double margin = 1e-3;
        const double u = dot(place - origin_, uGradient_);
        const double v = dot(place - origin_, vGradient_);
        return u >= -margin && v >= -margin && u + v <= 1 + margin;
    }

    double at(geometry::Point2 place) const {
        const double u = dot(place - origin_, uGradient_);
        const double v = dot(place - origin_, vGradient_);
        const double p0 = p_[0][0] + v * (p_[0][1] + v * (p_[0][2] + v * (p_[0][3] + v * (p_[0][4] + v * p_[0][5]))));
        const double p1 = p_[1][0] + v * (p_[1][1] + v * (p_[1][2] + v * (p_[1][3] + v * p_[1][4])));
        const double p2 = p_[2][0] + v * (p_[2][1] + v * (p_[2][2] + v * p_[2][3]));
        const double p3 = p_[3][0] + v * (p_[3][1] + v * p_[3][2]);
        const double p4 = p_[4][0] + v * p_[4][1];
        return p0 + u * (p1 + u * (p2 + u * (p3 + u * (p4 + u * p_[5][0]))));
    }

private:
    // The corners lie at (u, v) = (0, 0), (1, 0) and (0, 1).
    geometry::Point2 origin_;
    geometry::Point2 uGradient_;
    geometry::Point2 vGradient_;
    double p_[6][6];  ///< The coefficient of u^j v^k, for j + k up to 5.
};

}  // namespace tin

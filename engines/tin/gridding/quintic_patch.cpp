#include "engines/tin/gridding/quintic_patch.h"

namespace tin {
namespace {

using geometry::Point2;

/// A corner's value and its derivatives along one side of the triangle and along the other.
struct Jet {
    double value;
    double along;
    double across;
    double alongAlong;
    double alongAcross;
    double acrossAcross;
};

Jet jetOf(const PatchCorner& corner, Point2 along, Point2 across) {
    const Derivatives& d = corner.derivatives;
    const auto second = [&](Point2 a, Point2 b) {
        return d.xx * a.x * b.x + d.xy * (a.x * b.y + a.y * b.x) + d.yy * a.y * b.y;
    };
    return {corner.value,         dot(d.slope, along),   dot(d.slope, across),
            second(along, along), second(along, across), second(across, across)};
}

/// What one of the two sides at the origin decides, as coefficients by the power of the distance along it.
struct SideTerms {
    std::array<double, 6> value;  ///< the polynomial on the side
    std::array<double, 5> slope;  ///< its derivative along the other side
    double halfCurvature;         ///< half its second derivative along the other side, at the far end
};

SideTerms sideTerms(const PatchCorner& origin, const PatchCorner& end, Point2 across) {
    const Point2 along = end.place - origin.place;
    const Jet near = jetOf(origin, along, across);
    const Jet far = jetOf(end, along, across);

    const double h1 = far.value - near.value - near.along - near.alongAlong / 2;
    const double h2 = far.along - near.along - near.alongAlong;
    const double h3 = far.alongAlong - near.alongAlong;
    const double fifth = 6 * h1 - 3 * h2 + h3 / 2;

    // This makes the slope at right angles to the side a cubic.
    const double fourth = 5 * fifth * dot(along, across) / dot(along, along);
    const double g1 = far.across - near.across - near.alongAcross - fourth;
    const double g2 = far.alongAcross - near.alongAcross - 4 * fourth;
    return {{near.value, near.along, near.alongAlong / 2, 10 * h1 - 4 * h2 + h3 / 2, -15 * h1 + 7 * h2 - h3, fifth},
            {near.across, near.alongAcross, 3 * g1 - g2, g2 - 2 * g1, fourth},
            far.acrossAcross / 2};
}

}  // namespace

QuinticPatch::QuinticPatch(const std::array<PatchCorner, 3>& corners) : origin_(corners[0].place) {
    const Point2 uSide = corners[1].place - origin_;
    const Point2 vSide = corners[2].place - origin_;
    const double perArea = 1 / cross(uSide, vSide);
    uGradient_ = perArea * Point2{vSide.y, -vSide.x};
    vGradient_ = perArea * Point2{-uSide.y, uSide.x};

    const SideTerms u = sideTerms(corners[0], corners[1], vSide);
    const SideTerms v = sideTerms(corners[0], corners[2], uSide);
    for (std::size_t power = 0; power < u.value.size(); ++power) {
        p_[power][0] = u.value[power];
        p_[0][power] = v.value[power];
    }
    for (std::size_t power = 1; power < u.slope.size(); ++power) {
        p_[power][1] = u.slope[power];
        p_[1][power] = v.slope[power];
    }

    // The curvatures at the far corners fix two sums; the cubic slope across the third side parts them.
    const double p22Plus32 = u.halfCurvature - p_[0][2] - p_[1][2];
    const double p22Plus23 = v.halfCurvature - p_[2][0] - p_[2][1];
    const double uTerm = 5 * p_[5][0] - 4 * p_[4][1] + p_[1][4] + 3 * p22Plus32 - 2 * p22Plus23;
    const double vTerm = 5 * p_[0][5] - 4 * p_[1][4] + p_[4][1] + 3 * p22Plus23 - 2 * p22Plus32;
    const Point2 third = vSide - uSide;
    p_[2][2] = (dot(vSide, third) * uTerm - dot(uSide, third) * vTerm) / dot(third, third);
    p_[3][2] = p22Plus32 - p_[2][2];
    p_[2][3] = p22Plus23 - p_[2][2];
}

}  // namespace tin

#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <variant>
#include <vector>

#include "engines/estimators/interp/neighbourhood.h"
#include "engines/estimators/interp/power.h"
#include "engines/estimators/interp/profile.h"

/// The arithmetic of the six methods: each rule makes the value of a node from its candidates, of which there is at
/// least one. Rules change nothing, so all threads share one.
namespace interp {

/// What the grid file library stores as a null cell.
constexpr float noValue = -1e37F;

/// A node, and half the longer side of its grid, in proportion to which lengths count as none.
struct Node {
    geometry::Point2 place;
    double gridScale;
};

/// The margin of `geometry::Sectors` beside the axes through a node.
constexpr double axisMarginOf(double gridScale) {
    return 1e-5 * gridScale;
}

struct InverseDistanceRule {
    Power power;
    double searchRadius;
    double radiusFactor;
    bool fromFurthestPoint;  ///< the reach follows the farthest candidate, not the search radius

    float operator()(const Node& node, Candidates candidates) const;
};

/// Blends the nearest candidates of the four quadrants.
struct RectangularRule {
    float operator()(const Node& node, Candidates candidates) const;
};

class HuffRule {
public:
    /// No value is negative. `site` is a point's number; without one the strongest site counts.
    HuffRule(std::span<const geometry::IndexedPoint> sites, double attractiveness, double exponent,
             std::optional<std::uint32_t> site);

    float operator()(const Node& node, Candidates candidates) const;

private:
    std::vector<double> attraction_;  ///< by point number
    Power power_;
    std::optional<std::uint32_t> site_;
};

struct ProfileAverageRule {
    Profile profile;

    float operator()(const Node& node, Candidates candidates) const;
};

struct ProfileSumRule {
    Profile profile;

    float operator()(const Node& node, Candidates candidates) const;
};

struct DensityRule {
    double radius;
    double area;
    std::optional<Power> power;  ///< none for the biweight kernel

    float operator()(const Node& node, Candidates candidates) const;
};

using NodeRule =
    std::variant<InverseDistanceRule, RectangularRule, HuffRule, ProfileAverageRule, ProfileSumRule, DensityRule>;

}  // namespace interp

/*
 * Computes one node's value from its candidates, with one callable type for each kind of
 * interpolation. The rules expect at least one candidate, and the rectangular one expects some in
 * every quadrant. Weighted rules gather weights or sums in double precision and give `noValue`
 * when nothing of weight remains. HuffRule alone prepares data per site, when it is constructed.
 */
#include "engines/estimators/interp/node_rules.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace interp {
namespace {

using geometry::IndexedPoint;
using geometry::Neighbour;
using geometry::Point2;

// Totals up to this size count as nothing and make the node null.
constexpr float leastWeight = 1e-35F;

/// A sum too large for a cell is stored as the largest value.
float asCell(double value) {
    return static_cast<float>(std::min<double>(value, std::numeric_limits<float>::max()));
}

struct Sample {
    double x = 0;
    double y = 0;
    double z = 0;
};

/// The mean of the nearest points of each quadrant, which are several when they are equally near.
std::array<Sample, 4> nearestOfQuadrants(const Node& node, Candidates candidates) {
    std::array<Sample, 4> sums;
    std::array<int, 4> counts{};
    for (const Neighbour& candidate : candidates) {
        const Point2 place = candidate.point->place;
        // The margin treats places very close to an axis as on it, with the same tolerance that
        // the estimator's sectors use.
        const std::size_t quadrant =
            geometry::quadrantOf(geometry::ontoAxes(place - node.place, axisMarginOf(node.gridScale)));
        Sample& sum = sums[quadrant];
        sum = {sum.x + place.x, sum.y + place.y, sum.z + candidate.point->value};
        ++counts[quadrant];
    }
    for (std::size_t i = 0; i < sums.size(); ++i) {
        // Relies on a candidate in every quadrant; an empty one would divide zero by zero. The
        // search for this rule asks for one point in each of its four sectors.
        sums[i] = {sums[i].x / counts[i], sums[i].y / counts[i], sums[i].z / counts[i]};
    }
    return sums;
}

/// Where the line between two samples reaches a coordinate; its middle when they hardly differ in that coordinate.
Sample crossing(const Sample& low, const Sample& high, double Sample::* axis, double coordinate, double leastGap) {
    const double gap = high.*axis - low.*axis;
    // From x = 2, z = 10 to x = 6, z = 30, coordinate 3 gives share 0.25 and z = 15. The least gap
    // prevents division by nearly zero.
    const double share = gap > leastGap ? (coordinate - low.*axis) / gap : 0.5;
    return {low.x + share * (high.x - low.x), low.y + share * (high.y - low.y), low.z + share * (high.z - low.z)};
}

}  // namespace

float InverseDistanceRule::operator()(const Node& /*node*/, Candidates candidates) const {
    constexpr double factorOfWholeRadius = 100;
    double reach = fromFurthestPoint ? searchRadius : radiusFactor * searchRadius;
    // Factor 1.5 with the farthest point at 400 gives a reach of 600, but never more than the
    // search radius. Factors of 100 and up skip this and use the whole search radius.
    if (fromFurthestPoint && radiusFactor < factorOfWholeRadius) {
        double furthest = 0;
        for (const Neighbour& candidate : candidates) furthest = std::max(furthest, candidate.distance);
        reach = std::min(radiusFactor * furthest, searchRadius);
    }

    // Without any reach all candidates lie on the node, and weigh the same.
    const double perReach = reach > 0 ? 1 / reach : 0;
    double weights = 0;
    double sum = 0;
    for (const Neighbour& candidate : candidates) {
        // The limit at zero keeps rounding from handing a negative base to the power.
        const double weight = power(std::max(1 - candidate.distance * perReach, 0.0));
        weights += weight;
        sum += weight * candidate.point->value;
    }
    // Also prevents a division by zero when all weights vanish.
    return weights > leastWeight ? static_cast<float>(sum / weights) : noValue;
}

float RectangularRule::operator()(const Node& node, Candidates candidates) const {
    const double leastGap = 1e-9 * node.gridScale;
    const auto alongX = [&](const Sample& west, const Sample& east) {
        return crossing(west, east, &Sample::x, node.place.x, leastGap);
    };
    const auto alongY = [&](const Sample& south, const Sample& north) {
        return crossing(south, north, &Sample::y, node.place.y, leastGap);
    };
    const auto [northEast, northWest, southWest, southEast] = nearestOfQuadrants(node, candidates);
    // The four samples rarely form an exact rectangle, so the order of blending matters. Both
    // orders are computed and their mean is taken.
    const Sample betweenBottomAndTop = alongY(alongX(southWest, southEast), alongX(northWest, northEast));
    const Sample betweenLeftAndRight = alongX(alongY(southWest, northWest), alongY(southEast, northEast));
    return static_cast<float>((betweenBottomAndTop.z + betweenLeftAndRight.z) / 2);
}

HuffRule::HuffRule(std::span<const IndexedPoint> sites, double attractiveness, double exponent,
                   std::optional<std::uint32_t> site)
    : attraction_(sites.size()), power_(exponent), site_(site) {
    // Only ratios matter, and those to the largest value cannot overflow.
    double largest = std::numeric_limits<float>::min();
    // Starting from the smallest normal positive float keeps the divisor above zero even if no
    // value is positive. Values 50 and 200 with attractiveness 2 become 0.0625 and 1.
    for (const IndexedPoint& point : sites) largest = std::max<double>(largest, point.value);
    // Stored by point number, which must therefore be below the number of sites; candidates are
    // looked up the same way.
    for (const IndexedPoint& point : sites) attraction_[point.number] = std::pow(point.value / largest, attractiveness);
}

float HuffRule::operator()(const Node& node, Candidates candidates) const {
    const double onSiteUpTo = 1e-13 * node.gridScale;
    bool onRival = false;
    double sum = 0;
    double share = 0;
    for (const auto& [distance, point] : candidates) {
        const bool isWanted = !site_ || point->number == *site_;
        // At no distance the pull would be infinite, so a site on the node takes the whole share.
        if (distance <= onSiteUpTo) {
            if (isWanted) return 1;
            // The loop goes on, because the wanted site may lie on this node too and come later.
            onRival = true;
            continue;
        }
        // Dividing by the distance in units of the grid scale changes every pull by one common
        // factor, which cancels in the share.
        const double pull = attraction_[point->number] * power_(node.gridScale / distance);
        sum += pull;
        // Without a chosen site this finds the strongest: pulls of 3 and 1 give 3 / 4 = 0.75.
        if (isWanted) share = std::max(share, pull);
    }
    if (onRival) return 0;
    // A chosen site that is not among the candidates leaves the share at 0, and the node null.
    return share > 0 ? static_cast<float>(share / sum) : noValue;
}

float ProfileAverageRule::operator()(const Node& /*node*/, Candidates candidates) const {
    double weights = 0;
    double sum = 0;
    for (const auto& [distance, point] : candidates) {
        // Site values weigh in only if the profile decays; otherwise the profile alone sets the
        // weight.
        const double weight = profile.weightAt(distance) * (profile.decays() ? point->value : 1.0);
        weights += weight;
        sum += weight * distance;
    }
    return weights > 0 ? asCell(sum / weights) : noValue;
}

float ProfileSumRule::operator()(const Node& /*node*/, Candidates candidates) const {
    double sum = 0;
    for (const auto& [distance, point] : candidates) sum += profile.weightAt(distance) * point->value;
    // Sums of zero or less become null rather than a cell value.
    return sum > 0 ? asCell(sum) : noValue;
}

float DensityRule::operator()(const Node& /*node*/, Candidates candidates) const {
    double total = 0;
    for (const auto& [distance, point] : candidates) {
        const double share = distance / radius;
        // Halfway to the radius the share is 0.5, the bell 0.75 and its square, the biweight,
        // 0.5625.
        const double bell = 1 - share * share;
        total += (power ? (*power)(1 - share) : bell * bell) * point->value;
    }
    // Written as a negation so that a NaN total becomes null as well.
    if (!(total > leastWeight)) return noValue;
    // The biweight's integral over a circle is a third of the circle's area, hence the factor 3.
    // The power kernel goes without such a factor.
    return asCell((power ? total : 3 * total) / area);
}

}  // namespace interp

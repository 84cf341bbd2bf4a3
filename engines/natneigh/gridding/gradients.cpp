#include "engines/natneigh/gridding/gradients.h"

#include <algorithm>
#include <vector>

#include "engines/natneigh/status.h"
#include "platform/parallel.h"

namespace natneigh {
namespace {

constexpr std::size_t pointsPerShare = 1024;
constexpr double steepestSlope = 1e9;
constexpr double leastSumOfWeights = 1e-13;
/// Corners of a cell that lie closer than this share of the distance to a neighbour are one.
constexpr double sameCornerShare = 1e-9;

/// A natural neighbour, as seen from a point.
struct Spoke {
    Point2 offset;
    double rise;
    bool hasValue;
    Point2 cellCorner;  ///< between this neighbour and the next
};

/// The neighbours of a point, clockwise.
using Star = std::vector<Spoke>;

/// A triangle around a point.
struct Facet {
    Point2 gradient;
    double distance;  ///< to its centroid
};

void findStar(const Diagram& diagram, Index point, Star& star) {
    const Point2 place = diagram.place(point);
    star.clear();
    diagram.mesh().forEachTriangleAround(point, [&](Index triangle, int corner) {
        const Index neighbour = diagram.mesh().triangles()[triangle].corners[geometry::Triangle::after(corner)];
        const bool hasValue = !diagram.isGhost(neighbour);
        const double rise = hasValue ? diagram.rise(point, neighbour) : 0;
        star.push_back({diagram.place(neighbour) - place, rise, hasValue, diagram.centre(triangle) - place});
    });
}

/// Calls `visit(spoke, next)` all the way round.
template <class Visit>
void forEachPair(const Star& star, Visit visit) {
    for (std::size_t i = 0; i < star.size(); ++i) visit(star[i], star[i + 1 == star.size() ? 0 : i + 1]);
}

Point2 TrianglePlaneGradient(const Spoke& a, const Spoke& b) {
    const double run = cross(b.offset, a.offset);
    const auto slope = [run](double rise) {
        return rise == 0 ? 0 : std::clamp(rise / run, -steepestSlope, steepestSlope);
    };
    return {slope(b.rise * a.offset.y - a.rise * b.offset.y), slope(a.rise * b.offset.x - b.rise * a.offset.x)};
}

double TriangleCentroidDistance(const Spoke& a, const Spoke& b) {
    const Point2 sum = a.offset + b.offset;
    return std::sqrt(dot(sum, sum)) / 3;
}

/// Far facets count less. Without a weight factor, or where it leaves none a weight, all count the same.
Point2 meanGradient(const std::vector<Facet>& facets, const NatNeighParameterBlock& settings) {
    const double reach = settings.slopeWeight * std::ranges::max(facets, {}, &Facet::distance).distance;
    Point2 plainSum{0, 0};
    Point2 weightedSum{0, 0};
    double weights = 0;
    for (const Facet& facet : facets) {
        const double nearness = facet.distance < reach ? (reach - facet.distance) / reach : 0;
        const double weight = std::pow(nearness, settings.slopeExponent);
        plainSum = plainSum + facet.gradient;
        weightedSum = weightedSum + weight * facet.gradient;
        weights += weight;
    }
    return weights > leastSumOfWeights ? 1 / weights * weightedSum : 1 / static_cast<double>(facets.size()) * plainSum;
}

Point2 EstimatePointGradient(const Star& star, const NatNeighParameterBlock& settings, std::vector<Facet>& facets) {
    facets.clear();
    forEachPair(star, [&](const Spoke& a, const Spoke& b) {
        if (a.hasValue && b.hasValue) facets.push_back({TrianglePlaneGradient(a, b), TriangleCentroidDistance(a, b)});
    });
    if (!facets.empty()) return meanGradient(facets, settings);

    const auto spoke = std::ranges::find_if(star, &Spoke::hasValue);
    gridfile::require(spoke != star.end(), status::pointWithoutNeighbour);
    return spoke->rise / dot(spoke->offset, spoke->offset) * spoke->offset;
}

/// Scales a gradient so that at an offset it has not passed a neighbour's rise.
void LimitGradientAlong(Point2& gradient, Point2 offset, double rise) {
    const double reached = dot(gradient, offset);
    if ((rise > 0 && reached > rise) || (rise < 0 && reached < rise)) gradient = rise / reached * gradient;
}

/// At both ends of a cell's edge that the line through the neighbour crosses; at the nearer end of one whose
/// continuation passes between point and neighbour.
void limitAtEdge(Point2& gradient, const Spoke& spoke, Point2 from, Point2 to) {
    const Point2 edge = to - from;
    if (dot(edge, edge) <= sameCornerShare * sameCornerShare * dot(spoke.offset, spoke.offset)) return;
    const double turn = cross(spoke.offset, edge);
    const double alongEdge = cross(from, spoke.offset) / turn;
    const double alongSpoke = cross(from, edge) / turn;
    const bool isCrossed = alongEdge >= 0 && alongEdge <= 1;
    const bool passesBetween = alongSpoke >= 0 && alongSpoke <= 1;
    if (isCrossed || (passesBetween && alongEdge < 0)) LimitGradientAlong(gradient, from, spoke.rise);
    if (isCrossed || (passesBetween && alongEdge > 1)) LimitGradientAlong(gradient, to, spoke.rise);
}

Point2 limitedGradient(Point2 gradient, const Star& star) {
    const bool hasHigher = std::ranges::any_of(star, [](const Spoke& spoke) { return spoke.rise > 0; });
    const bool hasLower = std::ranges::any_of(star, [](const Spoke& spoke) { return spoke.rise < 0; });
    if (!hasHigher || !hasLower) return {0, 0};
    for (const Spoke& spoke : star) {
        if (!spoke.hasValue) continue;
        LimitGradientAlong(gradient, 0.5 * spoke.offset, spoke.rise);
        forEachPair(star,
                    [&](const Spoke& a, const Spoke& b) { limitAtEdge(gradient, spoke, a.cellCorner, b.cellCorner); });
    }
    return gradient;
}

}  // namespace

bool estimateGradients(const Diagram& diagram, const NatNeighParameterBlock& settings, Gradients& gradients,
                       platform::Progress& progress) {
    gradients.resize(diagram.values().size());
    return platform::parallelFor(gradients.size(), pointsPerShare, progress, [&](platform::Share share) {
        Star star;
        std::vector<Facet> facets;
        for (std::size_t point = share.begin; point < share.end; ++point) {
            findStar(diagram, static_cast<Index>(point), star);
            // A point that repeats another is not in the mesh.
            const Point2 gradient = star.empty() ? Point2{0, 0} : EstimatePointGradient(star, settings, facets);
            gradients[point] = settings.restrictOvershoot == 1 ? limitedGradient(gradient, star) : gradient;
        }
    });
}

}  // namespace natneigh

#include "engines/natneigh/gridding/surface.h"

#include <algorithm>
#include <limits>
#include <tuple>
#include <utility>

#include "engines/natneigh/luNatNeigh.h"

namespace natneigh {
namespace {

/// A node within this share of a cell of a point lies on it.
constexpr double samePlaceShare = 0.01;
constexpr double leastSumOfWeights = 1e-10;
constexpr double infinity = std::numeric_limits<double>::infinity();

}  // namespace

Surface::Surface(const Diagram& diagram, Gradients gradients, const AggPointFileHeader& header)
    : diagram_(diagram),
      gradients_(std::move(gradients)),
      settings_(header.gridding),
      circle_(diagram.circle()),
      samePlaceDistance_(samePlaceShare * settings_.cellSize / header.scale),
      lowest_(isRestricted() ? std::ranges::min(diagram.values()) : -infinity),
      highest_(isRestricted() ? std::ranges::max(diagram.values()) : infinity) {}

double Surface::valueAmong(std::span<const NaturalNeighbour> neighbours) const {
    const NaturalNeighbour* owner = nearestWithValue(neighbours);
    if (owner == nullptr) return std::numeric_limits<double>::quiet_NaN();
    const bool isOnOwner = std::max(std::abs(owner->offset.x), std::abs(owner->offset.y)) < samePlaceDistance_;
    if (isOnOwner || settings_.solutionMethod == SolutionMethod::Constant) return diagram_.values()[owner->point];
    return std::clamp(SibsonNodeValue(neighbours, *owner), lowest_, highest_);
}

/// The owner of the cell that holds the node; on a border the point with the lower number.
const NaturalNeighbour* Surface::nearestWithValue(std::span<const NaturalNeighbour> neighbours) const {
    const NaturalNeighbour* nearest = nullptr;
    std::pair least(infinity, Index{0});
    for (const NaturalNeighbour& neighbour : neighbours) {
        const std::pair rank(dot(neighbour.offset, neighbour.offset), neighbour.point);
        if (rank < least && !diagram_.isGhost(neighbour.point)) std::tie(least, nearest) = std::pair(rank, &neighbour);
    }
    return nearest;
}

double Surface::SibsonNodeValue(std::span<const NaturalNeighbour> neighbours, const NaturalNeighbour& owner) const {
    double cellArea = 0;
    for (const NaturalNeighbour& neighbour : neighbours) cellArea += neighbour.area;
    const double perArea = 1 / cellArea;
    const double advantage = ownersAdvantage(owner);

    gridfile::MeanOnCircle direction(circle_.value_or(gridfile::Circle()));
    double weights = 0;
    double weighted = 0;
    for (const NaturalNeighbour& neighbour : neighbours) {
        if (diagram_.isGhost(neighbour.point)) continue;
        double weight = std::max(neighbour.area * perArea, 0.0);
        if (settings_.hermitianSmoothing == 1) weight *= (3 - 2 * weight) * weight;
        if (&neighbour == &owner) weight *= advantage;
        const double value = valueCarriedFrom(neighbour);
        weights += weight;
        weighted += weight * value;
        if (circle_) direction.add(value, weight);
    }
    if (!(weights >= leastSumOfWeights)) return diagram_.values()[owner.point];
    return circle_ ? direction.value() : weighted / weights;
}

/// A neighbour's value, carried to the node along its gradient if it has one.
double Surface::valueCarriedFrom(const NaturalNeighbour& neighbour) const {
    const double value = diagram_.values()[neighbour.point];
    return gradients_.empty() ? value : value - dot(gradients_[neighbour.point], neighbour.offset);
}

/// The factor on the owner's weight: the skewness at the owner itself, and 1 on its cell's border, where the surface
/// must meet that of the next cell.
double Surface::ownersAdvantage(const NaturalNeighbour& owner) const {
    const double skewness = settings_.skewness;
    if (skewness == 1) return 1;
    // The ray from the owner through the node leaves the cell at the bisector that it reaches first.
    double shareOfWay = 0;
    diagram_.mesh().forEachTriangleAround(owner.point, [&](Index triangle, int corner) {
        const Index neighbour = diagram_.mesh().triangles()[triangle].corners[geometry::Triangle::after(corner)];
        const Point2 away = diagram_.place(neighbour) - diagram_.place(owner.point);
        shareOfWay = std::max(shareOfWay, -2 * dot(owner.offset, away) / dot(away, away));
    });
    const double nearness = std::max(1 - shareOfWay, 0.0);
    return skewness > 1 ? 1 + nearness * (skewness - 1) : 1 / (1 + nearness * (1 / skewness - 1));
}

}  // namespace natneigh

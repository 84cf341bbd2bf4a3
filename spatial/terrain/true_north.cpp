#include "spatial/terrain/true_north.h"

#include <array>
#include <cmath>

#include "platform/parallel.h"
#include "spatial/coordinates/ground_measure.h"
#include "tables/Tabrix.h"

namespace spatial {
namespace {

constexpr int knotSpacing = 32;

/// The last knot stands on the last node, however near the one before it.
int knotCount(int nodes) {
    return (nodes - 2) / knotSpacing + 2;
}

int nodeOfKnot(int knot, int nodes) {
    return std::min(knot * knotSpacing, nodes - 1);
}

struct BetweenKnots {
    int knot;
    float share;
};

BetweenKnots locate(int node, int nodes) {
    const int knot = std::min(node, nodes - 2) / knotSpacing;
    const int first = knot * knotSpacing;
    return {knot, static_cast<float>(node - first) / static_cast<float>(nodeOfKnot(knot + 1, nodes) - first)};
}

TbxlCoordSys longLatOf(const TbxlCoordSys& projected) {
    TbxlCoordSys system;
    system.projectionId = tabrix::longLatProjection;
    system.params.datum = projected.params.datum;
    tabrix::TbxlSetDefaultBounds(&system);
    return system;
}

double squaredEccentricityOf(const TbxlCoordSys& system) {
    const tabrix::LibraryUse library;
    std::array<double, 3> ellipsoid{};
    tabrix::TbxlGetEllipsoid(system.params.datum.ellipsoid, ellipsoid.data());
    return ellipsoid[1];
}

/// Of a short step on the ellipsoid, in radians; 0 when a place is missing.
double azimuthOf(Point from, Point to, double squaredEccentricity) {
    const double latitude = (from.y + to.y) / 2 * radiansPerDegree;
    const double sine = std::sin(latitude);
    const double radiusRatio = (1 - squaredEccentricity * sine * sine) / (1 - squaredEccentricity);
    const double east = std::remainder(to.x - from.x, 360) * std::cos(latitude) * radiusRatio;
    return std::isnan(east) ? 0 : std::atan2(east, to.y - from.y);
}

}  // namespace

TrueNorth::TrueNorth(const TbxlCoordSys& system, const Lattice& lattice)
    : knotsPerRow_(knotCount(lattice.ncols)),
      knots_(static_cast<std::size_t>(knotsPerRow_) * knotCount(lattice.nrows)),
      lattice_(lattice) {
    const Reprojection toLongLat(system, longLatOf(system));
    const double squaredEccentricity = squaredEccentricityOf(system);
    platform::parallelFor(knots_.size(), knotsPerRow_, [&](platform::Share row) {
        const double y = lattice.y(nodeOfKnot(static_cast<int>(row.begin / knotsPerRow_), lattice.nrows));
        for (int knot = 0; knot < knotsPerRow_; ++knot) {
            const double x = lattice.x(nodeOfKnot(knot, lattice.ncols));
            std::array<Point, 2> step{{{x, y}, {x, y + lattice.cellSize()}}};
            toLongLat.convertEach(step);
            const double azimuth = azimuthOf(step[0], step[1], squaredEccentricity);
            knots_[row.begin + knot] = {static_cast<float>(std::sin(azimuth)), static_cast<float>(std::cos(azimuth))};
        }
    });
}

void TrueNorth::turn(int row, std::span<float> east, std::span<float> north) const {
    const auto blend = [](Azimuth from, Azimuth to, float share) {
        return Azimuth{from.sine + share * (to.sine - from.sine), from.cosine + share * (to.cosine - from.cosine)};
    };
    const BetweenKnots down = locate(row, lattice_.nrows);
    const Azimuth* above = &knots_[static_cast<std::size_t>(down.knot) * knotsPerRow_];
    const Azimuth* below = above + knotsPerRow_;
    for (int column = 0; column < lattice_.ncols; ++column) {
        const auto [knot, share] = locate(column, lattice_.ncols);
        const Azimuth axis =
            blend(blend(above[knot], above[knot + 1], share), blend(below[knot], below[knot + 1], share), down.share);
        const float trueEast = east[column] * axis.cosine + north[column] * axis.sine;
        north[column] = north[column] * axis.cosine - east[column] * axis.sine;
        east[column] = trueEast;
    }
}

}  // namespace spatial

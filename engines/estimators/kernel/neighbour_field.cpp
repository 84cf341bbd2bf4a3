/*
 * Turns a point file and a request into a lattice of nodes with a point index and search limits. A
 * request goes through readPointsFor first, since the NeighbourField constructor relies on its
 * checks and moves the points into the index. Building a field also overwrites the process-wide
 * EarthDistances, so the last one built decides it.
 */
#include "engines/estimators/kernel/neighbour_field.h"

#include <algorithm>
#include <exception>
#include <utility>

#include "engines/estimators/kernel/radius_sums.h"
#include "engines/estimators/setting_checks.h"
#include "gridfile/format/date_line.h"

namespace kernel {
namespace {

constexpr double earthRadius = 6367444.65705;

bool holdsLongitudes(const spatial::PointFileHeader& header) {
    return estimators::isLongitudeLatitude(header.coordSys) &&
           gridfile::areLongitudes(gridfile::GridUnitCode::Degrees, header.coordSys,
                                   {header.xmin, header.ymin, header.xmax, header.ymax});
}

}  // namespace

std::atomic<bool> EarthDistances = false;

geometry::Metric metricOf(bool earthDistances) {
    return {earthDistances ? earthRadius : 0};
}

double distanceOfRadius(const geometry::Metric& metric, double radius) {
    // One degree becomes about 111133 metres here: 0.0174533 radians times the sphere's radius.
    return metric.onSphere() ? geometry::radiansOf(radius) * metric.sphereRadius : radius;
}

estimators::SourcePoints readPointsFor(const char* pointFile, const FieldRequest& request) {
    estimators::requireSetting(pointFile != nullptr);
    estimators::SourcePoints source = gridfile::failingAs<std::exception>(
        estimators::status::pointsUnreadable, [&] { return estimators::ReadPointFile(pointFile); });
    // Checked after the read, so an unreadable file is reported ahead of a bad cell size.
    gridfile::require(estimators::isPositive(request.cellSize), gridfile::status::badCellSize);
    // Nearest neighbours ignore the radius, so any value passes in that mode.
    gridfile::require(!request.byRadius() || estimators::isPositive(request.radius),
                      estimators::status::badSearchRadius);
    estimators::requireSetting(request.byRadius() || request.searchMode == NearestNeighbours);
    estimators::requireSetting(request.minPoints >= 0 && request.maxPoints >= 0);
    return source;
}

// The members depend on their declared order: the extent is taken before the points are moved
// away, and radius_ needs the metric of the finished index. Nearest neighbours set both limits to
// maxPoints, so 10 points with a maxPoints of 12 make canBeMet_ false and no node is visited. A
// minPoints of 0 does the same in either mode.
NeighbourField::NeighbourField(estimators::SourcePoints source, const FieldRequest& request)
    : header_(source.header),
      cellSize_(request.cellSize),
      lattice_(estimators::kernelLayout(estimators::extentOf(source), cellSize_).lattice()),
      index_(std::move(source.points), metricOf(holdsLongitudes(header_))),
      radius_(request.byRadius() ? distanceOfRadius(index_.metric(), request.radius) : geometry::anyDistance),
      least_(static_cast<std::size_t>(request.byRadius() ? request.minPoints : request.maxPoints)),
      most_(request.byRadius() ? points().size() : least_),
      canBeMet_(request.minPoints > 0 && least_ >= std::size_t(request.minPoints) && least_ <= points().size()) {
    EarthDistances = index_.metric().onSphere();
}

T_net_parm NeighbourField::emptyNet() const {
    T_net_parm net;
    net.place(lattice_.xmin, lattice_.ymin, lattice_.ncols, lattice_.nrows, cellSize_, cellSize_);
    net.InitHeight();
    return net;
}

std::optional<double> NeighbourField::radius() const {
    return radius_ < geometry::anyDistance ? std::optional(radius_) : std::nullopt;
}

void NeighbourField::visitSums(platform::Progress& progress, int power,
                               const std::function<void(int row, int column, double sum)>& take) const {
    // This also keeps least_ above 0, which sumWithinRadius demands.
    if (!canBeMet_) return;
    const NodeGrid nodes{{lattice_.xmin, lattice_.ymin}, cellSize_, lattice_.ncols, lattice_.nrows};
    gridfile::require(sumWithinRadius(points(), nodes, {power, radius_}, least_, progress, take),
                      estimators::status::plainCancel);
}

double NeighbourField::bandwidthOf(const NodeNeighbours& node) const {
    if (radius()) return radius_;
    double farthest = 0;
    // Takes the maximum over all neighbours, so it does not depend on their order.
    for (const geometry::Neighbour& neighbour : node.neighbours) farthest = std::max(farthest, neighbour.distance);
    return farthest;
}

}  // namespace kernel

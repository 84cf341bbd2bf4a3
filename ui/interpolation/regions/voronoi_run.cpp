#include "ui/interpolation/regions/voronoi_run.h"

#include "ui/frame/host/host_object.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

constexpr const char* engineFile = "luTIN.dll";
constexpr const char* networkExtension = ".tri";
/// The engine asks for a style also where it draws nothing.
constexpr tin::RegionStyle whiteRegions{1, 2, 0, 2, 0xFFFFFF, 0xFFFFFF};

std::optional<RegionFile> boundaryUnderClick(const BoundaryWait& wait) {
    const std::optional<HostRow> region = simpleRegionAmong(objectsUnderClick());
    if (!region) return {};
    const HostTable table(region->table);
    const bool staysAsItIs =
        table.token() != HostTable(wait.points.table).token() && !table.is(TableInfo::HasUnsavedEdits);
    if (staysAsItIs) return fileOf(*region, wait.coordSys);
    // Saving a table, or adding a column to it, may renumber its rows.
    std::optional<RegionFile> copy = copyOfRegion(*region, wait.coordSys);
    if (!saveEdits(table)) copy.reset();
    return copy;
}

void boundaryPicked(PickWaiter waiter, const BoundaryWait& wait, const BoundaryUse& use) {
    if (!wait.output.empty() && isOpenMeanwhile(wait.output)) return;
    const std::optional<RegionFile> boundary = boundaryUnderClick(wait);
    if (!boundary || !saveEdits(HostTable(wait.points.table))) return;
    PointInput points;
    const bool isRead = points.read(wait.points);
    // A region that holds no points, for one, calls for another click.
    if (isRead && use(points, *boundary) == RunOutcome::Failed) return;
    endPick(waiter);
}

}  // namespace

PointChoice numberedPointsOf(const std::string& table, const std::string& coordSys) {
    return {.table = table, .coordSys = coordSys, .numbersRows = true};
}

RunOutcome PointNetwork::build(const PointInput& points) {
    pointTable_ = points.source().path;
    return runEngine<decltype(tin::luGetTriangles)>(
        engineFile, "luGetTriangles", "Creating TRI file", [&](auto* triangulate) {
            return triangulate(points.PointFileName().c_str(), file_.path(networkExtension).c_str(),
                               points.extents().diagonal(), /*coincidentDistance=*/0, tin::AggregationMethod::Minimum,
                               luUpdateProgress);
        });
}

RunOutcome PointNetwork::writeRegions(const std::string& output, const Hull& hull, const RegionFile& boundary,
                                      const tin::RegionStyle& style) const {
    return run("Creating Voronoi Diagram", Output::Regions, output, hull, boundary, style);
}

RunOutcome PointNetwork::writeAreas(const std::string& column, const Hull& hull, const RegionFile& boundary) const {
    return run("Creating Region Area Column", Output::Areas, column, hull, boundary, whiteRegions);
}

RunOutcome PointNetwork::run(const char* progressText, Output kind, const std::string& output, const Hull& hull,
                             const RegionFile& boundary, const tin::RegionStyle& style) const {
    const int areaMode = kind == Output::Areas ? 1 : 0;
    return runEngine<decltype(tin::luVoronoi)>(engineFile, "luVoronoi", progressText, [&](auto* luVoronoi) {
        return luVoronoi(file_.path(networkExtension).c_str(), output.c_str(), pointTable_.c_str(),
                         tin::WidthMode::Distance, hull.width, areaMode, /*groupEqualValues=*/0, hull.SmoothnessFactor,
                         &style, boundary.path.c_str(), boundary.row, luUpdateProgress);
    });
}

void waitForBoundary(PickWaiter waiter, const BoundaryWait& wait, const BoundaryUse& use) {
    notice("Use the Pick Tool to pick the Hull Boundary");
    beginPick(waiter, [=] { runGuarded(wait.errorPrefix, [&] { boundaryPicked(waiter, wait, use); }); });
}

}  // namespace gridman

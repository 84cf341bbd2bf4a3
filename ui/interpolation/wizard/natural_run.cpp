#include "ui/interpolation/wizard/natural_run.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engines/natneigh/agg_point_file.h"
#include "engines/natneigh/grid_box.h"
#include "engines/tin/status.h"
#include "platform/text.h"
#include "ui/frame/forms/picked_region.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_object.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

constexpr const char* engineFile = "luNatNeigh.dll";

bool readExtent(AggregatedPoints& points) {
    try {
        const natneigh::AggPointFileHeader header = natneigh::readAggHeader(points.AggPointFileName());
        points.AggExtent.box = header.extent;
        points.count = header.pointCount;
        return true;
    } catch (const std::runtime_error&) {
        notice("Unable to read BSO File");
        return false;
    }
}

/// Whether no point of a file lies clearly beside the line through two that are far apart.
bool areOnOneLine(const std::string& pointFile) {
    constexpr double leastWidthShare = 1e-9;
    const spatial::PointFileReader reader(pointFile);
    std::optional<geometry::Point2> first;
    geometry::Point2 along{0, 0};
    reader.forEach([&](const spatial::PointRecord& point) {
        const geometry::Point2 place{point.x, point.y};
        const geometry::Point2 offset = place - first.value_or(place);
        if (!first) first = place;
        if (dot(offset, offset) > dot(along, along)) along = offset;
    });
    bool isLine = true;
    reader.forEach([&](const spatial::PointRecord& point) {
        const double beside = std::abs(cross(along, geometry::Point2{point.x, point.y} - *first));
        isLine = isLine && beside <= leastWidthShare * dot(along, along);
    });
    return isLine;
}

RunOutcome interpolate(const NaturalGrid& grid, const RegionFile& boundary = {}) {
    const std::string projectFile = grid.points->AggPointFileName();
    natneigh::NatNeighParams params = grid.settings;
    params.projectFile = projectFile.c_str();
    params.gridFile = grid.output.c_str();
    params.boundaryTable = boundary.path.c_str();
    params.boundaryRowId = boundary.row;
    params.progress = luUpdateProgress;
    return runEngine<decltype(natneigh::luNatNeigh)>(engineFile, "luNatNeigh",
                                                     "Creating Natural Neighbour Interpolation",
                                                     [&params](auto* luNatNeigh) { return luNatNeigh(params); });
}

void NatNeighRegionPicked(const NaturalGrid& grid) {
    const std::vector<HostRow> objects = objectsUnderClick();
    if (objects.empty()) return;
    const std::optional<HostRow> region = simpleRegionAmong(objects);
    if (!region || isOpenMeanwhile(grid.output)) return;
    const std::optional<RegionFile> boundary = fileOf(*region, grid.points->PointsCoordSys);
    const RunOutcome outcome = boundary ? interpolate(grid, *boundary) : RunOutcome::Cancelled;
    // A region far from all points, for one, calls for another click.
    if (outcome == RunOutcome::Failed) return;
    endPick(PickWaiter::NaturalNeighbour);
    if (outcome == RunOutcome::Done) HostDispatch.openAndMap(grid.output);
}

}  // namespace

std::string AggregatedPoints::AggPointFileName() const {
    return file.path(natneigh::AggPointFile::extension);
}

AggregationResult aggregate(const PointInput& input, const Aggregation& how) {
    constexpr double expectedExponent = 1.5;
    auto points = std::make_shared<AggregatedPoints>();
    points->AggExtent = input.extents();
    points->PointsCoordSys = platform::trimmed(input.PointHeader().coordSys);
    const RunOutcome outcome = runEngine<decltype(natneigh::luComplexAggregation)>(
        engineFile, "luComplexAggregation", "Aggregating Points", [&](auto* luComplexAggregation) {
            return luComplexAggregation(input.PointFileName().c_str(), points->AggPointFileName().c_str(),
                                        how.technique, how.densityExponent, /*coincidentDistance=*/0,
                                        natneigh::Statistic::None, how.distance,
                                        natneigh::statisticsWord(how.statistic), expectedExponent,
                                        /*writePointTable=*/0, /*extraTables=*/0, luUpdateProgress);
        });
    if (outcome != RunOutcome::Done) return {outcome};
    if (!readExtent(*points)) return {RunOutcome::Failed};
    // Triangulation says the same of them; the interpolation could only fail, or blame the cell size.
    if (points->makesATriangle() && areOnOneLine(input.PointFileName())) {
        succeeded(tin::status::noTriangleFormed);
        return {RunOutcome::Failed};
    }
    return {outcome, points};
}

double naturalCellSize(const DataExtents& points) {
    const double usual = points.diagonal() / 500;
    const double narrowerSide = std::min(points.box.width(), points.box.height());
    return narrowerSide > 0 ? std::min(usual, narrowerSide / 2) : usual;
}

GridDimensions naturalDimensions(const DataExtents& points, const natneigh::NatNeighParams& settings) {
    const double reach = natneigh::hullReach(settings.hullMargin, settings.cornerIncrement);
    const geometry::Box cells = natneigh::gridBoxInCells(points.box.grownBy(reach), settings.cellSize);
    return GridDimensions::of(cells.width() + 1, cells.height() + 1);
}

void finishNaturalGrid(WizardForm& form, const NaturalGrid& grid) {
    if (grid.settings.boundaryMode == natneigh::BoundaryMode::Hull) {
        return form.finishRun(interpolate(grid), grid.output);
    }
    notice("Use the Pick Tool to pick the Hull Boundary");
    beginPick(PickWaiter::NaturalNeighbour, [grid] { NatNeighRegionPicked(grid); });
}

}  // namespace gridman

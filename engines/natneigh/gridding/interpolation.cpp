/*
 * Runs a gridding job from the project file to the finished grid. Opening the project reads its
 * points and settles the settings. The boundary stage meshes the points, fixes the area to fill
 * and appends ghost points; a second mesh that includes them carries the surface from which the
 * nodes are computed. Failures travel as exceptions, a cancel as false or an empty optional.
 * Output takes its final names at the end, and the project file is deleted after that.
 */
#include "engines/natneigh/gridding/interpolation.h"

#include <algorithm>
#include <optional>

#include "engines/geometry/mesh/hull_buffer.h"
#include "engines/geometry/mesh/voronoi_cell.h"
#include "engines/natneigh/gridding/ghost_points.h"
#include "engines/natneigh/gridding/hull_table.h"
#include "engines/natneigh/gridding/node_stage.h"
#include "engines/natneigh/gridding/outline.h"
#include "engines/natneigh/gridding/settings.h"
#include "engines/natneigh/status.h"
#include "gridfile/format/raster_table.h"
#include "gridfile/format/status.h"
#include "gridfile/input_guard.h"
#include "platform/module.h"
#include "spatial/source_table.h"

namespace natneigh {
namespace {

using geometry::DelaunayMesh;
using gridfile::require;
using platform::Progress;

// Where the stages begin, in percent.
constexpr int boundaryStage = 3;
constexpr int triangulationStage = 5;
constexpr int gradientStage = 8;
// The stages follow each other without gaps, so computing the nodes gets 89.5 of the 100 percent.
constexpr double nodeStage = 9.5;
constexpr int outputStage = 99;

/// The range of a grid whose nodes all have one value reaches this share of it to either side.
constexpr double marginOfLevelGrid = 1e-5;

struct Project {
    AggPointFileHeader header;
    AggPoints points;
};

// Looks up two procedures by name and calls neither. If one is missing, the job stops before the
// project is opened.
void requireApi() {
    const platform::Module api = platform::findModule("luApi.dll");
    require(api.proc("luGetTmpFileName") != nullptr && api.proc("luCheckForDiskSpace") != nullptr,
            status::apiNotLoaded);
}

/// Nothing is written to a file before it has proved to be a project.
Project openProject(const NatNeighParams& params) {
    const auto open = [&] { return platform::File(params.projectFile, platform::OpenMode::Update); };
    platform::File file = gridfile::withFileStatus(open, status::cannotOpenProject);
    Project project{AggPointFile::readHeader(file), {}};
    project.points = readAggPoints(file, project.header);
    // The settings and the output paths are checked before the parameter block is written, so a
    // run refused here leaves the project file unchanged.
    project.header.gridding = checkedSettings(params, project.header.extent);
    gridfile::refuseToReplace(params.gridFile, params.projectFile);
    gridfile::refuseToReplace(gridfile::rasterTablePath(params.gridFile), params.boundaryTable);
    spatial::refuseToReplaceSource(params.gridFile, project.header.sourceTable);
    writeParameterBlock(file, project.header.gridding);
    file.close();
    return project;
}

std::optional<gridfile::Circle> circleOf(const AggPointFileHeader& header) {
    return ValueScale(header.zmin, header.zmax).circleOf(header.valueKind);
}

/// Whether a region reaches into the hull of the points. It may lie between them and hold none.
bool meets(const Boundary& region, const geometry::Ring& hull) {
    return std::ranges::any_of(
        region.rings, [&](const geometry::Ring& ring) { return !clipCell(hull, geometry::IndexedRing(ring)).empty(); });
}

/// Finds the boundary, and puts the ghosts behind the project's places. Nothing after a cancel.
std::optional<Boundary> RunBoundaryStage(Project& project, const NatNeighParams& params, Progress& progress) {
    const AggPointFileHeader& header = project.header;
    Boundary boundary;
    if (params.boundaryMode != BoundaryMode::Hull) {
        boundary = ReadBoundaryRegion(params.boundaryTable, params.boundaryRowId, header);
    }
    progress.setStage(boundaryStage, triangulationStage);
    const std::optional<DelaunayMesh> mesh = DelaunayMesh::build(project.points.places, progress);
    if (!mesh) return std::nullopt;
    const geometry::Ring hull = convexHull(*mesh);
    require(boundary.isHull || meets(boundary, hull), status::boundaryOutsidePoints, params.boundaryTable);
    // Changes the values in place. The second triangulation takes them over, so this has to be
    // done before the points leave this stage.
    averageEqualPoints(*mesh, project.points.values, circleOf(header));

    if (boundary.isHull) {
        // The settings hold real lengths and the mesh normalised ones, hence the divisions: a
        // limit of 500 at a scale of 1000 becomes 0.5.
        const geometry::Ring outline = TraceBoundary(*mesh, header.gridding.maxTriangleSide / header.scale);
        boundary.rings = {bufferHull(outline, header.gridding.hullMargin / header.scale, arcStepOf(header))};
    }
    // Only the places grow, not the values. With 100 points and 20 ghosts there are 120 places but
    // still 100 values, so an index from 100 on has no value. The points before them keep their
    // numbers.
    const std::vector<Point2> ghosts = BuildOuterGhostPoints(hull, boundary, header);
    project.points.places.reserve(project.points.places.size() + ghosts.size());
    project.points.places.insert(project.points.places.end(), ghosts.begin(), ghosts.end());
    return boundary;
}

std::optional<Diagram> RunTriangulationStage(AggPoints points, const AggPointFileHeader& header, Progress& progress) {
    progress.setStage(triangulationStage, gradientStage);
    // The mesh of the boundary stage lacks the ghosts, so the places are meshed again.
    std::optional<DelaunayMesh> mesh = DelaunayMesh::build(points.places, progress);
    if (!mesh) return std::nullopt;
    return Diagram(std::move(*mesh), std::move(points.values), circleOf(header));
}

void WriteOutputGrid(const gridfile::GridSpool& spool, const AggPointFileHeader& header, gridfile::GridCreation& grid) {
    const gridfile::ValueRange range = spool.range();
    require(!range.empty, status::onlyNullCells, grid.tablePath());
    double margin = 0;
    // A level grid of 200 gets a margin of 0.002 and so the range 199.998 to 200.002. At 0 a share
    // of the value would be 0 as well, so the share is taken of 1 and the range is -0.00001 to
    // 0.00001.
    if (range.lo == range.hi) margin = marginOfLevelGrid * (range.lo == 0 ? 1 : std::abs(range.lo));
    grid.setRange(range.lo - margin, range.hi + margin, gridfile::GridUnitCode{header.valueKind}, header.valueUnits);
    spool.copyRowsInto(grid);
}

/// The grid, which only waits to be finished; nothing after a cancel.
std::optional<gridfile::GridCreation> makeGrid(Project project, const Boundary& boundary, const NatNeighParams& params,
                                               Progress& progress) {
    const AggPointFileHeader& header = project.header;
    const gridfile::Lattice lattice = latticeAround(boundary, header);
    gridfile::GridCreation grid({.tablePath = params.gridFile,
                                 .coordSys = header.coordSys,
                                 .lattice = lattice,
                                 .description = header.description});
    gridfile::GridSpool spool(grid.tablePath(), lattice.ncols, lattice.nrows);

    // Moves only the points out of the project. `header` refers to another member and stays valid
    // to the end.
    const std::optional<Diagram> diagram = RunTriangulationStage(std::move(project.points), header, progress);
    if (!diagram) return std::nullopt;
    Gradients gradients;
    progress.setStage(gradientStage, nodeStage);
    const bool needsGradients = header.gridding.solutionMethod == SolutionMethod::Slope;
    // For the other methods the gradients stay empty, which the surface takes as values without
    // slopes.
    if (needsGradients && !estimateGradients(*diagram, header.gridding, gradients, progress)) return std::nullopt;

    const Surface surface(*diagram, std::move(gradients), header);
    progress.setStage(nodeStage, outputStage);
    if (!RunNodeStage(surface, boundary, header, lattice, spool, progress)) return std::nullopt;
    if (!progress.reportPercent(outputStage)) return std::nullopt;
    WriteOutputGrid(spool, header, grid);
    addHistory(grid, header, params);
    return grid;
}

bool RunNatNeigh(Project project, const NatNeighParams& params) {
    Progress progress(params.progress);
    if (!progress.reportPercent(1)) return false;
    require(project.header.pointCount >= 3, status::fewerThanThreePoints, params.projectFile);
    // This also changes the project, whose averaged values and appended ghosts `makeGrid` relies
    // on.
    const std::optional<Boundary> boundary = RunBoundaryStage(project, params, progress);
    if (!boundary) return false;

    std::unique_ptr<tabrix::RowWriter> hullTable;
    if (params.writeHullTable == 1) {
        const std::string path = platform::replaceExtension(params.projectFile, "") + "B.TAB";
        gridfile::refuseToReplace(path, params.boundaryTable);
        spatial::refuseToReplaceSource(path, project.header.sourceTable);
        hullTable = WriteHullTable(path, *boundary, project.header);
    }
    std::optional<gridfile::GridCreation> grid;
    // With 1 here no grid is made, and only the hull table, if there is one, is left to commit.
    if (params.keepWorkFiles != 1) {
        grid = makeGrid(std::move(project), *boundary, params, progress);
        if (!grid) return false;
    }
    // The hull table was written before the grid but joins the set only now. A cancel while the
    // grid is made has returned by then, so the table does not take its name either.
    platform::FileSet files;
    if (hullTable) hullTable->finishInto(files);
    if (grid)
        gridfile::GridCreation::finishTogether({&*grid, 1}, std::move(files));
    else
        files.commit();
    return true;
}

}  // namespace

LuErrorCode interpolateProject(const NatNeighParams& params) {
    requireComplete(params);
    requireApi();
    const auto run = [&] { return RunNatNeigh(openProject(params), params); };
    // False from the run means a cancel, as failures throw. Either way the deletion below is not
    // reached and the project file stays.
    if (!gridfile::failingAs<std::bad_alloc>(status::noMemoryToInterpolate, run)) return status::cancelled;
    platform::removeFile(platform::resolvePath(params.projectFile));
    return status::ok;
}

}  // namespace natneigh

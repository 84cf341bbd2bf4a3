/*
 * Turns a TIN file into a grid, with a plane on each triangle or, if a weighting is set, with
 * patches of the fifth order. The network is read and made into a surface, which feeds the
 * optional interchange files, the grid and its history. All output is finished together at the
 * very end, so a cancel returns before that step. Whether a weighting is present decides the
 * solution, the failure codes and the history entries alike.
 */
#include "engines/tin/gridding/gridding.h"

#include <algorithm>

#include "engines/tin/gridding/interchange_files.h"
#include "engines/tin/gridding/solutions.h"
#include "engines/tin/points/merging.h"
#include "engines/tin/status.h"
#include "gridfile/input_guard.h"
#include "platform/numbers.h"
#include "spatial/grid_history.h"
#include "spatial/source_table.h"
#include "spatial/vkSpatial.h"

namespace tin {
namespace {

namespace text = spatial::text;

/// At a factor of 1 the farthest triangle of a vertex, which may be its only one, would have no weight.
constexpr double leastWeightFactor = 1.001;

/// The two solutions report the same failures under different codes.
struct FailureCodes {
    TinReader reader;
    LuErrorCode noTriangles;
    InterchangeFiles::OpenCodes interchange;
};

// An empty network shares its code with a lack of memory for triangles here, whereas the other
// solution has a separate code for it.
constexpr FailureCodes linearCodes{
    .reader = {status::linear::cannotOpenTin, status::linear::damagedTin, status::linear::noMemoryForVertices,
               status::linear::noMemoryForTriangles},
    .noTriangles = status::linear::noMemoryForTriangles,
    .interchange = {status::linear::cannotCreateGeometry, status::linear::cannotCreateData},
};

constexpr FailureCodes akimaCodes{
    .reader = {status::akima::cannotOpenTin, status::akima::damagedTin, status::akima::noMemoryForVertices,
               status::akima::noMemoryForTriangles},
    .noTriangles = status::noTriangleInFile,
    .interchange = {status::akima::cannotCreateGeometry, status::akima::cannotCreateData},
};

void addHistory(gridfile::GridCreation& grid, const TinFileHeader& header, const GriddingSettings& settings) {
    spatial::GridHistory history;
    history.addText(text::CreationMethodKey, text::TinMethod);
    history.addSource(header);
    history.addText(text::SolutionMethodKey, settings.weighting ? text::FifthOrder : text::LinearSolution);
    history.addReal(text::CellSizeKey, settings.cellSize);
    history.addReal(text::MaxTriangleSideLengthKey, header.maxSide);
    history.addReal(text::CoincidentPointDistanceKey, header.coincidentDistance);
    history.add(text::CoincidentPointMethodKey, namesOfMethod(header.method).inGrids);
    // These are the values as the caller gave them, before fill raises a factor that is too small.
    if (settings.weighting) {
        history.addReal(text::WeightingFactorKey, settings.weighting->factor);
        history.addReal(text::WeightingExponentKey, settings.weighting->exponent);
    }
    history.signInto(grid);
}

// False means that the user cancelled.
bool fill(const Surface& surface, const GriddingSettings& settings, gridfile::GridCreation& grid,
          platform::Progress& progress) {
    if (!settings.weighting) return fillWithPlanes(surface, grid, progress);
    // A factor of 0.5 or 1 becomes 1.001, while 2 stays as it is. The exponent is passed on
    // unchanged.
    const Weighting weighting{std::max(settings.weighting->factor, leastWeightFactor), settings.weighting->exponent};
    return fillWithPatches(surface, weighting, grid, progress);
}

}  // namespace

LuErrorCode gridTinFile(const GriddingSettings& settings, platform::Progress& progress) {
    // Chosen before anything is read, so that a failure to open the TIN file is already reported
    // under the code of the right solution.
    const FailureCodes& codes = settings.weighting ? akimaCodes : linearCodes;
    Tin network = readTin(settings.tinPath, codes.reader);
    gridfile::require(!network.triangles.empty(), codes.noTriangles, settings.tinPath);
    // A copy, because the network is moved into the surface below while the name is still needed
    // for the interchange path.
    const std::string source = network.header.sourceTable;
    spatial::refuseToReplaceSource(settings.gridPath, source);
    const Surface surface(std::move(network), settings.cellSize);

    std::optional<InterchangeFiles> interchange;
    if (settings.interchangePath) {
        // Both checks must come before emplace, whose constructor already creates the files. They
        // protect the two inputs: the TIN file and the table that it was made from.
        gridfile::refuseToReplace(*settings.interchangePath, settings.tinPath);
        spatial::refuseToReplaceSource(*settings.interchangePath, source);
        interchange.emplace(*settings.interchangePath, codes.interchange);
        progress.setStage(0, percentBeforeSolution);
        if (!interchange->write(surface, progress)) return status::cancelled;
    }

    gridfile::GridCreation grid({.tablePath = settings.gridPath,
                                 .coordSys = surface.header.coordSys,
                                 .lattice = surface.lattice,
                                 .description = surface.header.description});
    // The report of 100 percent is the last chance to cancel before the history is added and the
    // files are finished.
    if (!fill(surface, settings, grid, progress) || !progress.reportPercent(100)) return status::cancelled;
    // The header now belongs to the surface, as the network has been moved from.
    addHistory(grid, surface.header, settings);
    platform::FileSet files;
    // The interchange files are handed over unfinished, so that they are completed in one step
    // with the grid and not before it.
    if (interchange) interchange->finishInto(files);
    gridfile::GridCreation::finishTogether({&grid, 1}, std::move(files));
    return status::ok;
}

}  // namespace tin

// The beginning of a grid: its checks, its record and its work file.
#include <algorithm>
#include <cmath>

#include "gridfile/VKGridApi.h"
#include "gridfile/format/clause_bounds.h"
#include "gridfile/format/grid_place.h"
#include "gridfile/grid_name.h"
#include "gridfile/operations/record_table.h"
#include "platform/agreed_loss.h"
#include "platform/file_set.h"
#include "platform/numbers.h"
#include "platform/path.h"
#include "platform/patience.h"
#include "platform/system.h"
#include "platform/text.h"

namespace gridfile {
namespace {

/// Beside the cells, for header, classes and raster table.
constexpr std::uint64_t spareBytes = 10000;

void checkShape(const GridFileHeader& fields) {
    const Lattice& lattice = fields.lattice;
    require(fields.type == GridType::Continuous || fields.type == GridType::Classified, status::wrongGridType);
    require(lattice.ncols >= 2 && lattice.nrows >= 2 && lattice.hasArea(), status::invalidGrid);
    require(lattice.ncols <= maxNodesPerSide && lattice.nrows <= maxNodesPerSide, status::gridTooLarge);
    require(storageSuits(fields.type, fields.storage), status::invalidGrid);
    require(areCellsSquare(lattice), status::cellsNotSquare);
}

/// The text with the fewest digits that lies within `tolerance` of the coordinate.
std::string shortestText(double coordinate, double tolerance) {
    constexpr int mostDigits = 17;
    for (int digits = 1;; ++digits) {
        const double rounded = platform::leadingReal(platform::formatGeneral(coordinate, digits));
        if (digits == mostDigits || std::abs(rounded - coordinate) < tolerance) return platform::formatExact(rounded);
    }
}

/// A clause for a plane that lies nowhere on the earth needs bounds; they go one cell outside the nodes. Where they
/// don't fit they are left to the spatial library, which adds its own when it parses the clause.
std::string withBoundsOf(const Lattice& lattice, const std::string& clause) {
    if (!isNonEarth(clause) || hasBounds(clause)) return clause;

    const double cell = lattice.cellSize();
    const ClauseBounds bounds{lattice.xmin - cell, lattice.ymin - cell, lattice.xmax + cell, lattice.ymax + cell};
    for (const std::string& candidate :
         {withBounds(clause, bounds, {[&](double at) { return platform::formatFixed(at, decimalsForCell(cell)); }}),
          withBounds(clause, bounds, {[&](double at) { return shortestText(at, cell / 1000); }})}) {
        if (candidate.size() <= maxCoordSysLength) return candidate;
    }
    return clause;
}

/// Takes the room for all cells now, so that no later write can fail for lack of it. The zeros read as null cells.
bool reserveCells(const platform::File& file, const GridFileHeader& fields, platform::ProgressCallback progress) {
    const int nrows = fields.lattice.nrows;
    std::uint64_t reserved = 0;
    const auto reserveUpTo = [&](int row) {
        const std::uint64_t end = fields.cellOffset(row);
        withFileStatus([&] { file.reserve(reserved, end - reserved); }, status::noSpaceForGrid);
        reserved = end;
    };
    for (int row = 0, lastPercent = 0; progress != nullptr && row < nrows; ++row) {
        const int percent = 10 + 90 * row / nrows;
        if (percent == lastPercent) continue;
        lastPercent = percent;
        reserveUpTo(row);
        if (progress(percent) == 0) return false;
    }
    reserveUpTo(nrows);
    return true;
}

/// Null when the user cancels.
GridHeader* create(const std::string& givenPath, GridFileHeader fields, platform::ProgressCallback progress) {
    checkShape(fields);
    const std::string tablePath = rasterTablePath(givenPath);
    const std::string gridPath = platform::replaceExtension(tablePath, gridExtension(fields.type));
    platform::settleFiles(tablePath);
    require(suitsNewGrid(tablePath) && suitsNewGrid(gridPath), status::cannotOpen, tablePath);
    require(fields.coordSys.size() <= maxCoordSysLength, status::outOfRange, fields.coordSys);
    fields.coordSys = withBoundsOf(fields.lattice, fields.coordSys);

    const std::string placeOfTable = platform::resolvePath(tablePath);
    const auto room = platform::freeSpace(placeOfTable);
    require(room && !platform::isReadOnly(placeOfTable) && !platform::folderExists(placeOfTable), status::cannotOpen,
            tablePath);
    requireNoStranger(placeOfTable, fields.type);
    require(room > fields.endOfCells() - headerSize + spareBytes, status::noSpaceForGrid, tablePath);

    if (progress != nullptr && progress(5) == 0) return nullptr;
    const std::string placeOfGrid = platform::resolvePath(gridPath);
    // An estimator comes here after minutes of computing, perhaps while another program saves a grid of this name.
    auto workFile =
        platform::patiently([&] { return std::make_shared<platform::NewFile>(placeOfGrid, platform::Naming::Exact); });
    GridRecord::OlderGrid older{platform::FileStamp::of(placeOfTable), markOfGrid(placeOfTable)};
    if (platform::isTakenSinceChosen(placeOfTable, older.mark)) older = {};
    if (!reserveCells(workFile->file(), fields, progress)) return nullptr;

    auto record = std::make_unique<GridRecord>(fields, std::move(workFile), placeOfGrid, tablePath);
    record->olderGrid() = std::move(older);
    GridHeader* grid = &record->header();
    gridsBeingCreated().add(std::move(record));
    return grid;
}

}  // namespace

LuErrorCode luCreateGridVarA(GridHeader** grid, const char* tablePath, const char* coordSys, double xmin, double xmax,
                             double ymin, double ymax, int ncols, int nrows, GridType type, StorageKind storage,
                             const char* description, platform::ProgressCallback progress) {
    return guarded([&] {
        requireArguments(grid);
        *grid = nullptr;
        const GridFileHeader fields{.type = type,
                                    .lattice = {xmin, xmax, ymin, ymax, ncols, nrows},
                                    .description = description != nullptr ? description : "",
                                    .coordSys = coordSys != nullptr ? coordSys : "",
                                    .storage = storage};
        *grid = create(tablePath != nullptr ? tablePath : "", fields, progress);
        return *grid != nullptr ? status::ok : status::cancelled;
    });
}

LuErrorCode luCreateGrid(GridHeader** grid, const char* tablePath, const char* coordSys, double xmin, double xmax,
                         double ymin, double ymax, int ncols, int nrows, GridType type, StorageKind storage,
                         const char* description) {
    return luCreateGridVarA(grid, tablePath, coordSys, xmin, xmax, ymin, ymax, ncols, nrows, type, storage, description,
                            nullptr);
}

LuErrorCode luCancelGridCreate(GridHeader* grid) {
    gridsBeingCreated().take(gridsBeingCreated().slotOf(grid));
    return status::ok;
}

}  // namespace gridfile

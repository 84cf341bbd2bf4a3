// Opening, closing and finding grids.
#include <algorithm>
#include <cstring>

#include "gridfile/VKGridApi.h"
#include "gridfile/operations/inflections.h"
#include "gridfile/operations/neighbours.h"
#include "gridfile/operations/record_table.h"
#include "platform/file_set.h"
#include "platform/path.h"

namespace gridfile {
namespace {

/// A file that lacks only its shade layer or trailer still gives its cells, so it opens.
GridFileHeader readSoundHeader(const platform::File& file) {
    const auto header = decodeHeader(readHeaderImage(file));
    if (!header) throw StatusError(status::wrongFileKind, file.path() + " is no grid file");
    // Together these two checks let a single version through; they are apart so that the caller
    // learns on which side of it the file lies.
    require(header->version >= gridFileVersion, status::versionTooOld, file.path());
    require(header->version <= gridFileVersion, status::versionTooNew, file.path());

    const Lattice& lattice = header->lattice;
    // One node a side would give an extent of no width, since the extent runs from first node to
    // last.
    const bool sound = lattice.ncols >= 2 && lattice.nrows >= 2 && lattice.hasArea() && lattice.cellSize() > 0 &&
                       storageSuits(header->type, header->storage) && header->inflectionCount <= maxInflections &&
                       isStorableRange(header->zmin, header->zmax);
    require(sound, status::invalidGrid, file.path());
    require(file.size() >= header->endOfCells(), status::readFailed, file.path());
    return *header;
}

// Takes the path of the grid or of its raster table. The record gets the table's path either way:
// `a.grd` gives `a.tab`, while a path without an extension is used as it stands.
std::unique_ptr<GridRecord> readRecord(const std::string& path) {
    platform::settleFiles(path);
    const bool isTable = platform::hasExtension(path, ".tab");
    const platform::File file(isTable ? GridPathFromRasterTable(path) : path, platform::OpenMode::Read);
    const GridFileHeader header = readSoundHeader(file);
    const auto classes = header.type == GridType::Classified ? readDictionary(file, header) : std::vector<ClassEntry>{};
    const bool hasExtension = !platform::splitPath(path).extension.empty();
    return std::make_unique<GridRecord>(header, classes, file,
                                        hasExtension ? platform::replaceExtension(path, ".tab") : path);
}

// A cancelled histogram keeps its own code; any other failure becomes noDefaultColours with the
// same text.
void giveFirstColours(GridHeader& grid) {
    try {
        giveDefaultInflections(grid);
    } catch (const StatusError& error) {
        throw StatusError(error.code() == status::cancelled ? status::cancelled : status::noDefaultColours,
                          error.what());
    }
}

/// A grid that cannot be written keeps its new colours for as long as it is open.
void keepFirstColours(GridRecord& record) {
    const std::uint32_t errorBefore = platform::lastError();
    if (UpdateGridFile(&record.header()) == status::ok) return;
    // A failed write is not passed on to the caller: the baseline takes over the header's present
    // fields, and the thread's last error goes back to what it was.
    record.baseline().fields = fileHeaderOf(record.header());
    platform::setLastError(errorBefore);
}

GridHeader& open(const char* path, DisplayHandle display) {
    require(path != nullptr, status::cannotOpen);
    std::unique_ptr<GridRecord> owned = readRecord(path);
    GridRecord& record = *owned;
    GridHeader& grid = record.header();
    grid.displayHandle = display;

    const bool lacksColours = grid.isContinuous() && grid.surface->inflectionCount == 0;
    // Done before the grid gets a slot, so that a failure here drops the record and leaves the
    // table as it was.
    if (lacksColours) giveFirstColours(grid);
    // Only the ownership moves. The record stays at its address, so `record` and `grid` remain
    // valid below.
    grid.gridId = openGrids().add(std::move(owned));
    if (lacksColours) {
        keepFirstColours(record);
        showInflections(grid);
    }
    return grid;
}

}  // namespace

std::intptr_t luOpenGrid(const char* path, DisplayHandle display) {
    return guardedOr(0, [&] {
        GridHeader& grid = open(path, display);
        // A grid opened for a display is known to the caller by its id, any other by its header's
        // address. luCloseGrid takes both.
        return display != 0 ? std::intptr_t{grid.gridId} : reinterpret_cast<std::intptr_t>(&grid);
    });
}

GridHeader* openGridHeader(const char* path) {
    return guardedOr(nullptr, [&] { return &open(path, 0); });
}

// Tells an id from an address by size: with 256 slots, 12 is an id and 70000 an address. The
// record is destroyed even if its update fails, so the header must not be used afterwards.
LuErrorCode luCloseGrid(std::intptr_t idOrHeader) {
    RecordTable& table = openGrids();
    const bool isId = idOrHeader <= static_cast<std::intptr_t>(table.slotCount());
    GridRecord* record = table.at(isId ? idOrHeader : table.slotOf(idOrHeader));
    // An address that is not in the table counts as closed already and gives ok, whereas an id
    // without a record is an error.
    if (record == nullptr) return isId ? reported(status::invalidGrid) : status::ok;

    GridHeader* grid = &record->header();
    LuErrorCode result = luValidateGrid(grid) != 0 ? status::ok : status::invalidGrid;
    // For a changed grid the outcome of the update replaces that of the validation.
    if (grid->dirty != 0) result = UpdateGridFile(grid);
    // The returned owner is dropped at once, which destroys the record; `grid` points at nothing
    // from here on.
    table.take(table.slotOf(grid));
    return reported(result);
}

LuErrorCode luCloseGrid(GridHeader* grid) {
    return luCloseGrid(reinterpret_cast<std::intptr_t>(grid));
}

// A number outside the slots is reported as badArgument. An empty slot within them gives null
// without a report.
GridHeader* luGetGridHeaderFromID(GridId id) {
    if (id < 1 || static_cast<std::size_t>(id) > openGrids().slotCount()) reported(status::badArgument);
    GridRecord* record = openGrids().at(id);
    return record != nullptr ? &record->header() : nullptr;
}

// The path must match the stored table path exactly, case included. If several grids share it, the
// one in the lowest slot is returned; a null path finds none.
GridHeader* luGetGridHeaderFromName(const char* tablePath) {
    return guardedOr(nullptr, [&]() -> GridHeader* {
        for (GridHeader* grid : openGrids().headers()) {
            if (tablePath != nullptr && std::strcmp(grid->tablePath, tablePath) == 0) return grid;
        }
        return nullptr;
    });
}

int luGetNumGridsOpen() {
    return guardedOr(0, [] { return static_cast<int>(openGrids().headers().size()); });
}

// The array needs room for as many headers as luGetNumGridsOpen returns. It may be null only when
// no grid is open.
LuErrorCode luGetOpenGridStructs(GridHeader** grids) {
    return guarded([&] {
        const std::vector<GridHeader*> headers = openGrids().headers();
        require(grids != nullptr || headers.empty(), status::missingArgument);
        std::ranges::copy(headers, grids);
    });
}

bool IsOpenGridHeader(const GridHeader* grid) {
    return openGrids().slotOf(grid) != 0;
}

}  // namespace gridfile

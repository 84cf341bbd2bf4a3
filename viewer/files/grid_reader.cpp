/*
 * Loads a continuous grid in steps that go from cheap to costly: the header, its soundness against
 * the file's size, the match with the master grid, and last the cells. The header is first brought
 * into one form, whatever version wrote it, so that the later steps need not ask for the version.
 * LoadGrid fills a grid of its own and adds it to the scene's list only when all heights are read;
 * until then a failure or a cancel simply drops it.
 */
#include "viewer/files/grid_reader.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <new>

#include "gridfile/format/cell_coding.h"
#include "gridfile/format/header_image.h"
#include "platform/path.h"

namespace viewer {
namespace {

using gridfile::GridFileHeader;
using gridfile::StorageKind;

constexpr const char* continuousMagic = "VIZO1";
constexpr std::size_t cellsPerRead = 1 << 21;

/// Nothing unless the file begins as a continuous grid. What it lacks of a header reads as zeros.
std::optional<GridFileHeader> readHeader(const platform::File& file) {
    gridfile::HeaderImage image{};
    file.readSomeAt(0, image.data(), image.size());
    std::optional<GridFileHeader> header = gridfile::decodeHeader(image);
    if (!header || header->type != gridfile::GridType::Continuous) return {};

    const bool hasStops = header->version >= gridfile::gridFileVersion;
    // With the count at zero, whatever an older file has in that place is not taken for colour
    // stops.
    if (!hasStops) header->inflectionCount = 0;
    const GridFileHeader asRead = gridfile::asLegacyHeader(*header);
    // Whatever is not 32-bit counts as 16-bit, which leaves readHeights just two cases to tell
    // apart.
    if (asRead.storage != StorageKind::Codes32) header->storage = StorageKind::Codes16;
    header->flags = asRead.flags;
    if (header->zmin == header->zmax) {
        // Colours and scales divide by the range. From 256 up the small addition is lost in single precision.
        const float next = std::nextafter(header->zmin, std::numeric_limits<float>::infinity());
        // At 0 the sum wins and gives 0.00001. At 300 the next float is about 0.00003 away, so the
        // sum rounds back to 300 and only the neighbour makes a range.
        header->zmax = std::max(header->zmin + 0.00001F, next);
    }
    return header;
}

bool isSound(const GridFileHeader& header, std::uint64_t fileSize) {
    const gridfile::Lattice& lattice = header.lattice;
    // The test for a normal cell size turns away zero, infinity and NaN. Comparing the file's size
    // with the end of the cells keeps a short file with huge counts in its header from causing a
    // huge allocation in readHeights.
    return lattice.ncols >= 2 && lattice.nrows >= 2 && lattice.hasArea() && std::isnormal(lattice.cellSize()) &&
           gridfile::isStorableRange(header.zmin, header.zmax) && fileSize >= header.endOfCells();
}

std::vector<ColourStop> ReadColourInflections(const GridFileHeader& header) {
    std::vector<ColourStop> stops(header.stops().begin(), header.stops().end());
    // This has to come before the sort, because a NaN compares as neither less nor greater and
    // would break the order the sort relies on. Stops of equal value then keep their order from
    // the file.
    std::erase_if(stops, [](ColourStop stop) { return !std::isfinite(stop.value); });
    std::ranges::stable_sort(stops, [](ColourStop a, ColourStop b) { return a.value < b.value; });
    return stops;
}

std::unique_ptr<CTsGrid> gridOf(const GridFileHeader& header, const std::string& path) {
    auto grid = std::make_unique<CTsGrid>();
    grid->FileType = continuousMagic;
    grid->GridFileName = platform::absolutePath(path);
    grid->Description = header.description;
    grid->CoordSys = header.coordSys;
    grid->Columns = grid->MaxClipExtentX = header.lattice.ncols;
    grid->Rows = grid->MaxClipExtentY = header.lattice.nrows;
    grid->PreviewColumns = previewCount(grid->Columns);
    grid->PreviewRows = previewCount(grid->Rows);
    grid->MinX = header.lattice.xmin;
    grid->MaxX = header.lattice.xmax;
    grid->MinY = header.lattice.ymin;
    grid->MaxY = header.lattice.ymax;
    grid->MinZ = header.zmin;
    grid->MaxZ = header.zmax;
    grid->UnitCode = ParseUnitName(header.zUnits);
    grid->valueKind = gridfile::kindOverRange(header.valueKind, header.zmin, header.zmax);
    grid->readingFlags = header.flags;
    grid->ColourStops = ReadColourInflections(header);
    return grid;
}

void readWideCodes(const platform::File& file, std::uint64_t offset, std::span<HeightStep> steps) {
    std::vector<std::uint32_t> codes(steps.size());
    file.readAt(offset, codes.data(), std::span(codes).size_bytes());
    // Both codings span 0 to 1, since only a cell's share of the range counts here; the grid's own
    // zmin and zmax are not needed. Code 0 means no data and bypasses the conversion, so that it
    // stays null.
    const gridfile::CellCoding wide(0, 1, sizeof(std::uint32_t));
    const gridfile::CellCoding narrow(0, 1, sizeof(HeightStep));
    std::ranges::transform(codes, steps.begin(), [&](std::uint32_t code) {
        return code == 0 ? nullStep : static_cast<HeightStep>(narrow.encode(wide.valueOf(code)));
    });
}

/// False after a cancel.
bool readHeights(const platform::File& file, const GridFileHeader& header, std::vector<HeightStep>& heights,
                 platform::Progress& progress) {
    const std::size_t count = header.lattice.cellCount();
    // Reserving everything first lets a lack of memory show before any cell is read, and the
    // resizing below never moves the heights.
    heights.reserve(count);
    // Five million cells take three reads, from cells 0, 2097152 and 4194304, the last of 805696
    // cells. Progress is reported before each one, so a cancel waits for one read at most.
    for (std::size_t done = 0; done < count; done = heights.size()) {
        if (!progress.report(done, count)) return false;
        heights.resize(std::min(done + cellsPerRead, count));
        const std::span<HeightStep> steps = std::span(heights).subspan(done);
        const std::uint64_t offset = gridfile::headerSize + done * gridfile::bytesPerCell(header.storage);
        if (header.storage == StorageKind::Codes32) {
            readWideCodes(file, offset, steps);
        } else {
            // These codes go into the vector unconverted, so a HeightStep must keep the size of a
            // 16-bit cell.
            file.readAt(offset, steps.data(), steps.size_bytes());
        }
    }
    return progress.report(count, count);
}

}  // namespace

LoadResult LoadGrid(Scene& scene, const platform::File& file, const CoordSysTest& match, platform::Progress& progress) {
    const std::optional<GridFileHeader> header = readHeader(file);
    if (!header) return {StringId::NoGridFile};
    if (!isSound(*header, file.size())) return {StringId::GridNotLoaded};

    std::unique_ptr<CTsGrid> grid = gridOf(*header, file.path());
    // The first grid has no master to be compared with and skips both tests.
    if (const CTsGrid* master = scene.master()) {
        if (!match(grid->CoordSys, master->CoordSys)) return {StringId::OtherCoordSys};
        if (!scene.IsNearMasterGrid(*grid)) return {StringId::FarFromMaster};
    }
    scene.place(*grid);
    try {
        if (!readHeights(file, *header, grid->Heights, progress)) return {.cancelled = true};
    } catch (const std::bad_alloc&) {
        return {StringId::GridNotLoaded};
    }
    scene.Grids.push_back(std::move(grid));
    return {};
}

int previewCount(int count) {
    struct Share {
        int fromCount;
        int perTenThousand;
    };
    // The first row that fits wins, so the rows must run from large to small. A count of 1200
    // passes the first two, meets 1000 and gives 1200 * 200 / 10000 = 24; in rising order it would
    // stop at 25 and give 840. Counts below 25 are drawn in full.
    constexpr Share shares[] = {{10000, 2}, {5000, 50}, {1000, 200}, {250, 1000}, {100, 2000}, {50, 4000}, {25, 7000}};
    for (const Share& share : shares) {
        if (count >= share.fromCount) return count * share.perTenThousand / 10000;
    }
    return count;
}

}  // namespace viewer

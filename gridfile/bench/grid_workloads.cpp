#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "gridfile/VKGridApi.h"
#include "gridfile/grid_creation.h"
#include "gridfile/open_grid.h"
#include "harness/workload.h"
#include "platform/file.h"

namespace {

using namespace gridfile;

/// With stops of its own, so that opening it doesn't count its values.
template <class Fill>
void makeTerrain(const std::string& path, std::size_t side, const ValueRange& range, const Fill& fill) {
    const int nodes = static_cast<int>(side);
    GridCreation grid({.tablePath = path,
                       .coordSys = "CoordSys NonEarth Units \"m\"",
                       .lattice = Lattice::fromCorner(0, 0, harness::benchExtent / nodes, nodes, nodes)});
    grid.setRange(range.lo, range.hi, GridUnitCode::Metres, "metres");
    grid.setInflections({{makeInflection(range.lo, {0, 90, 40}), makeInflection(range.hi, {250, 230, 200})}});
    fill(grid);
    grid.finish();
}

ValueRange rangeOf(const std::vector<float>& heights) {
    ValueRange range;
    range.include(heights);
    return range;
}

std::string makeTerrain(const harness::Run& run) {
    const std::vector<float> heights = run.heights();
    std::string path = run.folder().path("terrain.grd");
    makeTerrain(path, run.size(), rangeOf(heights), [&](GridCreation& grid) { grid.writeRows(0, heights); });
    return path;
}

/// 16-bit cells into a new grid, with its raster table, and back.
const harness::Workload storedCells("gridio", {"4000"}, "200", [](harness::Run& run) {
    const std::vector<float> heights = run.heights();
    const ValueRange range = rangeOf(heights);
    std::vector<std::uint16_t> from(heights.size());
    std::vector<std::uint16_t> to(heights.size());
    CellCoding(range.lo, range.hi, 2).encode(heights, from);
    const std::string path = run.folder().path("cells.grd");
    run.measure(
        [&] {
            makeTerrain(path, run.size(), range, [&](GridCreation& grid) {
                grid.writeStored(grid.lattice().allCells(), std::as_bytes(std::span(from)));
            });
            const OpenGrid grid(path);
            grid.readCodes(grid.lattice().allCells(), to);
            return to.back();
        },
        [&] {
            platform::removeFile(path);
            platform::removeFile(run.folder().path("cells.tab"));
        });
});

/// The same from values and back to values.
const harness::Workload codedValues("gridio-values", {"4000"}, "200", [](harness::Run& run) {
    const std::vector<float> from = run.heights();
    const ValueRange range = rangeOf(from);
    std::vector<float> to(from.size());
    const std::string path = run.folder().path("values.grd");
    run.measure(
        [&] {
            makeTerrain(path, run.size(), range, [&](GridCreation& grid) { grid.writeRows(0, from); });
            OpenGrid(path).readRows(0, to);
            return to.back();
        },
        [&] {
            platform::removeFile(path);
            platform::removeFile(run.folder().path("values.tab"));
        });
});

/// From the grid's file into its file, the two passes that scale relief and shades included.
const harness::Workload hillShade("hillshade", {"4000"}, "200", [](harness::Run& run) {
    const OpenGrid grid(makeTerrain(run));
    run.measure([&] {
        throwIfFailed(luHillShadeGRD(grid.get(), 315, 45, 127, 30, nullptr));
        std::int8_t shade = 0;
        grid.readShades({grid.nrows() / 2, grid.ncols() / 2, 1, 1}, {&shade, 1});
        return shade;
    });
});

const harness::Workload shadedPicture("gridpicture", {"4000"}, "200", [](harness::Run& run) {
    const OpenGrid grid(makeTerrain(run));
    throwIfFailed(luHillShadeGRD(grid.get(), 315, 45, 127, 30, nullptr));
    std::vector<std::uint32_t> pixels(grid.lattice().cellCount());
    run.measure([&] {
        throwIfFailed(
            luReadGridRGBBlock(grid.get(), 0, 0, grid.nrows(), grid.ncols(), RowDisplay::Shaded, pixels.data()));
        return pixels.back();
    });
});

/// The whole life of a grid that need not fit the memory: filled by rows, opened, shaded and drawn in tiles.
const harness::Workload wholeLife("gridlife", {"20000"}, "300", [](harness::Run& run) {
    constexpr int tile = 1024;
    const int side = static_cast<int>(run.size());
    const std::string path = run.folder().path("large.grd");
    const auto fillByRows = [side](GridCreation& grid) {
        grid.setInflections({});
        std::vector<float> values(side);
        for (int row = 0; row < side; ++row) {
            for (int column = 0; column < side; ++column) values[column] = static_cast<float>(row % 500 + column % 300);
            throwIfFailed(luWriteGRDRow(&grid.header(), row, 0, side, values.data()));
        }
    };
    run.measure(
        [&] {
            makeTerrain(path, run.size(), {0, 800}, fillByRows);
            const OpenGrid grid(path);
            throwIfFailed(luHillShadeGRD(grid.get(), 315, 45, 127, 30, nullptr));
            std::vector<std::uint32_t> pixels(tile * tile);
            for (int row = 0; row < side; row += tile) {
                for (int column = 0; column < side; column += tile) {
                    throwIfFailed(luReadGridRGBBlock(grid.get(), row, column, std::min(tile, side - row),
                                                     std::min(tile, side - column), RowDisplay::Shaded, pixels.data()));
                }
            }
            return pixels.front();
        },
        [&] { platform::removeFile(path); });
});

}  // namespace

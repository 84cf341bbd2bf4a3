// Layers together with the grid file library, as they are in a host in which Lumatra has started.
#include <gmock/gmock.h>

#include <cmath>

#include "gridfile/tests/test_grids.h"
#include "harness/scratch.h"
#include "rasterhandler/tests/shown_layer.h"
#include "spatial/exports.h"
#include "tables/Tabrix.h"

namespace rasterhandler {
namespace {

using namespace gridfile;

int distance(Rgb a, Rgb b) {
    return std::max({std::abs(a.red - b.red), std::abs(a.green - b.green), std::abs(a.blue - b.blue)});
}

struct LinkedLayers : testing::Test {
    void start() { ASSERT_EQ(shell.proc<decltype(::luInit)>("luInit")("WindowsLatin1", tabrix::agreedStartValue), 0u); }
    void end() { shell.proc<decltype(::luTerm)>("luTerm")(); }

    std::string makeHills(StorageKind storage = StorageKind::Codes16) {
        const auto height = [](double x, double y) {
            return x + y < 90 ? testgrids::null : 500 + 300 * std::sin(x / 90) * std::cos(y / 70);
        };
        return testgrids::makeGrid(folder.path("hills.tab"), Lattice::fromCorner(0, 0, 10, 90, 60), height,
                                   {.storage = storage});
    }

    static GridHeader& gridOf(const ShownLayer& layer) {
        GridHeader* grid = nullptr;
        EXPECT_EQ(gridfile::luGetNumGridsOpen(), 1);
        luGetOpenGridStructs(&grid);
        EXPECT_EQ(grid->displayHandle, layer.handle());
        return *grid;
    }

    harness::ScratchFolder folder;
    platform::Module shell = platform::loadModule("luApi.dll");
};

TEST_F(LinkedLayers, DrawTheColoursThatTheLibraryGivesTheirCells) {
    start();
    for (const StorageKind storage : {StorageKind::Codes16, StorageKind::Codes32}) {
        ShownLayer layer(makeHills(storage));
        GridHeader& grid = gridOf(layer);
        const std::vector<float> values = GridReader(grid).readAllValues();
        const std::vector<Rgb> plain = layer.draw();

        ASSERT_EQ(luHillShadeGRD(&grid, 315, 45, 127, 30, nullptr), 0u);
        ASSERT_EQ(RhlSetDisplayMode(layer.handle(), layerMode::hillShade), 1);
        std::vector<std::int8_t> shades(values.size());
        GridReader(grid).readShades(grid.lattice().allCells(), shades);
        const std::vector<Rgb> shaded = layer.draw();

        for (std::size_t cell = 0; cell < values.size(); ++cell) {
            const bool null = isNull(values[cell]);
            const Rgb colour = null ? Rgb{255, 255, 255} : linearColour(grid.surface->stops(), values[cell]);
            // The table has 4095 steps, and the two round in different ways.
            ASSERT_LE(distance(plain[cell], colour), 2) << cell;
            ASSERT_LE(distance(shaded[cell], null ? colour : shadedColour(colour, shades[cell], {})), 3) << cell;
        }
    }
    EXPECT_EQ(gridfile::luGetNumGridsOpen(), 0);
    end();
}

/// As the colour tool does: the map is drawn before the colours are saved.
TEST_F(LinkedLayers, ShowNewColoursOfAGridThatWasShadedAgain) {
    start();
    ShownLayer layer(makeHills());
    GridHeader& grid = gridOf(layer);
    ASSERT_EQ(luHillShadeGRD(&grid, 315, 45, 127, 30, nullptr), 0u);
    ASSERT_EQ(UpdateGridFile(&grid), 0u);
    ASSERT_EQ(luHillShadeGRD(&grid, 135, 45, 127, 30, nullptr), 0u);
    constexpr Rgb green{10, 200, 30};
    const std::vector stops{makeInflection(0, green), makeInflection(1000, green)};
    ASSERT_EQ(RhlSetInflections(layer.handle(), 2, stops.data()), 1);
    ASSERT_EQ(RhlSetDisplayMode(layer.handle(), 0), 1);
    EXPECT_EQ(layer.draw().back(), green);
    end();
}

/// Where a fourth or more of all cells have one value, several default stops share it.
TEST_F(LinkedLayers, ShowACrowdedValueAsLegendsAndPicturesDo) {
    start();
    for (const StorageKind storage : {StorageKind::Codes16, StorageKind::Codes32}) {
        for (const float crowded : {0.F, 123.F, 871.F, 1000.F}) {
            const auto height = [crowded](double x, double y) { return y < 300 ? crowded : float(x); };
            ShownLayer layer(testgrids::makeGrid(folder.path("plain.tab"), Lattice::fromCorner(0, 0, 10, 101, 60),
                                                 height, {.storage = storage}));
            GridHeader& grid = gridOf(layer);
            const float stored = GridReader(grid).readAllValues().back();
            std::uint8_t legend[3] = {};
            ASSERT_EQ(luGetRGBColorForValue(grid.surface, stored, legend), 0u);
            const Rgb wanted{legend[0], legend[1], legend[2]};
            EXPECT_TRUE(crowded != 0 || wanted == (Rgb{0, 0, 255})) << "the sea";
            std::uint32_t pixel = 0;
            ASSERT_EQ(luReadGridRGBBlock(&grid, 59, 50, 1, 1, RowDisplay::Plain, &pixel), 0u);
            EXPECT_LE(distance(unpackColour(pixel), wanted), 1) << crowded;
            EXPECT_LE(distance(layer.draw()[59 * 101 + 50], wanted), 1) << crowded;
        }
    }
    end();
}

TEST_F(LinkedLayers, BreakSharplyBehindAWholeNumber) {
    start();
    constexpr Rgb low{10, 200, 30}, high{250, 240, 90};
    const auto lattice = Lattice::fromCorner(0, 0, 1, 1001, 2);
    for (const StorageKind storage : {StorageKind::Codes16, StorageKind::Codes32}) {
        for (int limit = 7; limit < 1000; limit += 53) {
            std::vector<ColourInflection> stops{makeInflection(0, low), makeInflection(float(limit), low),
                                                makeInflection(float(limit), high), makeInflection(1000, high)};
            ShownLayer layer(testgrids::makeGrid(folder.path("steps.tab"), lattice, [](double x, double) { return x; },
                                                 {.storage = storage, .stops = stops}));
            const std::vector<Rgb> map = layer.draw();
            std::vector<std::uint32_t> row(1001);
            ASSERT_EQ(luReadGridRGBRow(&gridOf(layer), 0, 0, 1001, RowDisplay::Plain, row.data()), 0u);
            for (int height = 0; height <= 1000; ++height) {
                ASSERT_EQ(map[height], height <= limit ? low : high) << height << " of " << limit;
                ASSERT_EQ(unpackColour(row[height]), map[height]) << height << " of " << limit;
            }
        }
    }
    // Of all stops the last, between two steps of the colours' table
    ShownLayer layer(testgrids::makeGrid(
        folder.path("last.tab"), Lattice::fromCorner(0, 0, 1, 4095, 2), [](double x, double) { return x; },
        {.stops = {makeInflection(0, low), makeInflection(99.6F, low), makeInflection(99.6F, high)}}));
    const std::vector<Rgb> map = layer.draw();
    EXPECT_EQ(map[99], low);
    EXPECT_EQ(map[100], high);
    end();
}

TEST_F(LinkedLayers, ShowAClassColourAsSoonAsTheLibraryChangesIt) {
    ShownLayer layer(testgrids::makeClassGrid(folder.path("soil.tab"), {{1, 2}, {0, 2}}, {"sand", "clay"}));
    const std::uint8_t ochre[] = {200, 120, 30};
    ASSERT_EQ(luUpdateClassColor(&gridOf(layer), 2, ochre), 0u);
    std::uint32_t colours[4];
    ASSERT_EQ(luReadGridRGBBlock(&gridOf(layer), 0, 0, 2, 2, RowDisplay::Plain, colours), 0u);
    const std::vector<Rgb> picture = layer.draw();
    EXPECT_EQ(picture[1], (Rgb{200, 120, 30}));
    for (int cell = 0; cell < 4; ++cell) EXPECT_EQ(packColour(picture[cell]), colours[cell]);
}

TEST_F(LinkedLayers, OutliveTheSystemsEndAndLoseNoEdit) {
    const std::string path = makeHills();
    ShownLayer layer(path);
    for (const char* description : {"first edit", "second edit"}) {
        start();
        gridOf(layer).setDescription(description);
        gridOf(layer).dirty = 1;
        end();
        EXPECT_EQ(gridfile::luGetNumGridsOpen(), 0);
        EXPECT_EQ(testgrids::readGrid(path).header.description, description);
        EXPECT_EQ(layer.draw().size(), 90u * 60);
    }
}

}  // namespace
}  // namespace rasterhandler

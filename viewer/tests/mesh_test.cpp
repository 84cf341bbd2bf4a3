/*
 * Checks colours, surface triangles and drape tiles as plain data, without drawing. The colour
 * tests go from single ramps to the table of a whole grid. The mesh tests collect the triangles of
 * all bands through trianglesOf and measure them: the area seen from above shows overlaps and
 * holes, the enclosed volume shows gaps between surface and walls. The tile tests check which
 * nodes and pixels belong to each piece of a picture.
 */
#include <array>
#include <random>

#include "viewer/rendering/drape_tiles.h"
#include "viewer/rendering/surface_mesh.h"
#include "viewer/tests/sample_grids.h"

namespace viewer {
namespace {

using gridfile::Rgb;
using testing::ElementsAre;

std::vector<Rgb> ramp(std::size_t count, const std::vector<ColourStop>& stops, double min, double max) {
    // The odd starting colour shows what the ramp leaves untouched, as it does without stops.
    std::vector<Rgb> colours(count, {1, 2, 3});
    ColourRamp(colours, stops, min, max);
    return colours;
}

TEST(ColourRamp, RunsFromStopToStop) {
    // Entry i stands for the value i. Outside the stops the nearest one holds. Where two stops
    // share the value 2, the entry there takes the first, 10. At the ends of the range the
    // outermost of a pair counts: entry 0 is 10, while entry 1 already climbs from 50 to reach 60,
    // and entry 4 is 99. The stops at 3e38 lie further apart than a float can express.
    const std::pair<std::vector<ColourStop>, std::vector<int>> cases[] = {
        {{{0, 0}, {4, 200}}, {0, 50, 100, 150, 200}},
        {{{1, 10}, {3, 30}}, {10, 10, 20, 30, 30}},
        {{{-4, 0}, {12, 160}}, {40, 50, 60, 70, 80}},
        {{{0, 0}, {4, 200}, {8, 0}}, {0, 50, 100, 150, 200}},
        {{{0, 10}, {2, 10}, {2, 90}, {4, 90}}, {10, 10, 10, 90, 90}},
        {{{0, 10}, {0, 50}, {4, 90}, {4, 99}}, {10, 60, 70, 80, 99}},
        {{{-3e38F, 0}, {3e38F, 200}}, {100, 100, 100, 100, 100}},
        {{{-9, 5}, {-8, 7}}, {7, 7, 7, 7, 7}},
        {{{8, 5}, {9, 7}}, {5, 5, 5, 5, 5}},
        {{}, {1, 1, 1, 1, 1}},
    };
    for (const auto& [stops, wanted] : cases) {
        std::vector<int> reds;
        for (const Rgb colour : ramp(5, stops, 0, 4)) reds.push_back(colour.red);
        EXPECT_EQ(reds, wanted);
    }
}

TEST(ColourRamp, AgreesWithTheColoursOfLegends) {
    const std::vector<ColourStop> stops{{-50, 0, 0, 255}, {133.3F, 9, 250, 3}, {420, 255, 7, 90}, {777, 0, 0, 0}};
    const std::vector<Rgb> colours = ramp(highestStep, stops, 100, 600);
    for (int entry = 0; entry < highestStep; entry += 7) {
        const Rgb wanted = gridfile::linearColour(stops, 100 + entry * 500 / stepsInRange);
        ASSERT_NEAR(colours[entry].red, wanted.red, 1) << entry;
        ASSERT_NEAR(colours[entry].green, wanted.green, 1) << entry;
    }
}

TEST(ColourRamp, DefaultStopsFollowTheCells) {
    // Six of the 16 cells are null and they count: 5 percent falls among them, 50 percent among
    // the sevens. 0 and 100 percent give the ends of the range, whatever the cells hold.
    const Histogram sevens(std::vector<HeightStep>{7, 7, 7, 7, 7, 0, 0, 0, 0, 0, 0, 7, 7, 7, 7, 7});
    for (const auto& [percent, step] : {std::pair{0, 1}, {5, 0}, {50, 7}, {100, 65535}}) {
        EXPECT_EQ(sevens.PercentileToStep(percent), step);
    }

    CTsGrid grid = *sceneOf(headerOf(2001, 2), [](double x, double) { return x * x; }).master();
    BuildDefaultColourStops(grid);
    std::vector<long> values;
    for (const ColourStop stop : grid.ColourStops) values.push_back(std::lround(stop.value));
    // The stops sit at each quarter of the cells: half of them have x up to 0.5, and 100 + 500 *
    // 0.25 is 225. That is step 16384, which is why green is expected there below.
    EXPECT_THAT(values, ElementsAre(100, 131, 225, 381, 600));
    ColourTable table;
    table.BuildColourTable(grid);
    EXPECT_THAT((std::array{table[0], table[1], table[16384], table[65535]}),
                ElementsAre(Rgb{255, 255, 255}, Rgb{0, 0, 255}, Rgb{0, 255, 0}, Rgb{255, 0, 0}));
}

TEST(SurfaceMesh, NormalsAreThoseOfTheTrianglesAround) {
    std::mt19937 random(17);
    const Scene scene = sceneOf(headerOf(6, 5), [&](double, double) { return random() % 100 / 100.0; });
    const CTsGrid& grid = *scene.master();
    // Row and column offsets of the six neighbours, counter-clockwise from the north so that the
    // cross products point up. Each cell is split from north-west to south-east, so the other two
    // diagonal neighbours share no triangle with the node. The first is repeated to close the
    // ring.
    const std::pair<int, int> ring[] = {{-1, 0}, {-1, -1}, {0, -1}, {1, 0}, {1, 1}, {0, 1}, {-1, 0}};
    for (int row = 0; row < grid.Rows; ++row) {
        for (int column = 0; column < grid.Columns; ++column) {
            const auto spoke = [&](std::pair<int, int> to) -> Vec3 {
                const int r = row + to.first;
                const int c = column + to.second;
                // A zero spoke makes its cross products zero, so nodes on the rim count only the
                // triangles that exist.
                if (r < 0 || r >= grid.Rows || c < 0 || c >= grid.Columns) return {};
                return grid.nodePosition(r, c) - grid.nodePosition(row, column);
            };
            Vec3 sum;
            for (int i = 0; i < 6; ++i) sum = sum + cross(spoke(ring[i]), spoke(ring[i + 1]));
            EXPECT_THAT(ComputeVertexNormal(grid, row, column), IsNear(normalised(sum), 1e-12));
        }
    }
}

using Triangle = std::array<Vec3, 3>;

/// With their corners counter-clockwise as seen from the side that is drawn.
std::vector<Triangle> trianglesOf(const CTsGrid& grid, const MeshPatch& patch, Detail detail) {
    const ColourTable colours;
    SurfaceMesh mesh(grid, patch, samplingOf({}, grid, detail), colours, {});
    std::vector<Triangle> triangles;
    for (MeshBand band; !mesh.atEnd();) {
        mesh.buildNextBand(band);
        // The band is reused, so buildNextBand has to replace the runs, or walls added here would
        // be counted again.
        band.runs.insert(band.runs.end(), band.walls.begin(), band.walls.end());
        for (const MeshBand::Run& run : band.runs) {
            const auto corner = [&](std::uint32_t index) {
                const auto [x, y, z] = band.vertices.at(band.indexes.at(run.first + index)).position;
                return Vec3{x, y, z};
            };
            for (std::uint32_t i = 0; i + 2 < run.count; ++i) {
                // In a triangle strip every second triangle turns the other way; swapping two
                // corners for odd i gives them all the same sense.
                triangles.push_back({corner(i), corner(i + 1 + i % 2), corner(i + 2 - i % 2)});
            }
        }
    }
    return triangles;
}

/// The area that a mesh covers, in cells; a triangle that faces down counts against it.
double coveredCells(const CTsGrid& grid, Detail detail) {
    double area = 0;
    // Half the z of the cross product is the area seen from above, so upright walls add nothing.
    for (const auto& [a, b, c] : trianglesOf(grid, clipWindowOf(grid), detail)) area += cross(b - a, c - a).z / 2;
    return area / std::pow(grid.GetCellSize().dx, 2);
}

TEST(SurfaceMesh, EveryDetailCoversTheClipWindowOnce) {
    CTsGrid grid = *sceneOf(headerOf(1000, 301)).master();
    grid.PreviewColumns = 300;
    EXPECT_EQ(samplingOf({}, grid, Detail::Preview), (Sampling{10, 3}));
    EXPECT_EQ(samplingOf({}, grid, Detail::Draft), (Sampling{3, 3}));
    for (const Detail detail : {Detail::Preview, Detail::Draft, Detail::Full}) {
        EXPECT_NEAR(coveredCells(grid, detail), 999 * 300, 0.1);
    }
    // Columns 500 to 999 and rows 0 to 4 remain, which is 499 by 4 cells. The preview's steps of
    // 10 rows and 3 columns do not divide these, so the last step has to be shorter.
    grid.SetMinClipExtentX(500);
    grid.SetMaxClipExtentY(5);
    EXPECT_NEAR(coveredCells(grid, Detail::Preview), 499 * 4, 0.1);
    // Only row 4 is left, and a single row of nodes has no cells.
    grid.SetMinClipExtentY(4);
    EXPECT_EQ(coveredCells(grid, Detail::Full), 0);
}

TEST(SurfaceMesh, NullCellsAreLeftOutWithoutABase) {
    const auto isMiddle = [](double x, double y) { return x == 0.5 && y == 0.5; };
    CTsGrid holed = *sceneOf(headerOf(5, 5), [&](double x, double y) { return isMiddle(x, y) ? NAN : 0; }).master();
    CTsGrid lone = *sceneOf(headerOf(5, 5), [&](double x, double y) { return isMiddle(x, y) ? 0 : NAN; }).master();
    EXPECT_EQ(coveredCells(lone, Detail::Full), 16);
    holed.ShowBase = lone.ShowBase = false;
    // One null node takes the four cells around it out of 16; a lone node with data completes no
    // cell.
    EXPECT_EQ(coveredCells(holed, Detail::Full), 12);
    EXPECT_EQ(coveredCells(lone, Detail::Full), 0);
}

/// The volume inside triangles is the sum of the pyramids from any point to each of them, if they leave no gap. From a
/// point on the ground those to the block's missing floor are flat.
TEST(SurfaceMesh, TheDataAreABlockWithoutAGap) {
    CTsGrid grid = *sceneOf(headerOf(301, 201)).master();
    const auto volume = [&](std::initializer_list<MeshPatch> patches, Detail detail) {
        double sum = 0;
        for (const MeshPatch& patch : patches) {
            for (const auto& [a, b, c] : trianglesOf(grid, patch, detail)) sum += dot(a, cross(b, c)) / 6;
        }
        return sum;
    };
    for (const Detail detail : {Detail::Preview, Detail::Draft, Detail::Full}) {
        EXPECT_NEAR(volume({clipWindowOf(grid)}, detail), 3 * 2 * grid.SkirtHeight, 1e-4);
    }
    // Ends are exclusive, so both patches hold column 100. A slit or an unmatched wall at this
    // seam would change the sum.
    EXPECT_NEAR(volume({{0, 0, 201, 101}, {0, 100, 201, 301}}, Detail::Full), 3 * 2 * grid.SkirtHeight, 1e-4);
    grid.clipToColumns(0, 151);
    EXPECT_NEAR(volume({clipWindowOf(grid)}, Detail::Full), 1.5 * 2 * grid.SkirtHeight, 1e-4);
    grid.ShowBase = false;
    EXPECT_LT(volume({clipWindowOf(grid)}, Detail::Full), 0.5) << "only the surface is left";
}

TEST(DrapeTiles, NeighboursShareTheirNodes) {
    CTsGrid grid = *sceneOf(headerOf(200, 50)).master();
    const RgbaImage picture(1024, 256);
    const DrapeTiles whole(grid, picture);
    ASSERT_EQ(whole.tiles().size(), 2U);
    // Half of the 1024 pixels match 100 of the 200 columns. Node 100 belongs to both tiles, or the
    // strip between them would stay bare.
    EXPECT_EQ(whole.tiles()[0].patch, (MeshPatch{0, 0, 50, 101, 1, 0.5}));
    EXPECT_EQ(whole.tiles()[1].patch, (MeshPatch{0, 100, 50, 200, 1, 0.5}));

    grid.SetMinClipExtentX(150);
    grid.SetMaxClipExtentY(25);
    const DrapeTiles clipped(grid, picture);
    ASSERT_EQ(clipped.tiles().size(), 1U);
    // Column 150 of 200 is pixel 768 of 1024. The northern 25 rows are the upper half of the
    // picture, whose rows count from the bottom, hence 128 to 256.
    EXPECT_EQ(clipped.tiles()[0].pixels, (PixelWindow{768, 128, 1024, 256}));

    // Each column has 2000 pixels here, so a tile may end inside one, at 500.
    const RgbaImage tooFine(4000, 10);
    EXPECT_EQ(DrapeTiles(*sceneOf(headerOf(2, 2)).master(), tooFine).tiles().at(0).pixels,
              (PixelWindow{0, 0, 500, 10}));
}

TEST(DrapeTiles, TheRimHoldsNeighboursOrRepeatsTheEdge) {
    RgbaImage picture(3, 3);
    for (std::uint8_t index = 0; index < 9; ++index) picture.pixels[index].red = index;
    const RgbaImage tile = ExtractTile(picture, {1, 1, 3, 3});
    std::vector<int> reds;
    for (int index = 0; index < 16; ++index) reds.push_back(tile.at(index % 4, index / 4).red);
    // The window holds 4, 5, 7 and 8, and the tile lists its top row first. Left and below the rim
    // takes the neighbours 3, 6 and 0, 1, 2; right and above the picture ends, so its edge is
    // repeated.
    EXPECT_THAT(reds, ElementsAre(6, 7, 8, 8, 6, 7, 8, 8, 3, 4, 5, 5, 0, 1, 2, 2));
}

}  // namespace
}  // namespace viewer

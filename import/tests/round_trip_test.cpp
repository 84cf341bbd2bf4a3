// What Lumatra exports, it imports again.
#include "import/tests/import_test.h"
#include "spatial/vkSpatial.h"

namespace gridimport {
namespace {

constexpr const char* utm32 = R"(CoordSys Earth Projection 8, 104, "m", 9, 0, 0.9996, 500000, 0)";

// Exports a grid and reads the exported file back through the fixture, so that the original and
// the copy can be compared.
class RoundTrip : public ImportTest {
protected:
    // The exporter writes the input file itself. Hence describeAgain, which takes inputPath as it
    // stands, where describe would write a file of its own.
    testgrids::GridContent through(std::int32_t format, const std::string& gridPath) {
        inputPath = input.path("exported.txt");
        EXPECT_EQ(spatial::luExportGrid(gridfile::OpenGrid(gridPath).get(), format, inputPath.c_str(), -9999, nullptr),
                  0U);
        EXPECT_EQ(describeAgain(), 0U);
        return imported();
    }

    /// Each node of the original must be one of the copy, with the same height.
    void expectSameHeights(std::int32_t format, const Lattice& lattice, const std::string& clause) {
        std::vector<float> heights(lattice.cellCount());
        // Cells 3, 20, 37 and so on are null. The others rise in quarters from -40 and stay at or
        // below 209.75: cell 1 holds 7 * 0.25 - 40 = -38.25.
        for (std::size_t i = 0; i < heights.size(); ++i) heights[i] = i % 17 == 3 ? null : 0.25F * (i * 7 % 1000) - 40;
        const auto copy =
            through(format, testgrids::makeGrid(input.path("a.tab"), lattice, heights, {.coordSys = clause}));
        // For other formats the clause is not compared; import() puts in plane metres where a file
        // names no system.
        if (format == spatial::ExportDem) {
            EXPECT_EQ(copy.header.coordSys, clause);
        }
        EXPECT_NEAR(copy.lattice.cellSize(), lattice.cellSize(), 1e-6 * lattice.cellSize());
        for (int row = 0; row < lattice.nrows; ++row) {
            for (int column = 0; column < lattice.ncols; ++column) {
                // Nodes are matched by position and not by index, so the copy may have more rows
                // or columns than the original.
                const auto node = copy.lattice.nodeAt(lattice.x(column), lattice.y(row)).value();
                ASSERT_NEAR(copy.lattice.y(node.row), lattice.y(row), 1e-3 * lattice.cellSize());
                ASSERT_NEAR(copy.at(node.row, node.column), heights[row * lattice.ncols + column], 0.02);
            }
        }
    }
};

TEST_F(RoundTrip, TextGrid) {
    expectSameHeights(spatial::ExportTextGrid, Lattice::fromCorner(500012.5, 5200012.5, 25, 7, 9), utm32);
}

TEST_F(RoundTrip, TextGridOfClasses) {
    const std::string path = testgrids::makeClassGrid(input.path("a.tab"), {{1, 2}, {0, 2}}, {"water", "\"old\" wood"});
    const auto copy = through(spatial::ExportTextGrid, path);
    const auto original = testgrids::readGrid(path);
    EXPECT_EQ(copy.classes, original.classes);
    EXPECT_EQ(copy.entries, original.entries);
}

// The classes come back numbered from 1 without gaps: 2 becomes 1 and 7 becomes 2. The cell with
// 3, which has no entry, comes back as 0.
TEST_F(RoundTrip, TextGridOfClassesWithGapsInTheirNumbers) {
    const std::string path = testgrids::makeClassGrid(input.path("a.tab"), {{2, 0}, {7, 3}}, {});
    const std::vector<gridfile::ClassEntry> entries{{2, {1, 2, 3}, "clay"}, {7, {4, 5, 6}, "sand"}};
    const platform::Bytes dictionary = gridfile::dictionaryImage(entries, gridfile::StorageKind::Classes16);
    const std::uint64_t endOfCells = gridfile::OpenGrid(path).get()->endOfCells();
    // Replaces the dictionary that makeClassGrid wrote, which follows the cells directly.
    platform::File(path, platform::OpenMode::Update).writeAt(endOfCells, dictionary.data(), dictionary.size());

    const auto copy = through(spatial::ExportTextGrid, path);
    EXPECT_EQ(copy.classRows(), (testgrids::ClassRows{{1, 0}, {2, 0}}));
    EXPECT_EQ(copy.entries, (std::vector<gridfile::ClassEntry>{{1, {1, 2, 3}, "clay"}, {2, {4, 5, 6}, "sand"}}));
}

// The 400 rows need 2400 characters at six each, so a profile runs over several records of 1024.
// The other two lattices have cell sizes that no decimal number gives exactly.
TEST_F(RoundTrip, Dem) {
    expectSameHeights(spatial::ExportDem, Lattice::fromCorner(500010, 5200020, 30, 3, 400), utm32);
    expectSameHeights(spatial::ExportDem, Lattice::fromCorner(500010.3, 5200020.7, 100 / 7.0, 5, 6), utm32);
    expectSameHeights(spatial::ExportDem, Lattice::fromCorner(7, 46, 1 / 7.0, 4, 5),
                      "CoordSys Earth Projection 1, 104");
}

}  // namespace
}  // namespace gridimport

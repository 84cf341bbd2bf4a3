/*
 * Sends generated tiles through the reader and compares grids, reports and error codes. The Ntf
 * sample writes a sound tile from its fields; a test changes those fields, or damages the finished
 * bytes with patched and replaced. The fixture then describes and imports the file, in that order,
 * since the import is given the info that the description filled.
 */
#include <numeric>

#include "import/tests/import_test.h"

namespace gridimport {
namespace {

using namespace samplefiles;
using NtfTile = ImportTest;

TEST_F(NtfTile, BothLayoutsHoweverRecordsEnd) {
    for (const Ntf& tile : {Ntf{}, Ntf{.planeLayout = true}, Ntf{.endOfRecord = '\\', .lineEnd = ""},
                            Ntf{.heightWidth = 0, .zLength = 7}}) {
        // The listener collects over all imports, so without this the second tile would show four
        // texts.
        heard = {};
        const auto grid = imported(tile.bytes());
        EXPECT_THAT(describedCodes(), ElementsAre(11, 1, 2, 7));
        EXPECT_STREQ(info.description, "");
        // This is 1e25 rounded to a float. The plus hands the macro a value instead of a reference
        // to the field.
        EXPECT_EQ(+info.nullValue, 9.999999562023526e24);
        EXPECT_EQ(grid.lattice, (Lattice{400000, 400100, 120000, 120050, 3, 2}));
        EXPECT_EQ(grid.header.description, "SU12");
        EXPECT_EQ(grid.header.coordSys,
                  R"(CoordSys Earth Projection 8, 79,"m", -2, 49, 0.9996012717, 400000, -100000)");
        EXPECT_EQ(grid.header.zmin, 201);
        EXPECT_EQ(grid.metadataValue("\\Lu\\Creation Method"), "LU2.1 GridImport Ordnance Survey Format");
        // Heights in a column run from south to north: 201 comes first and lands in the bottom
        // row, 202 above it.
        expectValues(grid, {{202, 204, 206}, {201, 203, 205}});
        EXPECT_THAT(heard.texts, ElementsAre("Reading UK O.S. File in.dat", "Writing out.grd"));
    }
}

TEST_F(NtfTile, LineEndsInsideRecordsMeanNothing) {
    std::string file = Ntf{.lineEnd = ""}.bytes();
    // The size is read again on each turn because the file grows. Each insertion adds two
    // characters, so 15 of the original ones stand between two breaks.
    for (std::size_t at = 5; at < file.size(); at += 17) file.insert(at, "\r\n");
    expectValues(imported(file), {{202, 204, 206}, {201, 203, 205}});
}

// The columns hold 100, 10 and 60 heights for 60 rows, each starting at -20. The surplus 40 are
// dropped, and the short column is null above its tenth height. The multiplier 500 counts
// thousandths: the bottom row is 300 - 20 * 0.5 = 290, the top row 300 + 39 * 0.5 = 319.5.
TEST_F(NtfTile, LongShortAndOverlongColumnsAreScaled) {
    std::vector<int> heights(100);
    std::iota(heights.begin(), heights.end(), -20);
    const auto first = [&](int count) { return std::vector(heights.begin(), heights.begin() + count); };
    for (const bool planeLayout : {false, true}) {
        const Ntf tile{.planeLayout = planeLayout,
                       .rows = 60,
                       .columns = {first(100), first(10), first(60)},
                       .multiplier = "0000000500",
                       .datum = 300};
        expectValuesOf(imported(tile.bytes()),
                       [](int row, int column) { return column == 1 && row < 50 ? null : 300 + (39 - row) * 0.5; });
    }
}

// The 204 that follows in the same column is lost too, but the next column is read as usual.
TEST_F(NtfTile, AHeightThatIsNoNumberEndsItsColumn) {
    expectValues(imported(replaced(Ntf{}.bytes(), "0203", "????")), {{202, null, 206}, {201, null, 205}});
}

TEST_F(NtfTile, Refusals) {
    // Called directly, so that the codes are this reader's own answers.
    reader = ImportOsNtfDtm;
    const std::string grid = Ntf{}.bytes();
    const std::string plane = Ntf{.planeLayout = true}.bytes();
    expectRefusals({
        {"other end of record than declared", patched(grid, 63, "\\"), 0x200},
        {"database header too long", replaced(grid, "02TERRAIN", "02TERRAINS"), 0x200},
        {"width 0", replaced(grid, "GRIDVAL   004", "GRIDVAL   000"), 0x10000201},
        {"not in metres", replaced(grid, "21000062", "21000061"), 0x10000201},
        {"two spacings", replaced(grid, "00500050", "00500025"), 0x10000201},
        {"record without an end", replaced(grid, "00more", "00" + std::string(100000, 'm')), 0x10000201},
        {"xy multiplier", replaced(grid, "210000620000001000", "210000620000002000"), 0x14000201},
        {"spacing off the tile", replaced(grid, "00500050", "00250025"), 0x14000201},
        {"two planes", replaced(plane, "000300020001", "000300020002"), 0x14000201},
        {"oblong cells", replaced(plane, "000300020001", "000300030001"), 0x14000201},
        {"corner off the tile", replaced(plane, "00400100120050", "00400101120050"), 0x14000201},
        {"too many rows", Ntf{.rows = 65536}.bytes(), 0x201},
        {"a column missing", replaced(grid, "\n51", "\n52"), 0x10000201},
        {"cut short", plane.substr(0, plane.size() - 30), 0x10000201},
    });
}

}  // namespace
}  // namespace gridimport

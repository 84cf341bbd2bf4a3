#include "platform/bytes.h"
#include "spatial/tests/spatial_test.h"

namespace spatial {
namespace {

using testing::EndsWith;
using testing::StartsWith;

class ExportTest : public SpatialTest {
protected:
    std::string bytesOf(GridHeader* source, int format) {
        EXPECT_EQ(luExportGrid(source, format, folder.path("out.bin").c_str(), -9999, nullptr), 0U);
        return folder.read("out.bin");
    }
    /// With "|" for the line ends.
    std::string textOf(GridHeader* source, int format) {
        std::string text = bytesOf(source, format);
        for (std::size_t end = 0; (end = text.find("\r\n", end)) != std::string::npos;) text.replace(end, 2, "|");
        return text;
    }

    GridHeader* const heights = grid({{1, null}, {3, 4}}, exact({.xmin = 500000.125, .ymin = 10, .cellSize = 2}));
    GridHeader* const levels = grid({{43.5F, 57.4F}, {null, 83.6F}}, {});
    GridHeader* const soils = classGrid({{1, 0}, {2, 1}}, {"clay", "\"sand\""});
};

int countOf(const std::string& text, const std::string& part) {
    int count = 0;
    for (std::size_t at = 0; (at = text.find(part, at)) != std::string::npos; ++at) ++count;
    return count;
}

TEST_F(ExportTest, WritesPlainTexts) {
    EXPECT_EQ(textOf(heights, ExportXyz), "500000.125\t12\t1|500000.125\t10\t3|500002.125\t10\t4|");
    EXPECT_EQ(textOf(heights, ExportTextGrid),
              "ncols 2|nrows 2|xllcorner 499999.125|yllcorner 9|cellsize 2|nodata_value -9999|1 -9999|3 4|");
    // Stored in steps of 0.84.
    EXPECT_THAT(textOf(grid({{1001, 2018}, {13'007, 56'119}}, {}), ExportTextGrid),
                EndsWith("|1001 2018|13007 56119|"));
    EXPECT_THAT(textOf(levels, ExportTextGrid), EndsWith("|43.5 57.4|-9999 83.6|"));
    EXPECT_EQ(textOf(levels, ExportXyz), "0\t1\t43.5|1\t1\t57.4|1\t0\t83.6|");
    EXPECT_THAT(textOf(grid({{-5, 0}, {1e5F, 5e9F}}, {.storage = StorageKind::Codes32}), ExportTextGrid),
                EndsWith("|-5 0|100000 5e+09|"));
    EXPECT_EQ(luExportGrid(soils, ExportXyz, output, 0, nullptr), 0x200001C3U);
    EXPECT_EQ(luExportGrid(soils, ExportDem, output, 0, nullptr), 0x200001C3U);
    EXPECT_EQ(luExportGrid(heights, 10, output, 0, nullptr), outOfRange);
}

TEST_F(ExportTest, ATextGridClosesGapsInClassNumbers) {
    const std::string path = testgrids::makeClassGrid(newName("gaps"), {{2, 0}, {7, 3}}, {});
    const std::vector<gridfile::ClassEntry> entries{{2, {1, 2, 3}, "clay"}, {7, {4, 5, 6}, "\"sand\""}};
    const platform::Bytes dictionary = gridfile::dictionaryImage(entries, StorageKind::Classes16);
    platform::File(path, platform::OpenMode::Update).writeAt(1024 + 8, dictionary.data(), dictionary.size());
    EXPECT_THAT(textOf(open(path), ExportTextGrid),
                EndsWith(R"(|nclasses 2|1 "clay" 1 2 3|2 """sand""" 4 5 6|1 0|2 0|)"));
}

TEST_F(ExportTest, WritesDxf) {
    const std::string points = textOf(heights, ExportDxfPoints);
    EXPECT_THAT(points, StartsWith("0|SECTION|2|ENTITIES|0|POINT|8|GRID|10|500000.125|20|12|30|1|0|POINT"));
    EXPECT_THAT(points, EndsWith("30|4|0|ENDSEC|0|EOF|"));
    EXPECT_EQ(countOf(points, "POINT"), 3);
    EXPECT_THAT(
        textOf(heights, ExportDxfFaces),
        HasSubstr("3DFACE|8|GRID|10|500000.125|20|10|30|3|11|500002.125|21|10|31|4|12|500002.125|22|12|32|-9999|13|"));
    EXPECT_THAT(textOf(levels, ExportDxfPoints), HasSubstr("|30|57.4|"));
    const std::string meshes = bytesOf(randomGrid(257, 256), ExportDxfMesh);
    EXPECT_EQ(countOf(meshes, "70\r\n16\r\n71\r\n256\r\n72\r\n256\r\n"), 1);
    EXPECT_EQ(countOf(meshes, "70\r\n16\r\n71\r\n256\r\n72\r\n2\r\n"), 1);
    EXPECT_EQ(countOf(meshes, "VERTEX"), 256 * 258);
    EXPECT_EQ(countOf(meshes, "SEQEND"), 2);
}

TEST_F(ExportTest, WritesVrmlInTheUnitOfTheCoordinates) {
    GridOptions options = exact({.cellSize = 5, .valueKind = GridUnitCode::Kilometres});
    options.stops = {{1, 255, 0, 0}, {4, 0, 0, 255}};
    const std::string text = textOf(grid({{1, null}, {3, 4}}, options), ExportVrml);
    EXPECT_THAT(text, StartsWith("#VRML V2.0 utf8|"));
    EXPECT_THAT(text, HasSubstr(R"(Units \"m\")"));
    EXPECT_THAT(text, HasSubstr("zDimension 2|    xSpacing 5|    zSpacing 5|"));
    EXPECT_THAT(text, HasSubstr("height [| 1000 -9999| 3000 4000|"));
    EXPECT_THAT(text, HasSubstr(" 0.333 0 0.667, 0 0 1,|"));
    EXPECT_EQ(countOf(text, "{"), countOf(text, "}"));
}

TEST_F(ExportTest, WritesAPointForEveryValue) {
    ASSERT_EQ(luExportGrid(heights, ExportPointTable, output, 0, nullptr), 0U);
    EXPECT_THAT(rowTexts(outputPath), ElementsAre("1", "3", "4"));
    ASSERT_EQ(luExportGrid(grid({{1001, 2018}, {13'007, 56'119}}, {}), ExportPointTable, output, 0, nullptr), 0U);
    EXPECT_THAT(rowTexts(outputPath), ElementsAre("1001", "2018", "13007", "56119"));
    ASSERT_EQ(luExportGrid(levels, ExportPointTable, output, 0, nullptr), 0U);
    EXPECT_THAT(rowTexts(outputPath), ElementsAre("43.5", "57.4", "83.6"));
    ASSERT_EQ(luExportGrid(soils, ExportPointTable, output, 0, nullptr), 0U);
    tabrix::Table table = tabrix::Table::open(outputPath);
    ASSERT_TRUE(table.fetch(2));
    EXPECT_STREQ(table.fields()[0].name, "Class");
    EXPECT_EQ(table.text(1), "\"sand\"");
    EXPECT_EQ(table.object().point.position, (Point{0, 0}));
}

TEST_F(ExportTest, ABitmapNeverTakesAnotherFilesTable) {
    const std::string bitmap = bytesOf(soils, ExportBitmap);
    ASSERT_EQ(bitmap.size(), 54U + 16);
    EXPECT_EQ(platform::get32(&bitmap[2]), bitmap.size());
    EXPECT_EQ(bitmap.substr(54), std::string("\xFD\4\2\xFE\2\1\0\0\xFE\2\1\xFF\xFF\xFF\0\0", 16));
    bytesOf(soils, ExportBitmap);
    EXPECT_THAT(folder.read("out.tab"), testing::AllOf(HasSubstr("File \"out.bin\""), EndsWith("RasterStyle 4 1\r\n")));

    for (const std::string name : {"grid1", "grid2"}) {
        const std::string table = folder.read(name + ".tab");
        ASSERT_EQ(luGrid2BitMap(soils, folder.path(name + ".bmp").c_str(), nullptr), 0U);
        EXPECT_EQ(folder.read(name + ".tab"), table);
        EXPECT_THAT(folder.read(name + "_bmp.tab"), HasSubstr("File \"" + name + ".bmp\""));
    }
}

TEST_F(ExportTest, ATiffKnowsItsPlace) {
    const std::string tiff = bytesOf(soils, ExportTiff);
    ASSERT_EQ(tiff.substr(0, 8), std::string("II*\0\x08\0\0\0", 8));
    std::map<int, std::uint32_t> values;
    for (int i = 0; i < platform::get16(&tiff[8]); ++i)
        values[platform::get16(&tiff[10 + 12 * i])] = platform::get32(&tiff[18 + 12 * i]);
    EXPECT_EQ(std::pair(values[256], values[257]), std::pair(2U, 2U));
    EXPECT_EQ(tiff.substr(platform::get32(&tiff[values[273]]), 6), "\1\2\xFE\xFF\xFF\xFF");
    EXPECT_EQ(tiff.substr(platform::get32(&tiff[values[273] + 4])), "\2\4\xFD\1\2\xFE");
    EXPECT_EQ(platform::getF64(&tiff[values[33550]]), 1);
    EXPECT_EQ(platform::getF64(&tiff[values[33922] + 24]), -0.5);
    EXPECT_EQ(platform::getF64(&tiff[values[33922] + 32]), 1.5);
}

TEST_F(ExportTest, ADemHasItsFieldsInPlace) {
    const auto height = [](double x, double y) { return x > 30 && y < 30 ? null : y / 30; };
    const std::string dem = bytesOf(grid(3, 150, height, exact({.cellSize = 30, .coordSys = utm32})), ExportDem);
    ASSERT_EQ(dem.size(), 7U * 1024);
    EXPECT_EQ(dem.substr(144, 24), "     1     1     1    32");
    EXPECT_EQ(dem.substr(528, 18), "     2     2     4");
    EXPECT_EQ(dem.substr(642, 48), "   6.000000000000000D+01   4.470000000000000D+03");
    EXPECT_EQ(dem.substr(816, 48), "3.000000E+013.000000E+011.000000E-02     1     3");
    EXPECT_EQ(dem.substr(888, 4), "   3");
    EXPECT_EQ(dem.substr(5 * 1024, 48), "     1     3   150     1   6.000000000000000D+01");
    EXPECT_EQ(dem.substr(5 * 1024 + 144, 12), "-32767   100");
    EXPECT_EQ(dem.substr(6 * 1024 - 10, 22), " 14500     14600 14700");

    const std::string geographic =
        bytesOf(randomGrid(4, 4, {.xmin = 7, .cellSize = 1 / 7.0, .coordSys = longLat}), ExportDem);
    EXPECT_EQ(geographic.substr(816, 12), "5.142857E+02");
    EXPECT_EQ(geographic.substr(642, 48), "   2.674285710000000D+04   1.542857100000000D+03");
    EXPECT_EQ(ExportUsgsDem(heights, output, nullptr), 0x200001C3U);
    EXPECT_EQ(ExportUsgsDem(randomGrid(2, 2, {.coordSys = "CoordSys Earth Projection 1, 28"}), output, nullptr),
              0x200001C3U);
}

}  // namespace
}  // namespace spatial

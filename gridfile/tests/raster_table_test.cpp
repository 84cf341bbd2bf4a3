/*
 * Checks the text tables that stand beside raster grids, both as strings and as files. Tests have
 * the fixture make a grid or write a table by hand, change it through the C entry points or the
 * text functions, and compare what the scratch folder then holds. The grid and its table keep the
 * names a.grd and a.tab, so a later values or classes call in the same test replaces what an
 * earlier one wrote.
 */
#include "gridfile/tests/grid_test.h"

namespace gridfile {
namespace {

class RasterTables : public GridTest {
protected:
    // Asks for the number of keys first, then fetches keys and values in one call. The tests pass
    // a null prefix to get the whole list.
    std::vector<MetadataEntry> entries(const char* prefix) const {
        std::int32_t count = 0;
        EXPECT_EQ(luGetNumMetaDataKeys(table.c_str(), prefix, &count), 0U);
        // One array serves both halves: with a count of 3, buffers 0 to 2 take the keys and 3 to 5
        // their values. They start zeroed, so a buffer that was not written reads as an empty key
        // and ends the loop below.
        std::vector<std::array<char, 256>> buffers(2 * count);
        std::vector<char*> pointers;
        for (auto& buffer : buffers) pointers.push_back(buffer.data());
        const LuErrorCode result = luGetMetaDataKeys(table.c_str(), prefix, pointers.data(), pointers.data() + count);

        std::vector<MetadataEntry> found;
        for (int i = 0; i < count && *pointers[i] != '\0'; ++i) found.push_back({pointers[i], pointers[count + i]});
        // Finding nothing is reported as 256 and not as 0, so the expected code depends on the
        // list.
        EXPECT_EQ(result, found.empty() ? 256U : 0U);
        return found;
    }
};

TEST_F(RasterTables, OfANewGridAreExactToTheByte) {
    // Grid coordinates are cell centres, but the points in the table are cell corners. With cells
    // of 1, the left edge is 0 - 0.5 = -0.5 and the top edge 10 + 0.5 = 10.5; pixel (10,10)
    // therefore starts at -0.5 + 10 = 9.5 and 10.5 - 10 = 0.5.
    testgrids::makeGrid(table, {0, 10, 0, 10, 11, 11}, std::plus(), {.coordSys = "CoordSys Earth Projection 1, 104"});
    EXPECT_EQ(folder.read("a.tab"),
              "!table\r\n!Version 300\r\n!charset WindowsLatin1\r\n\r\nDefinition Table\r\n"
              "  File \"a.grd\"\r\n  Type \"RASTER\"\r\n"
              "  (-0.500000,10.500000) (0,0) Label \"Pt 1\",\r\n"
              "  (9.500000,0.500000) (10,10) Label \"Pt 2\",\r\n"
              "  (-0.500000,0.500000) (0,10) Label \"Pt 3\"\r\n"
              "CoordSys Earth Projection 1, 104\r\nUNITS \"degree\"\r\n"
              "\r\nRasterStyle 4 1\r\n\r\nRasterStyle 5 215\r\n"
              "\r\nReadOnly\r\nbegin_metadata\r\n"
              "\"\\Lu\\Grid\" = \"Numeric\"\r\n\"\\IsReadOnly\" = \"FALSE\"\r\n\r\nend_metadata\r\n");
}

TEST_F(RasterTables, FollowTheSettings) {
    settings().setNumber("raster 6 1", 1);
    luSetCharSetName("WindowsGreek");
    classes({{0, 0}, {0, 0}}, {});
    // The call names no grid, so the name is put back before the second grid below is made.
    luSetCharSetName("WindowsLatin1");
    const std::string text = folder.read("a.tab");
    EXPECT_THAT(text, HasSubstr("!Version 550\r\n!charset WindowsGreek\r\n"));
    EXPECT_THAT(text, HasSubstr("RasterStyle 5 215\r\nRasterStyle 6 1\r\n"));
    EXPECT_THAT(text, HasSubstr("\"Character\""));
    EXPECT_EQ(RasterTable::parse(text)->text(), text);

    // These are the bytes of a little-endian 1, but stored as binary: the setting counts only when
    // it is a number.
    settings().setBinary("raster 6 1", platform::Bytes{1, 0, 0, 0});
    classes({{0, 0}, {0, 0}}, {});
    EXPECT_FALSE(RasterTable::read(table)->styleSix);
}

TEST_F(RasterTables, PlaceSmallCellsWithinAThousandth) {
    // This is less than one step of the sixth decimal place, so the table needs more decimals here
    // than a grid with cells of 1 shows.
    constexpr double cell = 9e-7;
    values({{1, 2}, {3, 4}}, {.xmin = 10.123456789, .ymin = 45.987654321, .cellSize = cell});
    EXPECT_NEAR(RasterTable::read(table)->controlPoints.at(0).x, 10.123456789 - cell / 2, cell / 1000);
}

TEST_F(RasterTables, ReadWhatOthersWrite) {
    // Keywords in lower case, bare line feeds, two points on one line and brackets inside a label
    // must all be understood. The byte 1A ends the table, so the second File is ignored. The
    // literal is split after it because the F of File would otherwise be read as another hex
    // digit.
    const auto picture = RasterTable::parse(
        "!table\nDefinition Table\n file \"view.bmp\"\n type \"raster\"\n"
        " ( 1 , 2.5 ) (0,0) Label \"a (b)\", (3,4) (10,20) Label \"c\"\n CoordSys NonEarth Units \"ft\"\n Units "
        "\"ft\"\n"
        " RasterStyle 7 255\n\x1A"
        "File \"junk\"");
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->fileName, "view.bmp");
    ASSERT_EQ(picture->controlPoints.size(), 2U);
    EXPECT_EQ(picture->controlPoints[1].row, 20);
    EXPECT_EQ(picture->coordSys, "CoordSys NonEarth Units \"ft\"");
    EXPECT_EQ(picture->transparentColour, 255);
    EXPECT_FALSE(RasterTable::parse("!table\nDefinition Table\n File \"a.dbf\"\n Type DBF\n"));

    values({{1, 2}, {3, 4}});
    const std::string text = folder.read("a.tab");
    // A table cut at any byte must either be refused or carry exactly the one new entry, even
    // where the cut falls inside the metadata block.
    for (std::size_t size = 0; size < text.size(); ++size) {
        const auto cut = RasterTable::parse(withMetadata(text.substr(0, size), {{"\\k", "v"}}));
        EXPECT_TRUE(!cut || cut->metadata == (std::vector<MetadataEntry>{{"\\k", "v"}})) << size;
    }
    EXPECT_EQ(RasterTable::parse(withFileName(text, "b.grd").value())->fileName, "b.grd");
}

TEST_F(RasterTables, NameTheirFileInTheirCharacterSet) {
    const std::string german = folder.path("Höhe.tab");
    testgrids::makeGrid(german, {{1, 2}, {3, 4}});
    const std::string latin1 = folder.read("Höhe.tab");
    EXPECT_THAT(latin1, testing::HasSubstr("File \"H\xF6he.grd\""));
    EXPECT_EQ(GridPathFromRasterTable(german), folder.path("Höhe.grd"));
    EXPECT_THAT(withFileName(latin1, "Tür.grd").value(), testing::HasSubstr("File \"T\xFCr.grd\""));

    // The table still declares WindowsLatin1 but now holds the name in UTF-8; the grid must be
    // found all the same.
    folder.write("Höhe.tab", std::string(latin1).replace(latin1.find('\xF6'), 1, "ö"));
    EXPECT_EQ(GridPathFromRasterTable(german), folder.path("Höhe.grd"));

    // WindowsLatin1 has no Cyrillic letters, so the name goes into the table in the bytes of the
    // path itself.
    const std::string russian = folder.path("Яр.tab");
    testgrids::makeGrid(russian, {{1, 2}, {3, 4}});
    EXPECT_THAT(folder.read("Яр.tab"), testing::HasSubstr("File \"Яр.grd\""));
    folder.write("Яр.tab", "!table\n!charset WindowsCyrillic\nFile \"\xDF\xF0.grd\"\nType \"RASTER\"\n");
    EXPECT_EQ(GridPathFromRasterTable(russian), folder.path("Яр.grd"));
}

/// A file manager leaves the older name in the tables that it copies and renames.
TEST_F(RasterTables, KeepTheFileThatWasCopiedOrRenamedWithThem) {
    struct Case {
        const char* what;
        std::vector<std::array<std::string, 2>> tables;  ///< each with the file that it names
        std::vector<std::string> files;
        std::string fileOfB;
    };
    // When both a.grd and b.grd exist, the other table decides. If a.tab names a.grd too, b.tab is
    // taken for a copy and gets b.grd; without an a.tab, the name in b.tab stands. A file that is
    // missing under both names is still reported under the written one.
    const Case cases[] = {
        {"copied", {{"a", "a.grd"}, {"b", "a.grd"}}, {"a.grd", "b.grd"}, "b.grd"},
        {"renamed", {{"b", "a.grd"}}, {"b.grd"}, "b.grd"},
        {"a copied picture", {{"a", "a.jpg"}, {"b", "a.jpg"}}, {"a.jpg", "b.JPG"}, "b.JPG"},
        {"two that changed their names", {{"a", "b.grd"}, {"b", "a.grd"}}, {"a.grd", "b.grd"}, "b.grd"},
        {"a second table of one grid", {{"a", "a.grd"}, {"b", "a.grd"}}, {"a.grd"}, "a.grd"},
        {"the only table of a grid", {{"b", "a.grd"}}, {"a.grd", "b.grd"}, "a.grd"},
        {"that of a grid's picture", {{"a", "a.grd"}, {"b", "a.bmp"}}, {"a.grd", "a.bmp", "b.bmp"}, "a.bmp"},
        {"lost", {{"b", "a.grd"}}, {}, "a.grd"},
    };
    for (const Case& c : cases) {
        // Each case gets its own folder, because files left from another case would change the
        // answer.
        const harness::ScratchFolder place;
        for (const auto& [name, file] : c.tables)
            place.write(name + ".tab", "!table\n  File \"" + file + "\"\n  Type \"RASTER\"\n");
        for (const std::string& file : c.files) place.write(file, "cells");
        EXPECT_EQ(GridPathFromRasterTable(place.path("b.tab")), place.path(c.fileOfB)) << c.what;
    }
}

TEST_F(RasterTables, KeepAnyMetadataText) {
    const std::string path = values({{1, 2}, {3, 4}});
    std::int32_t count = 0;
    luGetNumMetaDataKeys(table.c_str(), nullptr, &count);
    EXPECT_EQ(count, 3);
    EXPECT_EQ(entries(nullptr), gridMetadata(false));

    // Text after end_metadata must survive the edits that follow.
    folder.write("a.tab", folder.read("a.tab") + "behind\r\n");
    // Quotes are doubled and the line break becomes a space, so a value that contains end_metadata
    // cannot close the block.
    EXPECT_EQ(luAddMetaData(table.c_str(), "\\New\\Radius =", "say \"a\" = \"b\"\nend_metadata"), 0U);
    // The path of the grid leads to the same table. The 300 letters come back as 255, which with
    // the closing zero fill the buffer of 256.
    EXPECT_EQ(luAddMetaData(path.c_str(), "\\New\\\"", std::string(300, 'x').c_str()), 0U);
    // The prefix matches without regard to case and may begin with a quote.
    EXPECT_THAT(entries("\"\\NEW"), ElementsAre(MetadataEntry{"\\New\\Radius =", "say \"a\" = \"b\" end_metadata"},
                                                MetadataEntry{"\\New\\\"", std::string(255, 'x')}));
    EXPECT_THAT(folder.read("a.tab"),
                HasSubstr("\r\n\"\\New\\Radius =\" = \"say \"\"a\"\" = \"\"b\"\" end_metadata\"\r\n"));
    EXPECT_THAT(folder.read("a.tab"), testing::EndsWith("x\"\r\nend_metadata\r\nbehind\r\n"));
    EXPECT_THAT(entries("\"\\None"), ElementsAre());

    // Lines without a key or a complete value are passed over, while a single quote inside a value
    // is kept.
    folder.write("a.tab", "begin_metadata\n=\n\"a\"=\n\"a\" = \"\n\"old\" = \"5\" pipe\"\nend_metadata");
    EXPECT_THAT(entries(nullptr), ElementsAre(MetadataEntry{"old", "5\" pipe"}));
}

TEST_F(RasterTables, StayAsTheyAreWhenAnEditFails) {
    EXPECT_EQ(luAddMetaData(table.c_str(), "k", "v"), 0x20000102U);
    EXPECT_EQ(luSetTransparent(table.c_str(), 1, 0), 0x20000102U);
    EXPECT_EQ(luAddMetaData(folder.write("a.tab", "!table\r\n").c_str(), "k", "v"), 0x20000106U);
    EXPECT_EQ(folder.read("a.tab"), "!table\r\n");

    values({{1, 2}, {3, 4}});
    const std::string before = folder.read("a.tab");
    {
        // No file can grow past 100 bytes in this scope, so writing the new table fails midway.
        // The old one must remain whole, and no temporary file may stay in the folder.
        const harness::FileSizeLimit full(100);
        EXPECT_EQ(luAddMetaData(table.c_str(), "k", "v"), 0x20000106U);
        EXPECT_EQ(luSetTransparent(table.c_str(), 1, 0), 0x20000106U);
    }
    EXPECT_EQ(folder.read("a.tab"), before);
    EXPECT_THAT(folder.names(), ElementsAre("a.grd", "a.tab"));
}

TEST_F(RasterTables, SwitchTheirTransparency) {
    folder.write("a.tab", "x\r\nRasterStyle 4 1\r\nRasterStyle 5 215\r\nReadOnly\r\n");
    luSetTransparent(table.c_str(), 1, 5);
    // A second call replaces the colour of the first instead of adding another style 7, and the
    // path of the grid works as well as that of the table.
    luSetTransparent(folder.path("a.grd").c_str(), 1, 255);
    EXPECT_EQ(folder.read("a.tab"), "x\r\nRasterStyle 5 215\r\nRasterstyle 4 1\r\nRasterstyle 7 255\r\nReadOnly\r\n");
    // Switching off removes styles 4 and 7 together; the style 4 line that was there at the start
    // does not return.
    luSetTransparent(table.c_str(), 0, 0);
    EXPECT_EQ(folder.read("a.tab"), "x\r\nRasterStyle 5 215\r\nReadOnly\r\n");
    EXPECT_EQ(withTransparency("x", 9), "x\r\nRasterstyle 4 1\r\nRasterstyle 7 9\r\n");
}

TEST(RasterTableText, TakesNoStatementFromAClause) {
    const std::string plain = "CoordSys Earth Projection 1, 104";
    // Each pair holds a given clause and what may be written of it. The clause ends where a new
    // statement begins, on the same line or the next, and line breaks and tabs become spaces.
    const std::pair<std::string, std::string> cases[] = {
        {plain + "\r\nDrop Table wells", plain},
        {plain + " Drop Table wells", plain},
        {plain + "\nBounds (0,\t0) (1, 1)\x1A", plain + " Bounds (0, 0) (1, 1)"},
        {"Drop Table wells", ""},
    };
    for (const auto& [given, written] : cases) {
        RasterTable table = RasterTable::forLattice("a.grd", Lattice::fromCorner(0, 0, 1, 2, 2));
        table.coordSys = given;
        table.units = "m\"\nx";
        table.metadata = {{"\\Key", "a\fb"}};
        EXPECT_THAT(table.text(), HasSubstr("\r\n" + written + "\r\nUNITS \"m\"\" x\"\r\n"));
        EXPECT_THAT(table.text(), testing::AllOf(HasSubstr("a b"), testing::Not(HasSubstr("Drop"))));
    }
}

}  // namespace
}  // namespace gridfile

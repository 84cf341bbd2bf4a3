#include "spatial/point_file.h"

#include "platform/last_failure.h"
#include "platform/named_column.h"
#include "platform/path.h"
#include "spatial/tests/spatial_test.h"
#include "tables/foreign_files.h"

namespace spatial {
namespace {

class PointFileTest : public SpatialTest {
protected:
    /// Three points with the values 0, 5 and 7, and a line in the second row.
    std::string wells() {
        const std::string path = newName("wells");
        tabrix::RowWriter writer(path,
                                 {{makeFieldInfo("Depth", FieldType::Float), makeFieldInfo("Name", FieldType::Char, 9)},
                                  tabrix::samples::coordSysOf()});
        const auto addPoint = [&](double x, double y, double value) {
            const tabrix::TbxlObject point = tabrix::samples::pointAt(x, y);
            writer.add({value}, &point);
        };
        addPoint(1, 2, 0);
        writer.add({3.0}, Shape::polyline({{{0, 0}, {1, 1}}}).object());
        addPoint(3, 4, 5);
        addPoint(-5, 6, 7);
        writer.finish();
        return path;
    }

    LuErrorCode write(const std::string& table, int column, int ignoreZero) {
        return luGetMappableTable3dPoints(table.c_str(), file, column, ignoreZero, "wells", "metres", 7, nullptr);
    }
    LuErrorCode statusOfReading(const std::string& bytes) {
        return gridfile::guarded([&] { PointFileReader(folder.write("damaged", bytes)).readAll(); });
    }
    void TearDown() override { platform::removeFile(file); }

    char file[260] = "";
};

TEST_F(PointFileTest, HasItsExactBytes) {
    const std::string table = wells();
    ASSERT_EQ(write(table, 1, -1), 0U);
    std::string expected(698 + 2 * 20 + 8, '\0');
    const auto put = [&](std::size_t offset, auto number) { std::memcpy(&expected[offset], &number, sizeof number); };
    const auto putText = [&](std::size_t offset, const std::string& text) {
        text.copy(&expected[offset], text.size());
    };
    putText(0, "VIZO.");
    put(5, 1.0F);
    put(9, std::array{-5.0, 3.0, 4.0, 6.0});
    put(41, std::array{5.0F, 7.0F});
    put(49, 2);
    putText(53, table);
    putText(313, "Depth");
    putText(345, tabrix::samples::planeClause);
    putText(601, "m");
    putText(633, "wells");
    putText(665, "metres");
    put(697, char{7});
    put(698, std::array{3.0, 4.0});
    put(714, 5.0F);
    put(718, std::array{-5.0, 6.0});
    put(734, 7.0F);
    put(738, 6.0);
    EXPECT_EQ(platform::readWholeFile(file), expected);

    const PointFileReader reader(file);
    EXPECT_EQ(reader.header().valueUnits, "metres");
    EXPECT_EQ(reader.mean(), 6);
}

TEST_F(PointFileTest, ColumnZeroGivesRowNumbersOrOnes) {
    const std::string table = wells();
    ASSERT_EQ(write(table, 0, -1), 0U);
    EXPECT_THAT(PointFileReader(file).readAll(),
                ElementsAre(PointRecord{1, 2, 1}, PointRecord{3, 4, 3}, PointRecord{-5, 6, 4}));
    ASSERT_EQ(write(table, 0, 0), 0U);
    EXPECT_EQ(PointFileReader(file).mean(), 1);
    EXPECT_EQ(PointFileReader(file).header().valueColumn, "");
}

TEST_F(PointFileTest, FindsThePlaceOfARow) {
    const std::string table = wells();
    const std::array<int, 5> cases[] = {// column, row, flag, status, position
                                        {1, 4, -1, 0, 2},         {1, 4, 0, 0, 3},         {0, 1, -1, 0, 1},
                                        {1, 1, -1, 286, 0},       {1, 2, 0, 286, 0},       {1, 99, 0, 286, 0},
                                        {2, 1, 0, 0x2000011A, 0}, {3, 1, 0, 0x20000119, 0}};
    for (const auto [column, row, flag, status, expected] : cases) {
        std::int32_t position = -1;
        EXPECT_EQ(luGetRowID3DPointFile(table.c_str(), column, row, flag, &position), LuErrorCode(status));
        EXPECT_EQ(position, expected);
    }
}

TEST_F(PointFileTest, RefusesWhatGivesNoPoints) {
    EXPECT_EQ(write(wells(), 3, 0), 0x20000119U);
    EXPECT_EQ(write(wells(), 2, 0), 0x2000011AU);
    EXPECT_EQ(write(folder.path("missing.tab"), 1, 0) & 0xFC000FFF, 0x20000191U);
    const std::string unusable =
        tabrix::samples::writePointTable(newName("huge"), {{0, 0, 1e300}, {1, 1, tabrix::numericNull}, {2, 2, 0}});
    EXPECT_EQ(write(unusable, 1, -1), 0x2000011BU);
}

TEST_F(PointFileTest, TakesPointsFromTwoColumns) {
    const auto number = [](const char* name) { return makeFieldInfo(name, FieldType::Float); };
    const std::string table = newName("plain");
    tabrix::RowWriter writer(table, {{number("X"), number("Y"), number("Z")}});
    writer.add({0.0, 0.0, 1.0});
    writer.add({tabrix::numericNull, 3.0, 2.0});
    writer.add({10.0, 4.0, 3.0});
    writer.finish();
    EXPECT_EQ(luCanTBXLOpenTable(table.c_str()), 0U);
    EXPECT_EQ(write(table, 1, 0), 1920U << 12 | 0x20000191);

    ASSERT_EQ(luGetUnmappableTable3dPoints(table.c_str(), file, R"(CoordSys Nonearth Units "ft")", 1, 2, 3, 0, "", "",
                                           65, nullptr),
              0U);
    const PointFileReader reader(file);
    EXPECT_THAT(reader.readAll(), ElementsAre(PointRecord{0, 0, 1}, PointRecord{10, 4, 3}));
    EXPECT_EQ(reader.header().coordSys, R"(CoordSys NonEarth Units "ft" Bounds (-10, -10) (20, 14))");
}

/// As dialogs name them, since another program may move a column at any moment.
TEST_F(PointFileTest, FindsColumnsByTheirNames) {
    const auto number = [](const char* name) { return makeFieldInfo(name, FieldType::Float); };
    const std::string table = newName("moved");
    tabrix::RowWriter writer(table, {{number("Year"), number("H\xF6he"), number("North"), number("East")}});
    for (const double place : {1.0, 2.0}) writer.add({1998.0, 500 + place, 20 + place, 10 + place});
    writer.finish();
    const auto read = [&](const char* value) {
        using platform::columnNamed;
        return luGetUnmappableTable3dPoints(table.c_str(), file, R"(CoordSys Nonearth Units "m")", columnNamed("EAST"),
                                            columnNamed("North"), columnNamed(value), 0, "", "", 65, nullptr);
    };
    ASSERT_EQ(read("Höhe"), 0U);
    EXPECT_THAT(PointFileReader(file).readAll(), ElementsAre(PointRecord{11, 21, 501}, PointRecord{12, 22, 502}));
    const LuErrorCode gone = read("Dropped");
    EXPECT_EQ(gone, gridfile::status::tableFailure(tabrix::error::unknownColumn));
    EXPECT_THAT(platform::failureText(gone), HasSubstr(", column Dropped"));
}

TEST_F(PointFileTest, FindsColumnsWhoseLettersTheUsersOwnSetLacks) {
    const std::string text = folder.write("wells.csv", "Восток,Север,Высота,Глубина\n10,20,500,3\n11,21,501,4\n");
    const std::string table = tabrix::defineForeignFile(text).tabPath;
    using platform::columnNamed;
    ASSERT_EQ(luGetUnmappableTable3dPoints(table.c_str(), file, R"(CoordSys Nonearth Units "m")", columnNamed("Восток"),
                                           columnNamed("Север"), columnNamed("Высота"), 0, "", "", 65, nullptr),
              0U);
    EXPECT_THAT(PointFileReader(file).readAll(), ElementsAre(PointRecord{10, 20, 500}, PointRecord{11, 21, 501}));
}

TEST_F(PointFileTest, LeavesOutWhatATextFileLeavesEmpty) {
    const std::string text = folder.write("survey.txt", "0\t0\t0\n\n1.5\t2\t\n\t2\t3\n4\t \t5\n6\t7\t8\n\n");
    const std::string table = newName("survey");
    const tabrix::LibraryUse library;
    const auto type = static_cast<int>(tabrix::TableDataType::Ascii);
    ASSERT_TRUE(tabrix::TbxlCloseTable(tabrix::TbxlRegisterTable(table.c_str(), text.c_str(), type)));

    ASSERT_EQ(luGetUnmappableTable3dPoints(table.c_str(), file, R"(CoordSys NonEarth Units "m")", 1, 2, 3, 0, "", "",
                                           65, nullptr),
              0U);
    EXPECT_THAT(PointFileReader(file).readAll(), ElementsAre(PointRecord{0, 0, 0}, PointRecord{6, 7, 8}));
}

/// They may bear another name than their table.
TEST_F(PointFileTest, NeverTakesThePlaceOfTheRows) {
    const std::string text = folder.write("survey.txt", "0\t0\t0\n6\t7\t8\n");
    const std::string table = newName("wells");
    const tabrix::LibraryUse library;
    const auto type = static_cast<int>(tabrix::TableDataType::Ascii);
    ASSERT_TRUE(tabrix::TbxlCloseTable(tabrix::TbxlRegisterTable(table.c_str(), text.c_str(), type)));
    const auto writeTo = [&](const std::string& path) {
        std::string name = path;
        return luGetUnmappableTable3dPoints(table.c_str(), name.data(), R"(CoordSys NonEarth Units "m")", 1, 2, 3, 0,
                                            "", "", 65, nullptr);
    };
    for (const std::string& own : {table, text, folder.path("Survey.TXT")}) EXPECT_EQ(writeTo(own), outOfRange) << own;
    EXPECT_EQ(writeTo(folder.path("survey.pnt")), 0U);
    EXPECT_EQ(platform::readWholeFile(text), "0\t0\t0\n6\t7\t8\n");
}

TEST_F(PointFileTest, LeavesOutWhatADbaseFileLeavesBlank) {
    std::vector<tabrix::TbxlFieldInfo> columns;
    for (const char* name : {"X", "Y", "Z"}) columns.push_back(makeFieldInfo(name, FieldType::Decimal, 6, 2));
    const std::string table = tabrix::samples::writePlainTable(
        newName("wells"), columns, {"0\t0\t0", "9.99\t9.99\t5", "3\t4\t9.99", "6\t7\t8"}, tabrix::dbaseKind);
    const std::string rows = platform::replaceExtension(table, ".DBF");
    std::string bytes = platform::readWholeFile(rows);
    for (std::size_t at = 0; (at = bytes.find("9.99")) != std::string::npos;) bytes.replace(at, 4, 4, ' ');
    platform::writeWholeFile(rows, bytes);

    ASSERT_EQ(luGetUnmappableTable3dPoints(table.c_str(), file, R"(CoordSys NonEarth Units "m")", 1, 2, 3, 0, "", "",
                                           65, nullptr),
              0U);
    EXPECT_THAT(PointFileReader(file).readAll(), ElementsAre(PointRecord{0, 0, 0}, PointRecord{6, 7, 8}));
}

TEST_F(PointFileTest, RefusesDamagedFiles) {
    ASSERT_EQ(write(wells(), 1, 0), 0U);
    const std::string bytes = platform::readWholeFile(file);
    EXPECT_EQ(statusOfReading(bytes), 0U);
    for (std::size_t size = 0; size < 698 + 60; size += 7)
        EXPECT_EQ(statusOfReading(bytes.substr(0, size)), 0x20000103U);
    for (const std::size_t offset : {9, 41, 49, 698, 734}) {
        EXPECT_EQ(statusOfReading(std::string(bytes).replace(offset, 8, 8, '\xFF')), 0x20000103U) << offset;
    }
    EXPECT_EQ(statusOfReading("X" + bytes), 0x20000104U);
}

}  // namespace
}  // namespace spatial

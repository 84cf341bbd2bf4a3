#include <sys/fsuid.h>
#include <sys/stat.h>

#include <QScopeGuard>

#include "desk/data/host_error.h"
#include "desk/data/table_failures.h"
#include "desk/tests/desk_fixture.h"
#include "gridfile/tests/test_grids.h"
#include "platform/file.h"
#include "platform/numbers.h"
#include "platform/path.h"
#include "tables/foreign_files.h"
#include "tables/records/databases/sqlite_database.h"
#include "tables/tests/error_of.h"

namespace desk {
namespace {

namespace made = tabrix::samples;
using made::rowTexts;
using testing::ElementsAre;
using testing::HasSubstr;

class Tables : public EmptyDesk {
protected:
    std::string wells(const std::string& name = "wells.tab") {
        return made::writePointTable(folder.path(name), {{0, 0, 12.5}, {10, 5, 14}, {-3, 8, 0.1}});
    }
    std::string quotedPath(const char* name) const { return hostText(folder.path(name)); }
};

TEST_F(Tables, DescribeThemselvesAndLeaveTheirFilesFree) {
    const std::string path = wells();
    ASSERT_EQ(open(path), "wells");
    run("Set CoordSys Table wells");
    const std::pair<std::string, std::string> cases[] = {
        {"TableInfo(1,3)", "1"},
        {R"(TableInfo("WELLS",4))", "1"},
        {"TableInfo(wells,5)", "T"},
        {"TableInfo(wells,6)", "F"},
        {"TableInfo(wells,8)", "3"},
        {"TableInfo(wells,9)", "F"},
        {"TableInfo(wells,19)", path},
        {"TableInfo(wells,20)", "-3"},
        {"TableInfo(wells,23)", "8"},
        {"columninfo (wells,Col1,1)", "Value"},
        {"ColumnInfo(0,value,2)", "1"},
        {R"(ColumnInfo("wells","Col"+Str$(1),3))", "8"},
        {"pathtoDirectory$(tableinfo(wells, 19))", folder.path()},
    };
    for (const auto& [expression, value] : cases) EXPECT_EQ(eval(expression), value) << expression;
    run("Set " + eval("TableInfo(wells,29)"));
    EXPECT_TRUE(tabrix::Table::open(path, tabrix::updateMode).isWritable());
}

TEST_F(Tables, AFailureNamesTheUsersFileAndItsCause) {
    const auto refusalOf = [this](const std::string& statement) {
        EXPECT_FALSE(host.tryRun(statement)) << statement;
        return host.lastErrorMessage();
    };
    wells("nodat.tab");
    platform::removeFile(folder.path("nodat.DAT"));
    EXPECT_EQ(refusalOf("Open Table " + quotedPath("nodat.tab")),
              R"("nodat.tab" cannot be opened. Its file "nodat.DAT" is missing.)");
    platform::writeWholeFile(folder.path("torn.tab"), "!table\n!version 300\nDefinition Table\n  Type NATIVE Fields x");
    EXPECT_EQ(refusalOf("Open Table " + quotedPath("torn.tab")),
              R"("torn.tab" cannot be opened. Its .tab file is damaged, or describes no table.)");
    platform::writeWholeFile(folder.path("notes.tab"), "not a table at all\n");
    EXPECT_EQ(refusalOf("Open Table " + quotedPath("notes.tab")),
              R"("notes.tab" cannot be opened. Its .tab file is damaged, or describes no table.)");

    open(wells());
    platform::writeWholeFile(folder.path("survey.dat"), "1 2 3\n4 5 6\n");
    EXPECT_EQ(refusalOf("Commit Table wells As " + quotedPath("survey.tab")),
              R"("survey.tab" cannot be saved. "survey.dat" stands in its place and belongs to something else. )"
              "Move that file, or choose another name.");
    EXPECT_EQ(folder.read("survey.dat"), "1 2 3\n4 5 6\n");
    const harness::FileSizeLimit fullDisk(20);
    EXPECT_EQ(refusalOf("Commit Table wells As " + quotedPath("copy.tab")),
              R"("copy.tab" cannot be saved. The disk is full.)");
}

TEST_F(Tables, NamesakesGetANumberAndAFileOpensOnlyOnce) {
    platform::makeFolders(folder.path("old"));
    const std::string first = wells();
    open(first);
    EXPECT_EQ(open(wells("old/wells.tab")), "wells_2");
    EXPECT_EQ(open(first), "wells");
    EXPECT_EQ(eval("NumTables()"), "2");
}

TEST_F(Tables, ASelectionIsCopiedByWayOfAQuery) {
    open(made::writeShapeTable(folder.path("lots.tab"),
                               {{made::Shape::region({made::rectangleRing(0, 0, 4, 4)}), 1, "a"},
                                {made::Shape::region({made::rectangleRing(5, 5, 9, 9)}), 2, "b \"c\""}}));
    run("Select * From lots Where RowID = 2");
    EXPECT_EQ(eval("SelectionInfo(3)"), "1");
    EXPECT_EQ(eval("SelectionInfo(2)"), "Query1");
    EXPECT_EQ(eval("TableInfo(Query1,8)"), "1");
    EXPECT_EQ(eval("NumTables()"), "1");
    EXPECT_EQ(eval("TableInfo(Selection,3)"), "2");
    run("Set Progressbars off  select col2,col1,col1 from Selection into luQuery noselect Drop Table luQuery");
    run("select col2,col1 from Selection into luQuery noselect Commit Table luQuery as " + quotedPath("copy.tmp") +
        " set progressbars on Drop Table luQuery Close Table (selectionInfo(2))");

    EXPECT_EQ(eval("NumTables()"), "1");
    EXPECT_EQ(eval("SelectionInfo(3)"), "1");
    EXPECT_THAT(rowTexts(folder.path("copy.tab")), ElementsAre("\"b \"\"c\"\"\"\t2"));
    EXPECT_EQ(rowTexts(folder.path("lots.tab")).size(), 2U);
    run("Open Table " + quotedPath("copy.tab") + " Fetch first from copy Set CoordSys Table copy");
    EXPECT_EQ(eval("str$(copy.obj)"), "Region");
    EXPECT_EQ(eval("ObjectInfo(copy.obj,21)"), "1");
    EXPECT_EQ(eval("ObjectInfo(copy.obj,22)"), "5");
    EXPECT_EQ(eval("ObjectNodeX(copy.obj,1,5)"), "5");
}

TEST_F(Tables, AToolThatSelectsInATableOfItsOwnLeavesTheUsersSelection) {
    open(wells());
    run("Select * From wells Where RowID = 2");
    open(made::writeShapeTable(folder.path("bands.tab"),
                               {{made::Shape::region({made::rectangleRing(0, 0, 4, 4)}), 1, "a"}}));
    run("Select * From bands Objects Snap From Selection Commit Table bands Close Table bands");
    ASSERT_EQ(eval("SelectionInfo(3)"), "1");
    EXPECT_EQ(desk.session.tables.selection()->base()->name(), "wells");
    run("Close Table wells");
    EXPECT_EQ(eval("SelectionInfo(3)"), "0");
}

TEST_F(Tables, ASelectionThatTheUserHasGivenUpStaysGone) {
    open(wells());
    open(made::writePointTable(folder.path("tanks.tab"), {{1, 1, 1}, {2, 2, 2}}));
    for (const char* name : {"wells", "tanks"}) desk.session.tables.select(desk.session.tables.byName(name), {1});
    run("Close Table tanks");
    EXPECT_EQ(eval("SelectionInfo(3)"), "0");
}

TEST_F(Tables, ASelectedObjectIsFoundAgainByItsPlace) {
    const std::string path = made::writePointTable(folder.path("tanks.tab"), {{1, 1, 5}, {2, 2, 5}, {3, 3, 5}});
    open(path);
    run("Select * From tanks Where RowID = 2");
    const auto selectedAmong = [&](const std::vector<made::PointRow>& rows) {
        made::writePointTable(path, rows);
        desk.session.tables.followAll();
        const TableRef& selection = desk.session.tables.selection();
        return selection ? selection->shownPart().rows : std::vector<int>();
    };
    EXPECT_THAT(selectedAmong({{1, 1, 5}, {2, 2, 8.25}, {3, 3, 5}}), ElementsAre(2)) << "with another value";
    EXPECT_THAT(selectedAmong({{2, 2, 8.25}, {3, 3, 8.25}}), ElementsAre(1)) << "with another number";
    EXPECT_THAT(selectedAmong({{3, 3, 8.25}}), testing::IsEmpty()) << "gone";
}

TEST_F(Tables, AWindowOnSelectedRowsStaysAsLongAsTheyAreInPlace) {
    const std::string path = folder.path("tanks.tab");
    const auto windowsOn = [&](const std::vector<made::PointRow>& rows) {
        made::writePointTable(path, rows);
        desk.session.tables.followAll();
        QCoreApplication::processEvents();
        return desk.session.windows.all().size();
    };
    showActive(desk.window);
    for (const char* windows :
         {"Browse * From Selection Map From Selection", "Map From Selection Browse * From Selection"}) {
        made::writePointTable(path, {{1, 1, 5}, {2, 2, 5}, {3, 3, 5}});
        host.openAndMap(path);
        run("Select * From tanks Where RowID = 3 " + std::string(windows));
        run("Select * From tanks Where RowID = 1");
        EXPECT_EQ(windowsOn({{1, 1, 5}, {2, 2, 5}, {3, 3, 8.25}, {4, 4, 5}}), 3U) << windows;
        EXPECT_EQ(windowsOn({{1, 1, 5}, {3, 3, 8.25}}), 1U) << windows;
        run("Close Table tanks");
    }
}

TEST_F(Tables, ACopyLacksTheNumbersThatAnotherProgramHasLeftOut) {
    open(tabrix::defineForeignFile(folder.write("wells.csv", "id,depth\n1,\n,2.5\n3,0\n")).tabPath);
    EXPECT_EQ(desk.session.tables.byName("wells")->column(1).text(2), "");
    run("Commit Table wells As " + quotedPath("copy.tab"));
    tabrix::Table copy = tabrix::Table::open(folder.path("copy.tab"));
    std::string numbers;
    for (int row = 1; row <= 3; ++row) {
        ASSERT_TRUE(copy.fetch(row));
        for (const int field : {1, 2}) numbers += copy.number(field) ? platform::formatExact(*copy.number(field)) : "-";
    }
    EXPECT_EQ(numbers, "1--2.530");
}

TEST_F(Tables, TextsOfOtherCountriesKeepTheirNumbersAndLetters) {
    const std::tuple<std::string, std::string, std::string, std::string> cases[] = {
        {"Ort;Höhe\nKöln;1,5\n", "Höhe", "Köln", "1.5"},
        {"Miejsce;Wysokość\nŁódź;1,5\n", "Wysokość", "Łódź", "1.5"},
        {"Место\tВысота\nМосква\t10,25\n", "Высота", "Москва", "10.25"},
        {"\xEF\xBB\xBFΤόπος,Ύψος\nΑθήνα,7.5\n", "Ύψος", "Αθήνα", "7.5"},
        {"場所,高さ\n東京,3\n", "高さ", "東京", "3"},
    };
    for (const auto& [text, title, place, height] : cases) {
        const tabrix::ForeignDefinition definition = tabrix::defineForeignFile(folder.write("places.csv", text));
        open(definition.tabPath);
        run("Commit Table places As " + quotedPath("copy.tab") + " Close Table places");
        open(folder.path("copy.tab"));
        const TableRef copy = desk.session.tables.byName("copy");
        EXPECT_EQ(copy->column(1).text(1) + ' ' + copy->column(2).name() + ' ' + copy->column(2).text(1),
                  place + ' ' + title + ' ' + height);
        EXPECT_FALSE(definition.lacksLetters);
        run("Close Table copy");
        platform::removeFile(platform::resolvePath(folder.path("places.tab")));
    }
    const std::string mixed = folder.write("mixed.csv", "Łódź,Москва,Αθήνα\n");
    EXPECT_TRUE(tabrix::defineForeignFile(mixed).lacksLetters);
    EXPECT_TRUE(tabrix::defineForeignFile(mixed).lacksLetters) << "of a text that has a definition";
}

TEST_F(Tables, DatabasesOfOtherCountriesKeepTheirLetters) {
    const std::pair<std::string, std::string> cases[] = {
        {"Höhen", "Köln"}, {"Ύψη", "Αθήνα"}, {"Высоты", "Москва"}, {"Towns", "Łódź"}};
    for (const auto& [name, place] : cases) {
        const std::string path = folder.path("places.mdb");
        {
            tabrix::SqliteDatabase database(path, true);
            database.run("CREATE TABLE \"" + name + "\" (id INTEGER PRIMARY KEY, \"" + name + "\" VARCHAR(20))");
            database.run("INSERT INTO \"" + name + "\" VALUES (1, 'Bonn'), (2, '" + place + "')");
        }
        const tabrix::ForeignDefinition definition = tabrix::defineForeignFile(path, name);
        EXPECT_FALSE(definition.lacksLetters);
        EXPECT_EQ(tabrix::findDefinition(path, name), definition.tabPath);
        open(definition.tabPath);
        const TableRef table = desk.session.tables.byNumber(0);
        EXPECT_EQ(table->column(2).name() + ' ' + table->column(2).text(2), name + ' ' + place);
        run("Close Table TableInfo(0,1)");
        for (const std::string& file : folder.names()) platform::removeFile(folder.path(file));
    }
}

TEST_F(Tables, ATextKeepsLettersThatComeLater) {
    const std::string path = folder.write("places.csv", "place,depth\nBonn,1\n");
    const std::string tabPath = tabrix::defineForeignFile(path).tabPath;
    std::string definition = folder.read("places.TAB");
    definition.replace(definition.find("depth Smallint"), 5, "Level");
    folder.write("places.TAB", definition);
    folder.write("places.csv", "place,depth\nBonn,1\nŁódź,2\n");
    open(tabrix::defineForeignFile(path).tabPath);
    const TableRef table = desk.session.tables.byName("places");
    EXPECT_EQ(table->column(1).text(2) + ' ' + table->column(2).name(), "Łódź Level");
}

TEST_F(Tables, ATextWithAnotherDelimiterIsReadAnew) {
    const std::string path = folder.path("wells.csv");
    const std::pair<const char*, int> cases[] = {
        {"Wells of the north\nid,depth\n1,2\n3,4\n", 2},
        {"id;depth;name\n1;2,5;a\n", 3},
        {"id\tdepth\n1\t2\n", 2},
        {"Street\nMain street\nHigh street\n", 1},
        {"id,depth,remark\n1,2,dry; sandy\n3,4,wet; clay\n", 3},
    };
    for (const auto& [text, columnCount] : cases) {
        folder.write("wells.csv", text);
        open(tabrix::defineForeignFile(path).tabPath);
        EXPECT_EQ(eval("TableInfo(0,4)"), std::to_string(columnCount)) << text;
        run("Close Table TableInfo(0,1)");
    }
    EXPECT_THAT(folder.names(), ElementsAre("wells.TAB", "wells.csv"));
}

/// Another program may be about to fill it.
TEST_F(Tables, ATextThatHasBeenEmptiedIsRefused) {
    const std::string path = folder.write("wells.csv", "id,depth\n1,2\n");
    tabrix::defineForeignFile(path);
    folder.write("wells.csv", "");
    EXPECT_THROW(desk.window.commands().openAndShow(path), HostError);
}

TEST_F(Tables, AFileOpensThatACutOffSaveHasPutAside) {
    folder.write("wells.~old.csv", "id,depth\n1,2\n");
    folder.write("wells.~set", std::string("0+wells.csv\0", 12));
    desk.window.commands().openAndShow(folder.path("wells.csv"));
    EXPECT_EQ(eval("TableInfo(wells,8)"), "1");
}

TEST_F(Tables, AFileThatMayNotBeReadIsNamed) {
    const std::string path = folder.write("wells.csv", "id,depth\n1,2\n");
    ASSERT_EQ(chmod(path.c_str(), 0), 0);
    constexpr uid_t nobody = 65534;
    const int owner = setfsuid(nobody);  // root may read all
    const auto restore = qScopeGuard([owner] { setfsuid(owner); });
    const auto failure = tabrix::failureOf([&] { tabrix::defineForeignFile(path); });
    ASSERT_TRUE(failure);
    EXPECT_EQ(reasonOf(*failure), R"(Its file "wells.csv" may not be read.)");
}

TEST_F(Tables, AFileWhoseFolderMayNotBeWrittenIsToBeCopied) {
    const std::string path = folder.path("wells.tab");
    const auto cause = tabrix::FileCause::of(platform::FileError(platform::FileStep::Open, EACCES, path));
    const tabrix::TableError failure(tabrix::error::definitionNotWritten, path, cause);
    EXPECT_THAT(refusal("wells.csv", "opened", failure).what(),
                testing::EndsWith("write-protected. Copy it into a folder of your own."));
    EXPECT_THAT(refusal("wells.csv", "saved", failure).what(), testing::EndsWith("write-protected."));
}

TEST_F(Tables, ATextThatGotOrLostItsTitlesKeepsItsFirstRow) {
    const std::pair<const char*, const char*> cases[] = {{"x;depth\n1;2,5\n3;4\n", "x=1 depth=2.5"},
                                                         {"1;2,5\n3;4\n", "_COL1=1 _COL2=2.5"},
                                                         {"2023;2024\n1;2,5\n", "_COL1=2023 _COL2=2024"},
                                                         {"x;depth\n7;8\n", "x=7 depth=8"}};
    for (const auto& [text, firstRow] : cases) {
        open(tabrix::defineForeignFile(folder.write("wells.csv", text)).tabPath);
        const TableRef table = desk.session.tables.byName("wells");
        EXPECT_EQ(table->column(1).name() + '=' + table->column(1).text(1) + ' ' + table->column(2).name() + '=' +
                      table->column(2).text(1),
                  firstRow);
        run("Close Table wells");
    }
}

TEST_F(Tables, ACopyIsReprojected) {
    open(made::writePointTable(folder.path("city.tab"), {{9, 0, 1}}, made::longLatClause));
    run("Commit Table city as " + quotedPath("utm.tmp") +
        R"( CoordSys Earth Projection 8, 104, "m", 9, 0, 0.9996, 500000, 0 set progressbars on)");
    run("Open Table " + quotedPath("utm.tab") + " Set CoordSys Table utm");
    EXPECT_NEAR(host.evalReal("TableInfo(utm,20)"), 500000, 0.05);
    EXPECT_FALSE(host.tryRun("Commit Table city as " + quotedPath("utm.tab"))) << "an open table is not replaced";
}

TEST_F(Tables, ANewColumnIsInTheFileAtOnceAndAllElseStays) {
    const std::string path = wells();
    tabrix::Table before = tabrix::Table::open(path, tabrix::updateMode);
    tabrix::checkResult(tabrix::TbxlCreateFieldIndex(before.handle(), 1));
    tabrix::checkResult(tabrix::TbxlSetMetadataValue(before.handle(), "\\Survey", "1998"));
    tabrix::checkResult(tabrix::TbxlSaveMetadata(before.handle()));
    before.close();

    open(path);
    run(R"(Alter Table "wells" (Add Depth Integer) Alter Table wells ( add Note Char(100) ) Interactive)");
    EXPECT_FALSE(host.tryRun("Alter Table wells (Add depth Float)"));
    EXPECT_EQ(eval("TableInfo(wells,4) & TableInfo(wells,9)"), "3F");
    run("Close Table wells");

    EXPECT_THAT(rowTexts(path), ElementsAre("12.5\t0\t\"\"", "14\t0\t\"\"", "0.1\t0\t\"\""));
    tabrix::Table after = tabrix::Table::open(path);
    EXPECT_NE(after.fields()[0].indexed, 0);
    ASSERT_TRUE(after.fetch(2));
    EXPECT_EQ(after.object().point.position, (Point{10, 5}));
    char survey[8] = {};
    tabrix::TbxlGetMetadataValue(after.handle(), "\\Survey", survey, sizeof survey);
    EXPECT_STREQ(survey, "1998");
}

TEST_F(Tables, AQueryOutlivesANewColumnUnlessOthersHaveChangedTheFile) {
    const std::string path = wells();
    open(path);
    run("Select * From wells Where RowID = 2 Into deep Noselect Alter Table wells (Add Depth Float)");
    EXPECT_EQ(eval("TableInfo(deep,8)"), "1");
    tabrix::Table::open(path, tabrix::updateMode).insertRow({15, 7});
    run("Alter Table wells (Add Note Char(9))");
    EXPECT_THAT(rowTexts(path), testing::SizeIs(4));
    EXPECT_FALSE(host.tryRun("Close Table deep"));
}

TEST_F(Tables, AFullDiskChangesNeitherFileNorTable) {
    const std::string path =
        made::writePointTable(folder.path("many.tab"), std::vector<made::PointRow>(2000, {1, 2, 3}));
    open(path);
    const std::vector<std::string> names = folder.names();
    {
        const harness::FileSizeLimit limit(10'000);
        EXPECT_FALSE(host.tryRun("Alter Table many (Add Depth Float)"));
    }
    EXPECT_EQ(eval("TableInfo(many,4)"), "1");
    EXPECT_EQ(folder.names(), names);
    EXPECT_EQ(rowTexts(path), std::vector<std::string>(2000, "3"));
}

TEST_F(Tables, ReadOnlyOnesRefuseChanges) {
    platform::setReadOnly(wells(), true);
    open(folder.path("wells.tab"));
    EXPECT_EQ(eval("TableInfo(0,6)"), "T");
    EXPECT_FALSE(host.tryRun("Alter Table wells (Add Depth Float)"));
    EXPECT_FALSE(host.tryRun("Insert Into wells Values (1)"));
}

TEST_F(Tables, EditsAreSavedDroppedOrAskedAbout) {
    const std::string path = wells();
    const std::string edit = "Open Table " + hostText(path) + " Insert Into wells Values (7) ";
    run(edit + "Close Table wells");
    EXPECT_EQ(rowTexts(path).size(), 3U);

    user.willAnswer(ModalResult::Cancel);
    EXPECT_FALSE(host.tryRun(edit + "Close Table wells Interactive"));
    EXPECT_EQ(eval("TableInfo(wells,8) & TableInfo(wells,9)"), "4T");
    user.willAnswer(ModalResult::Yes);
    run(R"(Close Table "wells" Interactive)");
    EXPECT_EQ(rowTexts(path).back(), "7");
    EXPECT_EQ(user.takeMessages().size(), 2U);
}

TEST_F(Tables, ACaptureIsMadeSavedAndDropped) {
    run(R"(Create Table "luCapture" ( X Float, Y Float, C char(5)) File TempFileName$(""))");
    const std::string temporary = eval("TableInfo(0,19)");
    run(R"(Insert into "luCapture" Values (deformatNumber$("0.1"), -2, "Wäldchen") Browse * From "luCapture")");
    run(R"(Commit table "luCapture" as )" + quotedPath("kept.tab") + R"( Type Native Drop Table "luCapture")");
    EXPECT_THAT(rowTexts(folder.path("kept.tab")), ElementsAre("0.1\t-2\t\"W\xE4ldc\""));
    EXPECT_THAT(platform::findFiles(platform::replaceExtension(temporary, ".*")), testing::IsEmpty());
    EXPECT_EQ(eval("NumTables() & FrontWindow()"), "00");
}

TEST_F(Tables, SnappingJoinsLooseNodesAndLeavesAnExactTilingAlone) {
    constexpr double step = 0.001;
    const auto strip = [](double left, double right) {
        return made::ShapeRow{made::Shape::region({made::rectangleRing(left, 0, right, 9)})};
    };
    open(made::writeShapeTable(folder.path("tiles.tab"), {strip(0, 5), strip(5, 5 + step), strip(5 + step, 9)}));
    run("Select * From tiles Objects Snap From Selection");
    EXPECT_EQ(eval("TableInfo(tiles,9)"), "F");
    run("Commit Table tiles Pack Table tiles Data Graphic Close Table tiles");

    open(made::writeShapeTable(folder.path("gap.tab"), {strip(0, 5), strip(5 + step, 9)}));
    run("Select * From gap Objects Snap From Selection Commit Table gap Set CoordSys Table gap Fetch Rec 2 From gap");
    EXPECT_EQ(eval("ObjectGeography(gap.obj, 1)"), "5");
}

TEST_F(Tables, SnappingFindsThePairsThatASlowSearchFinds) {
    constexpr double step = 0.001;
    std::mt19937 random;
    std::vector<made::ShapeRow> lines;
    for (int line = 0; line < 300; ++line) {
        std::vector<tabrix::TbxlPoint> points;
        for (int point = 0; point < 9; ++point) points.push_back({random() % 150 * step, random() % 150 * step});
        lines.push_back({made::Shape::polyline({points})});
    }
    open(made::writeShapeTable(folder.path("cloud.tab"), lines));
    const TableRef table = desk.session.tables.byName("cloud");
    const ObjectSet before = *table->contents().objects;
    run("Select * From cloud Objects Snap From Selection");

    struct Node {
        int row;
        std::size_t index;
        geo::IntPoint place;
    };
    std::vector<Node> nodes;
    for (int row = 1; row <= 300; ++row)
        for (std::size_t i = 0; i < 9; ++i) nodes.push_back({row, i, before.figureAt(row).points[i]});
    const auto near = [&](const Node& node, int steps) {
        std::vector<const Node*> found;
        for (const Node& other : nodes)
            if (&other != &node && std::abs(other.place.x - node.place.x) <= steps &&
                std::abs(other.place.y - node.place.y) <= steps)
                found.push_back(&other);
        return found;
    };
    std::erase_if(nodes,
                  [&, all = nodes](const Node& node) { return std::ranges::count(all, node.place, &Node::place) > 1; });
    int moved = 0;
    for (const Node& node : nodes) {
        const std::vector<const Node*> partners = near(node, 1);
        const bool moves = partners.size() == 1 && near(*partners[0], 1).size() == 1 && partners[0]->row < node.row;
        const geo::IntPoint expected = moves ? partners[0]->place : node.place;
        ASSERT_TRUE(table->contents().objects->figureAt(node.row).points[node.index] == expected) << node.row;
        moved += moves;
    }
    EXPECT_GT(moved, 20);
}

TEST_F(Tables, InterchangeFilesAreImported) {
    const std::string head =
        "Version 300\r\nCharset \"WindowsLatin1\"\r\nDelimiter \",\"\r\n"
        "CoordSys NonEarth Units \"m\"Bounds (0, 0) (10, 10)\r\nColumns 2\r\n Seen Char(9)\r\n Z Float\r\nData\r\n\r\n";
    folder.write(
        "sight.kvf",
        head + "Line 0 -1 3 3\r\nPen (2,2,255)\r\nPoint 1e0 2\r\nRegion 1\r\n 4\r\n0 0\r\n1 0\r\n1 1\r\n0 0\r\n");
    folder.write("sight.kvd", "\"a, \"\"b\"\"\",1.5\r\nc,-2\r\n,3\r\n");
    run("Import " + quotedPath("sight.kvf") + " Fetch Rec 1 From sight Set CoordSys Table sight");
    EXPECT_THAT(rowTexts(folder.path("sight.tab")), ElementsAre("\"a, \"\"b\"\"\"\t1.5", "\"c\"\t-2", "\"\"\t3"));
    EXPECT_NEAR(host.evalReal(R"(ObjectLen(sight.obj, "cm"))"), 500, 1e-4);
    EXPECT_EQ(eval("ObjectInfo(sight.obj, 2)"), "Pen (2, 2, 255)");

    std::string wide = "Version 300\nColumns 16\n";
    for (int column = 1; column <= 16; ++column) wide += "C" + std::to_string(column) + " Char(254)\n";
    folder.write("wide.kvf", wide + "Data\n\nPoint 1 2\n");
    folder.write("wide.kvd", "a\n");
    EXPECT_FALSE(host.tryRun("Import " + quotedPath("wide.kvf")));
    EXPECT_THAT(host.lastErrorMessage(), HasSubstr("rows are too long"));

    folder.write("cut.kvf", head + "Pline 2000000000\r\n0 0\r\n");
    EXPECT_FALSE(host.tryRun("Import " + quotedPath("cut.kvf")));
    EXPECT_THAT(host.lastErrorMessage(), HasSubstr("cut.kvf, line 12"));
}

TEST_F(Tables, TheMetadataOfAGridAreWalkedAndChanged) {
    open(testgrids::makeGrid(folder.path("dem.tab"), {{1, 2}, {3, 4}}));
    const auto walk = [&] {
        std::map<std::string, std::string> found;
        run(R"(Dim i as integer Dim k as string Dim v as string Metadata Table TableInfo(1,1 ) SetTraverse "\" Hierarchical Into ID i)");
        while (run("metadata Traverse i next into key k into Value v"), !eval("k").empty())
            found[eval("k")] = eval("v");
        run("MetaData traverse i Destroy unDim i unDim k unDim v");
        return found;
    };
    const auto before = walk();
    EXPECT_TRUE(before.contains("\\Lu\\Grid"));
    run(R"(Metadata Table dem SetKey "\Maker" to "old" Metadata Table dem SetKey "\maker" to "Jörg ""J"" K")");
    EXPECT_EQ(walk()["\\Maker"], "Jörg \"J\" K");
    std::string table = folder.read("dem.tab");
    folder.write("dem.tab", table.replace(table.find("J\xF6rg"), 4, "Jörg"));
    EXPECT_EQ(walk()["\\Maker"], "Jörg \"J\" K") << "as names of files stand there";
    folder.write("dem.tab", table.replace(table.find("\\Maker"), 6, "\\Mäker"));
    const auto entries = walk();
    const auto maker = std::ranges::find(entries, "Jörg \"J\" K", [](const auto& entry) { return entry.second; });
    ASSERT_NE(maker, entries.end());
    run("Metadata Table dem DropKey " + hostText(maker->first));
    EXPECT_EQ(walk(), before) << "another program's key is changed by what is told of it";
}

TEST_F(Tables, ADamagedGridIsRefusedAndNotListed) {
    testgrids::makeGrid(folder.path("dem.tab"), {{1, 2}, {3, 4}});
    folder.write("dem.grd", "not a grid");
    EXPECT_FALSE(host.tryRun("Open Table " + quotedPath("dem.tab")));
    EXPECT_THAT(host.lastErrorMessage(), HasSubstr("dem.grd\" is not a grid"));
    EXPECT_EQ(eval("NumTables()"), "0");
}

}  // namespace
}  // namespace desk

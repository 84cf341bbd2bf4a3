/*
 * Checks what opening a table makes of its files: handles, modes, read-only marks, moved, cut or
 * damaged data, and definitions older than their data. The tests write a small table, change its
 * text, bytes or modification times, open it again and compare rows, error codes or file contents.
 * Times matter as much as bytes, because a definition older than its data file counts as stale and
 * may be rewritten. The last tests look beneath the handles, at query cursors and the accesses
 * they hold.
 */
#include "harness/scratch_in_memory.h"
#include "tables/table/query_cursor.h"
#include "tables/table/table_slots.h"
#include "tables/tests/table_fixture.h"

namespace tabrix {
namespace {

using samples::rowTexts;
using testing::ElementsAre;
using testing::HasSubstr;

class Opening : harness::ScratchInMemory, public TableFixture {};

TEST_F(Opening, ATableIsOpenOnceUnderTheFirstFreeHandle) {
    std::vector<Table> tables;
    for (int number = 1; number <= 11; ++number) {
        tables.push_back(Table::create(folder.path("t" + std::to_string(number) + ".TAB"), {nameAndValue()}));
        EXPECT_EQ(tables.back().handle(), number);
    }
    // The other case and the "./" must not hide that this file is already open.
    EXPECT_EQ(errorOf([&] { Table::open(folder.path("./T3.tab")); }), 362);
    EXPECT_EQ(tables[2].insertRow({"a"}), 1);
    tables[2].close();
    // Handles 1, 2 and 4 to 11 are still taken, so the first free one is 3 and not 12.
    EXPECT_EQ(Table::open(folder.path("./T3.tab")).handle(), 3);
}

TEST_F(Opening, InAnUnknownModeTouchesNothing) {
    const std::string path = writeTable("t.TAB");
    const auto before = contents();
    for (const int mode : {0, 3}) EXPECT_EQ(errorOf(TbxlOpenTable(path.c_str(), mode)), 644);
    EXPECT_EQ(contents(), before);
}

// With each mark, opening for update must succeed but give a table that can be read and not
// written. Of the two version lines, one that says 1100 is enough, whichever it is.
TEST_F(Opening, ATableThatMayNotBeChangedIsOpenForReading) {
    const std::pair<const char*, const char*> marks[] = {
        {"Float ;\r\n", "Float ;\r\nReadOnly\r\n"},
        {"Float ;\r\n", "Float ;\r\nReadOnly\r\nbegin_metadata\r\n\"\\IsReadOnly\" = \"TRUE\"\r\nend_metadata\r\n"},
        {"\r\n\r\n", "\r\n!readentire_version 450\r\n!edit_version 1100\r\n"},
        {"\r\n\r\n", "\r\n!edit_version 300\r\n!readentire_version 1100\r\n"},
        {"NATIVE", "WFS"},
    };
    for (const auto& [from, to] : marks) {
        const std::string path = writeTable("t.TAB");
        replaceIn("t.TAB", from, to);
        Table table = Table::open(path, updateMode);
        EXPECT_EQ(readText(table.handle(), 2), "\"b\"\t2");
        EXPECT_EQ(errorOf([&] { table.insertRow({}); }), 891) << to;
    }
}

// A read-only definition still lets the table open for update, but the calls that would rewrite or
// delete it fail.
TEST_F(Opening, ReadOnlyFilesAreReadAndNeverChanged) {
    const std::string path = writeTable("t.TAB");
    const auto before = contents();
    platform::setReadOnly(path, true);
    Table table = Table::open(path, updateMode);
    EXPECT_EQ(errorOf(TbxlSaveMetadata(table.handle())), 825);
    EXPECT_EQ(errorOf(TbxlCreateFieldIndex(table.handle(), 1)), 825);
    EXPECT_EQ(errorOf(TbxlDeleteTable(table.handle())), 864);
    table.close();

    // With the data file read-only as well, opening for update fails by itself, while reading
    // still works.
    platform::setReadOnly(folder.path("t.DAT"), true);
    EXPECT_EQ(errorOf(TbxlOpenTable(path.c_str(), updateMode)), 825);
    EXPECT_EQ(rowTexts(path).size(), 3U);
    EXPECT_EQ(errorOf([&] { writeTable("t.TAB"); }), 825);
    EXPECT_EQ(contents(), before);
}

TEST_F(Opening, TheDataFileIsFoundAsOtherMachinesNameIt) {
    const std::string path = writeTable("t.TAB");
    const std::string definition = folder.read("t.TAB");
    folder.write("Sub/K\xC3\xB6ln.DAT", folder.read("t.DAT"));
    // The first two names spell the umlaut with one byte and with two bytes of UTF-8. The last two
    // name folders that are not there, so the data has to come from t.DAT beside the definition.
    for (const char* name : {"sub\\K\xF6ln.dat", "Sub/K\xC3\xB6ln.DAT", "C:\\maps\\t.dat", "\\gone\\T.DAT"}) {
        folder.write("t.TAB", definition + "File \"" + name + '"');
        EXPECT_EQ(rowTexts(path).size(), 3U) << name;
    }
}

TEST_F(Opening, DataCutAnywhereGivesItsRowsOrAMessageWithTheFile) {
    for (const auto& [kind, dataName] : {std::pair{nativeKind, "t.DAT"}, {dbaseKind, "t.DBF"}}) {
        const std::string path = writeTable("t.TAB", kind);
        const std::string whole = folder.read(dataName);
        const std::vector<std::string> allRows = rowTexts(path);
        for (std::size_t length = 0; length < whole.size(); ++length) {
            // The old time keeps the definition from being stale, so that the cut alone decides
            // the outcome.
            setModTime(folder.write(dataName, whole.substr(0, length)), 1000);
            try {
                const std::vector<std::string> rows = rowTexts(path);
                // Compares as many rows as the cut file gave, so fewer rows pass, even none, if
                // they are the first ones unchanged.
                EXPECT_TRUE(std::equal(rows.begin(), rows.end(), allRows.begin())) << length;
            } catch (const TableError& failure) {
                EXPECT_THAT(failure.what(), HasSubstr(dataName)) << length;
            }
        }
    }
}

TEST_F(Opening, ADefinitionKeepsItsOwnCharacterSet) {
    const std::string name = "\xD7\xE8\xF1\xEB\xEE";
    const std::string path = folder.path("t.TAB");
    Table table = Table::create(
        path, {.fields = {makeFieldInfo(name, FieldType::Char, 9)}, .charset = CharsetId::WindowsCyrillic});
    table.insertRow({name});
    table.close();

    table = Table::open(path, updateMode);
    EXPECT_STREQ(table.fields()[0].name, "_____");
    ASSERT_TRUE(TbxlCreateFieldIndex(table.handle(), 1));
    // The index makes the definition be rewritten. It must get the five original bytes of the name
    // and not the five underscores shown above, or the name would be lost.
    EXPECT_THAT(folder.read("t.TAB"), HasSubstr(name + " Char (9) Index 1 ;"));
    table.useOwnCharset();
    EXPECT_EQ(table.findField(name), 1);
    EXPECT_EQ(readText(table.handle(), 1), '"' + name + '"');
}

class StaleDefinition : public TableFixture {
protected:
    // The path member is initialised before this body runs, so the table is already written. The
    // note and the index are what later openings have to carry over.
    StaleDefinition() {
        Table table = Table::open(path, updateMode);
        TbxlSetMetadataValue(table.handle(), "\\Note", "kept");
        TbxlCreateFieldIndex(table.handle(), 1);
    }

    /// Another program writes the data file.
    void overwriteData(std::vector<TbxlFieldInfo> fields, const std::vector<std::string>& rows) {
        samples::writePlainTable(folder.path("other.TAB"), std::move(fields), rows, dbaseKind);
        // Just the data file is replaced, and 2000 against 1000 makes it newer than the
        // definition.
        setModTime(folder.write("t.DBF", folder.read("other.DBF")), 2000);
        setModTime(path, 1000);
    }

    const std::string path = writeTable("t.TAB", dbaseKind);
};

TEST_F(StaleDefinition, TheLibrarysOwnRowsMakeNone) {
    Table table = Table::open(path, updateMode);
    // Set back before the insert, so that equal times at the end show that the library has brought
    // the definition up to date.
    setModTime(path, 1000);
    table.insertRow({"c"});
    table.close();
    EXPECT_EQ(platform::modTime(path), platform::modTime(folder.path("t.DBF")));
}

TEST_F(StaleDefinition, ThatStillFitsStaysAndGetsNewIndexes) {
    const std::string definition = folder.read("t.TAB");
    overwriteData(nameAndValue(), {"x", "a", "y"});
    // The old index has "a" in rows 1 and 3, but now it is in row 2 alone. The first opening must
    // rebuild the index, and the second must find it in order.
    for (int opening = 0; opening < 2; ++opening)
        EXPECT_THAT(rowsWithKey(Table::open(path).handle(), 1, "a"), ElementsAre(2));
    EXPECT_EQ(folder.read("t.TAB"), definition);
    EXPECT_EQ(platform::modTime(path), platform::modTime(folder.path("t.DBF")));
}

// The name field moves to second place and grows to 30. Its index follows it, the old spelling
// Name wins over NAME, and the note survives. The Integer comes back as Decimal (11, 0), as the
// data file keeps it 11 characters wide.
TEST_F(StaleDefinition, ThatNoLongerFitsIsMadeAnew) {
    overwriteData({makeFieldInfo("Id", FieldType::Integer), makeFieldInfo("NAME", FieldType::Char, 30)},
                  {"1\tx", "2\ta"});
    const Table table = Table::open(path);
    EXPECT_THAT(folder.read("t.TAB"), HasSubstr("Id Decimal (11, 0) ;\r\n    Name Char (30) Index"));
    EXPECT_THAT(rowsWithKey(table.handle(), 2, "a"), ElementsAre(2));
    EXPECT_EQ(metadataValue(table.handle(), "\\Note"), "kept");
}

// Newer data alone is no reason to make a definition anew: if the data cannot be read, the old one
// has to stay.
TEST_F(StaleDefinition, OfDamagedDataIsLeftAlone) {
    folder.write("t.DBF", "damaged");
    setModTime(path, 1000);
    const auto before = contents();
    EXPECT_EQ(errorOf(TbxlOpenTable(path.c_str(), updateMode)), error::dataAccessFailed);
    EXPECT_EQ(contents(), before);
}

using QueryCursors = TableFixture;

TEST_F(QueryCursors, DescribeTheirColumns) {
    const Table table =
        Table::create(folder.path("my wells.TAB"),
                      {{makeFieldInfo("a_name_of_twenty_chs", FieldType::Integer),
                        makeFieldInfo("L", FieldType::Logical), makeFieldInfo("c", FieldType::Char, 15)}});
    TableObject* object = FindTableByAlias("MY_WELLS");
    ASSERT_EQ(object, &tableOf(table.handle()));
    const QueryCursor cursor = OpenQueryCursor(*object);

    std::vector<int> widths;
    for (const ColumnDescription& column : cursor.columns) widths.push_back(column.displayWidth);
    EXPECT_THAT(widths, ElementsAre(16, 1, 14));
    // Column references count fields from 0, so 2 is the third field, c, while the functions that
    // take a handle count from 1.
    EXPECT_EQ(GetColumnRefOperand(cursor.columns[2].reference), (ColumnReference{object, 2}));
    EXPECT_TRUE(CodeUsesField(cursor.columns[2].reference, *object));
    EXPECT_TRUE(EvaluateCursorCondition(cursor));
}

TEST_F(QueryCursors, BeginAccessToAllTablesOrNone) {
    const Table table = Table::open(writeTable("t.TAB"));
    TableObject& first = tableOf(table.handle());
    QueryCursor cursor = OpenQueryCursor(first);
    BeginCursorAccess(cursor);
    BeginCursorAccess(cursor);
    EndCursorAccess(cursor);
    // One access belongs to the open table and one to the cursor, which has begun twice and ended
    // once.
    EXPECT_EQ(first.data.accessCount, 2);
    EXPECT_EQ(GetCursorRowCount(cursor), 3);
    EndCursorAccess(cursor);

    TableObject unopened(RegisterFile(folder.path("none.TAB")), TableDefinition());
    unopened.data.type = TableDataType::Query;
    // The table that fails comes second in the list, so an access already begun on the first has
    // to be given back: its count returns to 1 and the cursor's to 0.
    cursor.tables.push_back(&unopened);
    EXPECT_THROW(BeginCursorAccess(cursor), TableError);
    EXPECT_EQ(first.data.accessCount, 1);
    EXPECT_EQ(cursor.accessCount, 0);

    cursor.busy = true;
    EXPECT_EQ(errorOf([&] { BeginCursorAccess(cursor); }), 824);
}

}  // namespace
}  // namespace tabrix

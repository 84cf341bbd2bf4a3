/*
 * Checks how rows go into a table and come back, as tab-separated text, as typed cells and with
 * their objects, and how key searches follow the changes. Most tests write through a table or its
 * handle and read back by another way, so that a conversion lost on one side shows on the other.
 * Some alter bytes of the files between two openings, to stand for other writers, deleted rows or
 * damaged indexes. A table opened as a temporary stays open until its statement ends, which is
 * enough for one call with its handle.
 */
#include "tables/copied_fields.h"
#include "tables/row_writer.h"
#include "tables/tests/table_fixture.h"

namespace tabrix {
namespace {

using samples::pointAt;
using testing::ElementsAre;
using testing::ElementsAreArray;

TEST(RowText, SplitsAtTabsOutsideQuotes) {
    // An empty row has no columns, but a tab at the end begins one more, empty column. Leading
    // spaces go and trailing ones stay. Text after a closing quote is dropped, a quote inside an
    // unquoted column is plain text, and a quote that is never closed takes the rest of the row,
    // tabs included.
    const std::pair<std::string_view, std::vector<std::string_view>> cases[] = {
        {"", {}},
        {"a", {"a"}},
        {"  1.5 \t\tb\t", {"1.5 ", "", "b", ""}},
        {"\"a\t\"\"b\"\"\"dropped\t2", {"\"a\t\"\"b\"\"\"", "2"}},
        {"5\" pipe\t\"open\tend", {"5\" pipe", "\"open\tend"}},
    };
    for (const auto& [row, columns] : cases) EXPECT_THAT(SplitRow(row), ElementsAreArray(columns)) << row;

    const std::vector<std::string> columns{QuoteField("\"a\"\tb"), "1"};
    EXPECT_EQ(unquoteField(SplitRow(JoinRow(columns))[0]), "\"a\"\tb");
}

using Rows = TableFixture;

TEST_F(Rows, OfEveryTypeComeBackAsText) {
    using enum FieldType;
    const std::vector<TbxlFieldInfo> fields{makeFieldInfo("a", Char, 6),  makeFieldInfo("b", Decimal, 8, 2),
                                            makeFieldInfo("c", Integer),  makeFieldInfo("d", Smallint),
                                            makeFieldInfo("e", Date),     makeFieldInfo("f", Logical),
                                            makeFieldInfo("g", Float),    makeFieldInfo("h", Time),
                                            makeFieldInfo("i", DateTime), makeFieldInfo("j", LargeInt)};
    // Has a quote and a tab within a text and numbers at the ends of their ranges, so it must come
    // back unchanged.
    const std::string full =
        "\"\"\"a\tb\"\t-12.35\t-2147483648\t32767\t\"20090517\"\t\"T\"\t0.125\t\"093000250\"\t\"20090517093000250\"\t"
        "9223372036854775807";
    const std::string rest = "\t0\t\"\"\t\"F\"\t0\t\"\"\t\"\"\t0";
    for (const int kind : {nativeKind, dbaseKind}) {
        // Surplus columns are ignored and lacking ones get the defaults of their types. In the
        // last row the text is cut to 6 characters, 1.005e2 becomes 100.50, and the x in an
        // Integer becomes 0.
        const std::string path = samples::writePlainTable(folder.path("t.TAB"), fields,
                                                          {full + "\textra\t", "", "too long\t  1.005e2\tx"}, kind);
        EXPECT_THAT(samples::rowTexts(path), ElementsAre(full, "\"\"\t0.00\t0" + rest, "\"too lo\"\t100.50\t0" + rest));
    }
}

TEST_F(Rows, OfOtherWritersMayLackNumbersAndCopiesLackThemToo) {
    using enum FieldType;
    const std::string path =
        samples::writePlainTable(folder.path("t.TAB"), {makeFieldInfo("a", Decimal, 7, 2), makeFieldInfo("b", Integer)},
                                 {"1.11\t11111", "1.11\t11111", "1.11\t11111", "0\t0", "0\t22222"}, dbaseKind);
    // Spaces, asterisks and zero bytes all mean that a number is missing. They are as long as the
    // digits they replace, 4 and 5 bytes, so that the columns behind them do not shift.
    for (const std::string& missing : {std::string(4, ' '), std::string(4, '*'), std::string(4, '\0')}) {
        replaceIn("t.DBF", "1.11", missing);
        replaceIn("t.DBF", "11111", missing + missing.front());
    }
    // Eleven characters again, but the value is above 2147483647, so the Integer counts as
    // missing.
    replaceIn("t.DBF", "      22222", "99999999999");
    Table table = Table::open(path);
    EXPECT_TRUE(table.fetch(5) && table.number(1) == 0 && !table.number(2)) << "beyond 32 bits";
    // The copy must keep the missing numbers of row 1 apart from the real zeros of row 4.
    RowWriter writer(folder.path("copy.TAB"), {fieldsForCopy(table)});
    for (int row = 1; row <= 4; ++row) {
        ASSERT_TRUE(table.fetch(row));
        for (const int field : {1, 2}) EXPECT_EQ(table.number(field), row < 4 ? std::nullopt : std::optional(0.0));
        writer.add({table.cell(1), table.cell(2)});
    }
    writer.finish();
    Table copy = Table::open(folder.path("copy.TAB"));
    EXPECT_TRUE(copy.fetch(1) && !copy.number(1) && !copy.number(2));
    EXPECT_TRUE(copy.fetch(4) && copy.number(1) == 0 && copy.number(2) == 0);
}

TEST_F(Rows, RawTextsHaveNoQuotes) {
    const Table table = Table::open(writeTable("t.TAB"));
    EXPECT_EQ(TbxlSetRawCharFields(1), 1);
    EXPECT_EQ(readText(table.handle(), 1), "a\t1.5");
    // The setting takes no handle, so it would stay in force for the tests that follow.
    TbxlSetRawCharFields(0);
}

TEST_F(Rows, ThatAreMissingDeletedOrTooLongGive1925) {
    const std::string path = writeTable("t.TAB", dbaseKind);
    // The first byte of a dBASE record is its deletion mark: a space for a row in use, an asterisk
    // for a deleted one.
    replaceIn("t.DBF", " b  ", "*b  ");
    Table table = Table::open(path, updateMode);
    for (const int row : {0, 2, 4}) {
        EXPECT_EQ(readText(table.handle(), row), "error 1925");
        EXPECT_EQ(errorOf(TbxlUpdateRow(table.handle(), row, "x", nullptr)), 1925);
    }
    // Fetching a deleted row just returns false, while a row number beyond the end throws.
    EXPECT_FALSE(table.fetch(2));
    EXPECT_EQ(errorOf([&] { table.fetch(4); }), 1925);

    table = Table::create(folder.path("wide.TAB"), {std::vector(15, makeFieldInfo("a", FieldType::Char, 254))});
    const std::string plain(254, 'x');
    const std::string quotes(254, '"');
    std::vector<Cell> cells(15, plain);
    table.insertRow(cells);
    // Fifteen texts of 254 characters with their quotes and 14 tabs make 15 * 256 + 14 = 3854
    // characters, which can still be read through the handle. Doubling 254 quotes makes 4108,
    // which is too long there, but rowText has no such limit.
    cells.back() = quotes;
    table.insertRow(cells);
    EXPECT_EQ(readText(table.handle(), 1).size(), 15U * 257 - 1);
    EXPECT_EQ(readText(table.handle(), 2), "error 1925");
    EXPECT_EQ(table.rowText().size(), 15U * 257 - 1 + 254);
}

TEST_F(Rows, RewrittenOnesKeepTheBytesOfUnchangedColumns) {
    const std::vector fields{makeFieldInfo("a", FieldType::Char, 9), makeFieldInfo("b", FieldType::Float),
                             makeFieldInfo("c", FieldType::Float), makeFieldInfo("d", FieldType::Integer)};
    Table table = Table::create(folder.path("t.TAB"), {.fields = fields, .charset = CharsetId::WindowsCyrillic});
    table.insertRow({"\xC4\xE0", 0.1 + 0.2, numericNull, 1});
    table.close();

    table = Table::open(folder.path("t.TAB"), updateMode);
    std::string text = readText(table.handle(), 1);
    // Just the Integer at the end changes. The row text shows a Float with fewer digits than it
    // has, so storing the other columns from it again would turn 0.1 + 0.2 into 0.3.
    text.back() = '2';
    ASSERT_TRUE(TbxlUpdateRow(table.handle(), 1, text.c_str(), nullptr));
    EXPECT_EQ(readText(table.handle(), 1), text);
    table.setValue(1, 4, 3);

    table.useOwnCharset();
    ASSERT_TRUE(table.fetch(1));
    EXPECT_EQ(table.text(1), "\xC4\xE0");
    EXPECT_EQ(table.number(2), 0.1 + 0.2);
    EXPECT_EQ(table.number(3), std::nullopt);
    EXPECT_EQ(table.number(4), 3);
}

TEST_F(Rows, CellsAreConvertedToTheirFields) {
    using enum FieldType;
    const TableValue date = TableValue::ofDate({2009, 5, 17});
    // Numbers beyond the range of a field become its nearest limit, and halves round away from
    // zero, so -2.5 gives -3. NaN becomes 0 in an Integer but the lowest number in a Float. Quotes
    // in a text cell are content and not delimiters, and a date in a Char field is cut like any
    // text, from 20090517 to 2009.
    const struct {
        TbxlFieldInfo field;
        Cell cell;
        const char* text;
    } cases[] = {
        {makeFieldInfo("a", Smallint), 40000, "32767"},
        {makeFieldInfo("a", Integer), -2.5, "-3"},
        {makeFieldInfo("a", Integer), -1e37, "-2147483648"},
        {makeFieldInfo("a", Integer), std::nan(""), "0"},
        {makeFieldInfo("a", LargeInt), 1e30, "9223372036854775807"},
        {makeFieldInfo("a", Float), std::nan(""), "-1.7976931348623e+308"},
        {makeFieldInfo("a", Float), "2.5", "2.5"},
        {makeFieldInfo("a", Decimal, 6, 1), 2.26, "2.3"},
        {makeFieldInfo("a", Char, 20), 0.1 + 0.2, "0.30000000000000004"},
        {makeFieldInfo("a", Char, 20), "\"as it is\"", "\"as it is\""},
        {makeFieldInfo("a", Char, 4), date, "2009"},
        {makeFieldInfo("a", DateTime), date, "20090517000000000"},
        {makeFieldInfo("a", Logical), true, "T"},
    };
    for (const auto& [field, cell, text] : cases) {
        Table table = Table::create(folder.path("t.TAB"), {{field}});
        table.fetch(table.insertRow({cell}));
        EXPECT_EQ(table.text(1), text);
    }
}

TEST_F(Rows, LongDecimalsKeepTheirLastDigit) {
    Table table = Table::create(folder.path("t.TAB"), {{makeFieldInfo("Id", FieldType::Decimal, 20)}});
    // This is 2 to the power of 52, plus 1. It has 16 digits, so 15 would not do, and adding 0.5
    // to round it would already give a double that ends in 498.
    ASSERT_TRUE(TbxlInsertRow(table.handle(), "4503599627370497", nullptr, nullptr));
    table.insertRow({4503599627370497.0});
    EXPECT_EQ(readText(table.handle(), 1), "4503599627370497");
    EXPECT_EQ(readText(table.handle(), 2), "4503599627370497");
}

TEST_F(Rows, CellsMayComeFromTheSameTable) {
    const TbxlFieldInfo text = makeFieldInfo("a", FieldType::Char, 5);
    Table table = Table::open(samples::writePlainTable(folder.path("t.TAB"), {text, text}, {"x\ty"}), updateMode);
    table.fetch(1);
    // The values come from the current row while another one is being written. The insert makes
    // row 2 current, so the next line copies the "y" of row 2 into row 1.
    table.insertRow({table.value(2), table.value(1)});
    table.setValue(1, 1, table.value(1));
    table.close();
    EXPECT_THAT(samples::rowTexts(folder.path("t.TAB")), ElementsAre("\"y\"\t\"y\"", "\"y\"\t\"x\""));
}

// A table without a coordinate system takes an empty object but refuses a point. The refused
// insert still leaves row 2 and reports its number, while the refused update leaves the old text.
TEST_F(Rows, AnInsertKeepsItsRowWhenTheObjectFailsAnUpdateChangesNothing) {
    const TbxlObject far = pointAt(1e15, 0);
    const TbxlObject nothing{};
    int row = 0;
    Table plain = Table::create(folder.path("plain.TAB"), {nameAndValue()});
    EXPECT_TRUE(TbxlInsertRow(plain.handle(), nullptr, &nothing, &row));
    EXPECT_EQ(errorOf(TbxlInsertRow(plain.handle(), "b", &far, &row)), 1920);
    EXPECT_EQ(row, 2);
    EXPECT_EQ(errorOf(TbxlUpdateRow(plain.handle(), 2, "c", &far)), 1920);
    EXPECT_EQ(readText(plain.handle(), 2), "\"b\"\t0");
    EXPECT_EQ(plain.coordSys(), std::nullopt);

    Table mapped = Table::open(writeTable("t.TAB"), updateMode);
    EXPECT_EQ(errorOf(TbxlUpdateRow(mapped.handle(), 1, "c", &far)), 644);
    EXPECT_EQ(readText(mapped.handle(), 1), "\"a\"\t1.5");
    // The current object is empty after the failed update, and fetching the row again shows that
    // the stored point is still there.
    EXPECT_EQ(mapped.object().type, TbxlObjectType::Empty);
    mapped.fetch(1);
    EXPECT_EQ(mapped.object().point.position, (TbxlPoint{1, 2}));
    mapped.setObject(1, nothing);
    EXPECT_EQ(mapped.object().type, TbxlObjectType::Empty);
}

TEST_F(Rows, ANewKindOfObjectRaisesTheVersion) {
    Table table = Table::open(writeTable("t.TAB"), updateMode);
    TbxlObject line;
    line.type = TbxlObjectType::Line;
    line.line = {{0, 0}, {1, 1}, {25, 2, 0, 0}};
    table.insertRow({}, &line);

    int version = 0;
    int type = 0;
    ASSERT_TRUE(TbxlGetTableType(table.handle(), &version, &type));
    EXPECT_EQ(std::pair(version, type), std::pair(450, 5));
    // Read while the table is still open, so the new version must be written without waiting for
    // the close.
    EXPECT_THAT(folder.read("t.TAB"), testing::HasSubstr("!version 450"));
}

TEST_F(Rows, ObjectsAreExchangedInTheWorkingSystem) {
    const TbxlCoordSys degrees = samples::coordSysOf(samples::longLatClause);
    // Its central meridian is 9 degrees and its false easting 500000, so the point at longitude 9
    // on the equator is stored with x = 500000. While degrees are the working system, it still
    // reads as 9.
    const TbxlCoordSys metres = samples::coordSysOf("Earth Projection 8, 104, \"m\", 9, 0, 0.9996, 500000, 0");
    Table table = Table::create(folder.path("t.TAB"), {nameAndValue(), degrees});
    ASSERT_TRUE(TbxlSetWorkingCoordSys(table.handle(), &degrees));
    ASSERT_TRUE(TbxlSetTableCoordSys(table.handle(), &metres));
    const TbxlObject point = pointAt(9, 0);
    table.insertRow({}, &point);
    EXPECT_NEAR(table.object().point.position.x, 9, 1e-6);
    ASSERT_TRUE(TbxlCloseObjectStore(table.handle()));
    EXPECT_EQ(table.coordSys(), std::nullopt);

    // Renaming opens the objects again, and they now come in the table's own metres.
    ASSERT_TRUE(TbxlRenameTable(table.handle(), "moved.TAB"));
    EXPECT_NEAR(table.object().point.position.x, 500000, 0.1);
}

using KeySearches = TableFixture;

TEST_F(KeySearches, GoOnUntilTheTableChanges) {
    Table table = Table::open(writeTable("t.TAB"), updateMode);
    const TbxlHandle handle = table.handle();
    int row = -1;
    EXPECT_EQ(errorOf(TbxlFindByKey(handle, 1, "a", findFirst, &row)), 873);
    EXPECT_EQ(errorOf(TbxlFindByKey(handle, 3, "a", findFirst, &row)), 644);
    // No error code is expected here, although the search above gives 644 for the same field.
    EXPECT_EQ(errorOf(TbxlCreateFieldIndex(handle, 3)), 0);
    ASSERT_TRUE(TbxlCreateFieldIndex(handle, 1) && TbxlCreateFieldIndex(handle, 2));
    EXPECT_EQ(TbxlFindByKey(handle, 1, "a", findNext, &row), keySearchNotBegun);

    table.insertRow({"A", 2});
    // Keys may be given in quotes and match in either case, so the new "A" in row 4 is found too.
    EXPECT_THAT(rowsWithKey(handle, 1, "\"a\""), ElementsAre(1, 3, 4));
    EXPECT_THAT(rowsWithKey(handle, 2, "2"), ElementsAre(2, 4));
    ASSERT_TRUE(TbxlUpdateRow(handle, 1, "b\t1.5", nullptr));
    // After a change a search cannot go on and has to start again with findFirst.
    EXPECT_EQ(TbxlFindByKey(handle, 1, "a", findNext, &row), keySearchNotBegun);
    EXPECT_THAT(rowsWithKey(handle, 1, "b"), ElementsAre(1, 2));
    EXPECT_EQ(TbxlFindByKey(handle, 1, "z", findFirst, &row), keyNotFound);
    EXPECT_EQ(row, 0);
}

TEST_F(KeySearches, IndexesAreListedAndDroppedWithTheirFile) {
    const Table table = Table::open(writeTable("t.TAB"), updateMode);
    const auto before = contents();
    ASSERT_TRUE(TbxlCreateFieldIndex(table.handle(), 2) && TbxlCreateFieldIndex(table.handle(), 1));
    char list[100];
    ASSERT_TRUE(TbxlGetIndexedFields(table.handle(), list));
    // The list goes by field, but the ids go by creation: Value was indexed first and has 1.
    EXPECT_STREQ(list, "Name\t2\tValue\t1");
    EXPECT_EQ(TbxlGetFieldIndexId(table.handle(), 1), 2);
    EXPECT_EQ(table.fields()[0].indexed, 1);

    // Dropping the index of field 2 a second time succeeds as well. With the last index its file
    // goes too, and the definition is as before.
    for (const int field : {1, 2, 2}) EXPECT_TRUE(TbxlDropFieldIndex(table.handle(), field));
    EXPECT_EQ(contents(), before);
}

TEST_F(KeySearches, AnIndexThatCanBeNeitherKeptUpNorDroppedKeepsTheRowsFromChanging) {
    const std::string path = writeTable("t.TAB");
    ASSERT_TRUE(TbxlCreateFieldIndex(Table::open(path, updateMode).handle(), 1));
    // Now the index cannot be struck from the definition. A read-only definition without indexes
    // may be opened for update, but here changed rows would leave the index wrong, so just reading
    // is allowed.
    platform::setReadOnly(path, true);
    const FileId outOfReach = RegisterFile(path, FileKind::Ind);
    EXPECT_EQ(errorOf(TbxlOpenTable(path.c_str(), updateMode)), 825);
    EXPECT_EQ(Table::open(path).rowCount(), 3);
}

TEST_F(KeySearches, IndexesThatAreDamagedOrStaleAreNeverTrusted) {
    const std::string path = writeTable("t.TAB");
    ASSERT_TRUE(TbxlCreateFieldIndex(Table::open(path, updateMode).handle(), 1));
    const std::string threeRows = folder.read("t.IND");
    Table::open(path, updateMode).insertRow({"a"});

    // The second index is intact but was made for three rows and lacks row 4. Opened for reading,
    // the table acts as if it had no index. Opening it for update repairs the index, and the last
    // line shows that the repair lasts.
    for (const std::string& index : {std::string("damaged"), threeRows}) {
        folder.write("t.IND", index);
        int row = 0;
        EXPECT_EQ(errorOf(TbxlFindByKey(Table::open(path).handle(), 1, "a", findFirst, &row)), 873);
        EXPECT_THAT(rowsWithKey(Table::open(path, updateMode).handle(), 1, "a"), ElementsAre(1, 3, 4));
        EXPECT_THAT(rowsWithKey(Table::open(path).handle(), 1, "a"), ElementsAre(1, 3, 4));
    }
}

}  // namespace
}  // namespace tabrix

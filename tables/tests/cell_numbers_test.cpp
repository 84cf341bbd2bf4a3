// Numbers in the cells of other programs' files, and missing ones in the cells that we write.
#include "tables/records/databases/sqlite_database.h"
#include "tables/tests/foreign_fixture.h"
#include "tables/tests/sample_sheets.h"

namespace tabrix {
namespace {

using testing::HasSubstr;
using Number = std::optional<double>;

class CellNumbers : public ForeignFixture {
protected:
    /// Registers the data and opens it with its first column as one of that type, which the file's cells may not suit.
    Table openedAs(const std::string& type, const std::string& bytes, const std::string& clause) const {
        const std::string found = layoutOf(tableOfBytes(bytes, clause));
        replaceIn("t.TAB", "    " + found.substr(0, found.find(',')), "    A " + type);
        for (const char* file : {"data", "t.TAB"}) setModTime(folder.path(file), 1000);
        return Table::open(folder.path("t.TAB"));
    }
};

TEST_F(CellNumbers, AreWholeCellsWithEitherDecimalSign) {
    const std::pair<std::string, Number> cells[] = {
        {"12,5", 12.5}, {" -12.5 ", -12.5}, {"+1,5e3", 1500},   {"0", 0},        {"0,0", 0},
        {"7 m", {}},    {"0 m", {}},        {"2020-01-02", {}}, {"1.234,5", {}}, {"1,234,567", {}},
        {"12,", {}},    {",5", {}},         {"1, 5", {}},       {"", {}},        {"***", {}},
        {"12.5.", {}},  {"50%", {}},        {"1,234", 1.234},   {"nan", {}},     {".", {}}};
    Lines statements{"CREATE TABLE T (A DOUBLE)"};
    std::string text;
    std::string sheet;
    samples::writePlainTable(folder.path("c.TAB"), {makeFieldInfo("A", FieldType::Char, 12)}, {}, dbaseKind);
    Table dbase = Table::open(folder.path("c.TAB"), updateMode);
    for (int row = 0; row < std::ssize(cells); ++row) {
        const std::string& cell = cells[row].first;
        statements.push_back("INSERT INTO T VALUES (CAST('" + cell + "' AS BLOB) || '')");
        text += QuoteText(cell) + '\n';
        sheet += sheets::label(row, 0, cell);
        dbase.insertRow({cell});
    }
    dbase.close();
    std::string numeric = folder.read("c.DBF");
    numeric[32 + 11] = 'N';

    const auto expectIn = [&](const std::string& kind, Table table) {
        ASSERT_EQ(table.rowCount(), std::ssize(cells)) << kind;
        for (int row = 1; row <= table.rowCount(); ++row) {
            ASSERT_TRUE(table.fetch(row));
            EXPECT_EQ(table.number(1), cells[row - 1].second) << kind << " \"" << cells[row - 1].first << '"';
        }
    };
    expectIn("text", openedAs("Float", text, R"("ASCII" Delimiter ";")"));
    expectIn("worksheet", openedAs("Float", sheets::biff(3, sheet), R"("XLS")"));
    expectIn("dBASE", tableOfBytes(numeric, R"("DBF")"));
    {
        SqliteDatabase database(folder.path("own.mdb"), true);
        for (const std::string& sql : statements) database.run(sql);
    }
    expectIn("database", registered("own.mdb", R"("ACCESS" Table "T")", "own.TAB"));
}

TEST_F(CellNumbers, OfWholeColumnsAreRoundedAndKeepAllDigits) {
    const struct {
        std::string cell, type;
        Number number;
        std::string text;
    } cases[] = {{"12,5", "Integer", 13, "13"},
                 {"40000", "Smallint", {}, "0"},
                 {"40000.5", "Smallint", {}, "0"},
                 {"-3e9", "Integer", {}, "0"},
                 {"9007199254740993", "LargeInt", 9007199254740992, "9007199254740993"},
                 {"7 m", "Integer", {}, "0"}};
    for (const auto& [cell, type, number, text] : cases) {
        Table table = openedAs(type, QuoteText(cell) + '\n', R"("ASCII" Delimiter ";")");
        ASSERT_TRUE(table.fetch(1));
        EXPECT_EQ(table.number(1), number) << cell;
        EXPECT_EQ(table.text(1), text) << cell;
    }
}

TEST_F(CellNumbers, ThatAreMissingLeaveAnEmptyCell) {
    const auto appendTo = [&](Table table) {
        table.insertRow({numericNull, "x"});
        table.insertRow({0, "y"});
        table.close();
        Table reread = Table::open(folder.path("t.TAB"));
        ASSERT_TRUE(reread.fetch(reread.rowCount() - 1));
        EXPECT_EQ(reread.number(1), std::nullopt);
        ASSERT_TRUE(reread.fetch(reread.rowCount()));
        EXPECT_EQ(reread.number(1), 0);
    };
    appendTo(tableOfBytes("1.5;a\n", R"("ASCII" Delimiter ";")", updateMode));
    EXPECT_EQ(folder.read("data"), "1.5;a\n;\"x\"\r\n0;\"y\"\r\n");

    const std::vector fields{makeFieldInfo("A", FieldType::Float), makeFieldInfo("B", FieldType::Char, 1)};
    appendTo(Table::create(folder.path("t.TAB"), {.fields = fields, .kind = dbaseKind}));
    EXPECT_THAT(folder.read("t.DBF"), HasSubstr(' ' + std::string(19, ' ') + 'x'));

    SqliteDatabase database(folder.path("own.mdb"), true);
    database.run("CREATE TABLE T (A DOUBLE, B CHAR(1), id INTEGER PRIMARY KEY)");
    appendTo(registered("own.mdb", R"("ACCESS" Table "T")", "t.TAB", updateMode));
    SqliteStatement missing(database, "SELECT count(*) FROM T WHERE A IS NULL");
    EXPECT_TRUE(missing.step() && missing.value(0).integer == 1);
}

}  // namespace
}  // namespace tabrix

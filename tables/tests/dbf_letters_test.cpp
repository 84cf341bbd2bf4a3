#include <tuple>

#include "tables/column_update.h"
#include "tables/definition/definition.h"
#include "tables/foreign_files.h"
#include "tables/marked_text.h"
#include "tables/tests/foreign_fixture.h"

namespace tabrix {
namespace {

class DbfLetters : public ForeignFixture {
protected:
    /// A dBASE file of another program with one row.
    std::string dbaseOf(const std::string& column, const std::string& text, char language = 0) const {
        samples::writePlainTable(folder.path("other.TAB"), {makeFieldInfo("A", FieldType::Char, 8)}, {"12345678"},
                                 dbaseKind);
        std::string bytes = folder.read("other.DBF");
        bytes[29] = language;
        bytes.replace(32, column.size(), column);
        return bytes.replace(bytes.find("12345678"), 8, text + std::string(8 - text.size(), ' '));
    }
};

TEST_F(DbfLetters, AreReadAsTheFileOrItsNeighbourSays) {
    const struct {
        std::string column, text;
        char language;
        std::string page, clause, shown;
    } cases[] = {
        {"H\xD6HE", "M\xFChle", 0, "", "", "H\xF6he Mühle"},
        {"H\x99HE", "M\x81hle", 2, "", "", "H\xF6he Mühle"},
        {"H\x99HE", "M\x81hle", 0, "850", "", "H\xF6he Mühle"},
        {"HÖHE", "Mühle", 0, "UTF-8", "", "H\xF6he Mühle"},
        {"HÖHE", "Mühle", 0x57, "", "", "H\xF6he Mühle"},
        {"HÖHE", "Mühle \xC3", 0, "UTF-8", "", "H\xF6he Mühle"},  // the column had no room for the last letter
        {"A", "caf\xE9", 0, "", "", "A café"},
        {"A", "M\x81hle", 0, "1252", R"( Charset "CodePage850")", "A Mühle"},
    };
    for (const auto& [column, text, language, page, clause, shown] : cases) {
        platform::removeFile(folder.path("data.cpg"));
        if (!page.empty()) folder.write("data.CPG", page);
        Table table = tableOfBytes(dbaseOf(column, text, language), R"("DBF")" + clause);
        EXPECT_EQ(table.fields()[0].name + (' ' + rowsOf(table).at(0)), shown) << page << int(language);
        table.close();
        platform::removeFile(folder.path("data.CPG"));
    }
}

/// "ΠΟΛΗ" as Greek programs write it, and "Höhe" as DOS did.
TEST_F(DbfLetters, AreKeptInTheNamesOfColumns) {
    const std::tuple<std::string, char, std::string> cases[] = {{"\xD0\xCF\xCB\xC7", '\xCB', "Πολη"},
                                                                {"H\x99HE", 1, "Höhe"}};
    for (const auto& [column, language, shown] : cases) {
        const std::string path = folder.write(shown + ".dbf", dbaseOf(column, "Mill", language));
        const TableDefinition definition = ReadDefinition(defineForeignFile(path).tabPath);
        EXPECT_EQ(CharsetTextToUtf8(definition.fields[0].name, definition.charset), shown);
    }
}

TEST_F(DbfLetters, AreWrittenAsTheOthersAreAndNeverInHalf) {
    folder.write("data.cpg", "UTF-8");
    Table table = tableOfBytes(dbaseOf("A", "Mühle"), R"("DBF")", updateMode);
    table.insertRow({"M\xFChle\xE4\xF6"});
    table.close();
    EXPECT_THAT(folder.read("data"), testing::HasSubstr(" Mühleä\x1A"));
    EXPECT_EQ(rowsOf(Table::open(folder.path("t.TAB"))), (Lines{"Mühle", "Mühleä"}));
}

/// What a user types comes into the file letter by letter, and nothing else does, however it would read in another set.
TEST_F(DbfLetters, AreWrittenAlsoWhereTheTableLacksThem) {
    const struct {
        std::string charset, present;
        Lines typed;
    } cases[] = {
        {"WindowsLatin1", "Mühle", {"Αθή", "Höfe"}},
        {"WindowsCyrillic", "Орёл", {"Zürich", "Её"}},  // "Её" has the bytes of a "Ÿ" in UTF-8
        {"WindowsSimpChinese", "成都", {"Malmö", "Ö", "A楼", "Café"}},
        {"WindowsKorean", "부산", {"Malmö", "B호"}},
    };
    for (const auto& [charset, present, typed] : cases) {
        Table table = tableOfBytes(dbaseOf("A", present), R"("DBF" Charset ")" + charset + '"', updateMode);
        table.useOwnCharset();
        std::string rows;
        for (const std::string& text : typed) {
            table.insertRow({textForTable(text, table.charset())});
            rows += ' ' + text + std::string(8 - text.size(), ' ');
        }
        table.close();
        EXPECT_THAT(folder.read("data"), testing::EndsWith(rows + '\x1A')) << charset;
    }
}

TEST_F(DbfLetters, AreWrittenSoIntoCopiesToo) {
    folder.write("data.cpg", "UTF-8");
    tableOfBytes(dbaseOf("A", "Mill"), R"("DBF")").close();
    ColumnUpdate update(folder.path("t.TAB"), [](const Table&) { return std::vector{1}; });
    update.setValue(1, "M\xFChle");
    update.finish();
    EXPECT_THAT(folder.read("data"), testing::HasSubstr(" Mühle  \x1A"));
}

}  // namespace
}  // namespace tabrix

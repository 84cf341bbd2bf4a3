/*
 * Asks for the description of view files and compares it, flattened to one string, with the
 * expected text. The fixture puts three tables into a folder; described() writes the statements
 * there as a fourth file and has it described. A refusal comes out as its error number, so good
 * and bad statements share one list.
 */
#include "tables/tests/table_fixture.h"

namespace tabrix {
namespace {

const std::string view = R"(Open Table "unused"
Open Table "a" Hide As x
Open Table "B.tab" ReadOnly
Create View v As Select )";

class Views : public TableFixture {
protected:
    Views() {
        const TbxlFieldInfo id = makeFieldInfo("id", FieldType::Integer);
        samples::writePlainTable(folder.path("a.TAB"), {id, makeFieldInfo("town", FieldType::Char, 9)}, {});
        samples::writePlainTable(folder.path("b.TAB"), {id, makeFieldInfo("size", FieldType::Float)}, {});
        writeTable("unused.TAB");
    }

    // Tables become path=alias, columns the index of their table with field and alias, joins two
    // such index and field pairs, as in 0id=1id. A refusal has to leave found null, or "?" stands
    // in for the error number.
    std::string described(const std::string& statements) {
        const std::string path = folder.write("view.TAB", "!table\n!version 100\n" + statements);
        TbxlTableDescription* found = nullptr;
        if (!TbxlDescribeTable(path.c_str(), &found)) return found ? "?" : std::to_string(TbxlGetLastError());

        std::string text;
        for (const auto& table : std::span(found->tables, found->tableCount)) {
            text += std::string(table.path).substr(folder.path().size()) + '=' + table.alias + ' ';
        }
        for (const auto& column : std::span(found->columns, found->columnCount)) {
            text += std::to_string(column.table) + column.field + '(' + column.alias + ") ";
        }
        // Two tables are linked by one join, a single table by none.
        for (const auto& join : std::span(found->joins, found->tableCount - 1)) {
            text += std::to_string(join.firstTable) + join.firstField + '=' + std::to_string(join.secondTable) +
                    join.secondField;
        }
        TbxlFreeTableDescription(&found);
        EXPECT_EQ(found, nullptr);
        return text;
    }
};

// Tables keep the order of their Open statements whatever From says, a name in From that was not
// opened is passed over, and town = town adds no join. The statements are stored as view.TAB, so
// opening "view" makes the file refer to itself.
TEST_F(Views, AreDescribedOrRefused) {
    const std::pair<std::string, std::string> cases[] = {
        {view + "town \"Place\", b.id, size From a, b Where x.id = b.id",
         "a.TAB=x b.TAB=b 0town(Place) 1id() 1size() 0id=1id"},
        {view + "* From b, none, x Where size = a.id And town = town",
         "a.TAB=x b.TAB=b 0id() 0town() 1id() 1size() 1size=0id"},
        {view + "* From a, b Where b.id = a.id", "401"},
        {view + "* From a, b", "615"},
        {view + "depth From a, b Where a.id = b.id", "414"},
        {view + "5 From a, b Where a.id = b.id", "689"},
        {"Open Window", "851"},
        {"Open Table \"a\"\nCreate Map", "851"},
        {"Open Table \"a\"", "1934"},
        {"Open Table \"missing\"", "370"},
        {"Open Table \"view\"", "432"},
        {"FIELDS: 1\na Float", "1923"},
    };
    for (const auto& [statements, description] : cases) EXPECT_EQ(described(statements), description) << statements;
}

}  // namespace
}  // namespace tabrix

#include <functional>
#include <set>

#include "desk/language/interchange_file.h"
#include "desk/language/statements.h"
#include "platform/path.h"
#include "tables/Tabrix.h"

namespace desk {
namespace {

void openTable(Parser& parser) {
    const std::string path = parser.expression().text();
    const std::string name = parser.accept("As") ? parser.expression().text() : "";
    parser.accept("Interactive");
    parser.session.tables.open(path, name);
}

void closeTable(Parser& parser) {
    const TableRef table = parser.table();
    if (!parser.accept("Interactive")) return parser.session.tables.close(table);
    if (!parser.session.closeAsking(table)) throw HostError("Table " + table->name() + " was left open.");
}

/// A system counts only for a copy: saving edits never moves a table's objects.
void commitTable(Parser& parser) {
    const TableRef table = parser.table();
    const std::optional<std::string> path =
        parser.accept("As") ? std::optional(parser.expression().text()) : std::nullopt;
    parser.accept("Type Native");
    const std::optional<CoordSys> system = parser.sees("CoordSys") ? std::optional(parser.coordSys()) : std::nullopt;
    path ? parser.session.tables.saveCopy(table, *path, system) : parser.session.tables.commit(table);
}

/// The table library compacts the objects by itself, so there is work only when rows were deleted.
void packTable(Parser& parser) {
    const TableRef table = parser.table();
    while (parser.accept("Data") || parser.accept("Graphic")) {
    }
    if (table->hasUnsavedEdits()) throw HostError("Table " + table->name() + " must be saved before it is packed.");
    const TableContents& contents = table->contents();
    if (std::ssize(wholeOf(contents).rows) == contents.rowCount()) return;
    parser.session.tables.change(table, [](TableContents&) {});
}

void createTable(Parser& parser) {
    const std::string name = parser.expression().text();
    TableContents contents;
    parser.expect("(");
    do {
        contents.addColumn(takeColumnDefinition(parser));
    } while (parser.accept(","));
    parser.expect(")");
    const std::string path = parser.accept("File") ? parser.expression().text() : name;
    parser.accept("Type Native");
    parser.session.tables.create(path, contents, name);
}

void createMap(Parser& parser) {
    const TableRef table = parser.table();
    const CoordSys system = parser.sees("CoordSys") ? parser.coordSys() : parser.session.system;
    parser.session.tables.change(table, [&](TableContents& contents) {
        if (table->isMappable()) throw HostError("Table " + table->name() + " can be mapped already.");
        contents.objects.emplace(system);
    });
}

/// The table library would change any other name. A tool that then asked for its new column "Col2" would be told of
/// the second one, and overwrite it.
void requireColumnName(const std::string& name, tabrix::CharsetId charset) {
    const auto stored = tabrix::Utf8ToCharsetText(name, charset);
    std::vector<std::string> taken;
    if (stored && tabrix::MakeUniqueColumnName(*stored, taken, charset) == *stored) return;
    throw HostError(inQuotes(name) + " cannot be the name of a column.");
}

/// Alter Table t (Add column type, ...) or (Drop column, ...)
/// The columns are in the file at once, since tools close the table unsaved and let an engine fill them.
void alterTable(Parser& parser) {
    const TableRef table = parser.table();
    std::vector<std::string> dropped;
    std::vector<ColumnDefinition> added;
    if (parser.accept("( Drop")) {
        do {
            dropped.push_back(parser.expression().text());
        } while (parser.accept(","));
    } else {
        parser.expect("( Add");
        do {
            added.push_back(takeColumnDefinition(parser));
        } while (parser.accept(", Add") || parser.accept(","));
    }
    parser.expect(")");
    parser.accept("Interactive");
    parser.session.tables.change(table, [&](TableContents& contents) {
        std::set<int, std::greater<>> numbers;
        for (const std::string& name : dropped) numbers.insert(table->columnNumber(name));
        if (std::ssize(numbers) == table->columnCount()) {
            throw HostError("Table " + table->name() + " cannot lose its only column.");
        }
        for (const int column : numbers) contents.columns.erase(contents.columns.begin() + column - 1);
        for (const ColumnDefinition& column : added) {
            requireColumnName(column.name, contents.charset);
            contents.addColumn(column);
        }
    });
}

void importTable(Parser& parser) {
    const std::string path = parser.expression().text();
    const std::string target =
        parser.accept("Into") ? parser.expression().text() : platform::replaceExtension(path, ".tab");
    parser.session.tables.create(target, readInterchangeFile(path));
}

constexpr Statement statements[] = {
    {"Open Table", openTable},
    {"Close Table", closeTable},
    {"Drop Table", [](Parser& parser) { parser.session.tables.drop(parser.table()); }},
    {"Commit Table", commitTable},
    {"Pack Table", packTable},
    {"Create Table", createTable},
    {"Create Map For", createMap},
    {"Alter Table", alterTable},
    {"Import", importTable},
};

}  // namespace

std::span<const Statement> tableStatements() {
    return statements;
}

}  // namespace desk

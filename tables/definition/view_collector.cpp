/*
 * Collects the tables, columns and joins of a view from its statements and copies them into one
 * plain record for the caller. The Open Table statements must be read before Create View, because
 * names in the view are matched against the tables gathered so far. `DescribeCreateView` first
 * parses names as written, then turns each into an index into `tables_` and a bare field name, and
 * last checks the joins. `newDescription` relies on those indexes, so it belongs after a
 * `DescribeCreateView` that went through.
 */
#include "tables/definition/view_collector.h"

#include <algorithm>
#include <memory>

#include "platform/text.h"
#include "tables/definition/definition.h"
#include "tables/syntax/clauses.h"
#include "tables/syntax/file_names.h"
#include "tables/syntax/identifiers.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

/// Runs a clause parser and gives its text in the current character set.
std::string parseConverted(Scanner& scanner, std::string (*parse)(Scanner&)) {
    return ConvertStringCharset(parse(scanner), scanner.charset(), CurrentCharset());
}

// Converts from the component table's own character set, which may differ from the view's. Names
// parsed from the view are converted to the same current set, so the two can be compared.
std::vector<std::string> ReadTableFields(const std::string& tabPath) {
    const TableDefinition definition = ReadDefinition(tabPath);
    std::vector<std::string> names;
    names.reserve(definition.fields.size());
    for (const FieldRecord& field : definition.fields) {
        names.push_back(ConvertStringCharset(field.name, definition.charset, CurrentCharset()));
    }
    return names;
}

// The size is deduced from the array, so the bound always fits the field it is given.
template <std::size_t Size>
void fill(char (&field)[Size], std::string_view text) {
    CopyStringBounded(field, text, Size);
}

}  // namespace

// The file's name keeps working beside an alias: after `Open Table "wells" As w`, both w and wells
// find the table.
bool ViewCollector::Component::isNamed(std::string_view name) const {
    return EqualTextNoCase(name, alias) || EqualTextNoCase(name, TableNameFromPath(path));
}

void ViewCollector::DescribeOpenTable(Scanner& scanner) {
    Component table;
    const std::string name = ChangeExtensionByKind(ParseString(scanner), FileKind::Tab);
    table.path = findNamedFile(name, scanner.charset(), tabPath_);
    table.alias = TableNameFromPath(table.path);
    // Options may come in any order; the first other word ends the loop. Of several As options the
    // last one counts.
    while (true) {
        if (scanner.accept("as")) {
            table.alias = parseConverted(scanner, ParseNameValue);
        } else if (!scanner.accept("hide") && !scanner.accept("interactive") && !scanner.accept("readonly")) {
            break;
        }
    }
    const FileId claim = RegisterFile(table.path, FileKind::Tab);
    table.fieldNames = ReadTableFields(table.path);
    // Added only once its fields are read, so a failure before this leaves the list as it was.
    tables_.push_back(std::move(table));
}

void ViewCollector::DescribeCreateView(Scanner& scanner) {
    ParseNameValue(scanner);
    scanner.ExpectToken("as");
    scanner.ExpectToken("select");
    const bool selectsAll = scanner.accept("*");
    if (!selectsAll) parseColumns(scanner);
    parseFromList(scanner);
    parseJoins(scanner);

    // Must come before the columns are resolved: removing a table shifts the indexes of those
    // behind it, and references store such indexes.
    std::erase_if(tables_, [](const Component& table) { return table.fromPosition == 0; });
    ResolveDescribedColumns();
    // Comes after resolving, because these columns already carry their table. Resolving them again
    // by bare name would send a field that two tables share to the first of them both times.
    if (selectsAll) ExpandSelectAll();
    CheckJoinChain();
}

void ViewCollector::parseColumns(Scanner& scanner) {
    do {
        Column& column = columns_.emplace_back();
        column.reference.field = parseConverted(scanner, ParseQualifiedName);
        // Whatever follows the name is an alias unless it is a comma or the word From.
        const bool hasAlias = !scanner.TokenIs("from") && !scanner.TokenIs(",");
        if (hasAlias) column.alias = parseConverted(scanner, ParseString);
    } while (scanner.accept(","));
}

void ViewCollector::parseFromList(Scanner& scanner) {
    scanner.ExpectToken("from");
    int position = 0;
    do {
        const std::string name = parseConverted(scanner, ParseNameValue);
        const auto table = std::ranges::find_if(tables_, [&](const Component& each) { return each.isNamed(name); });
        // Counting starts at 1 so that 0 can keep meaning a table that the From list doesn't name.
        if (table != tables_.end()) table->fromPosition = ++position;
    } while (scanner.accept(","));
}

void ViewCollector::parseJoins(Scanner& scanner) {
    scanner.ExpectToken("where");
    do {
        Join& join = joins_.emplace_back();
        join.first.field = parseConverted(scanner, ParseQualifiedName);
        scanner.ExpectToken("=");
        join.second.field = parseConverted(scanner, ParseQualifiedName);
    } while (scanner.accept("and"));
}

void ViewCollector::ExpandSelectAll() {
    for (int table = 0; table < std::ssize(tables_); ++table) {
        for (const std::string& field : tables_[table].fieldNames) columns_.push_back({{field, table}, ""});
    }
}

void ViewCollector::ResolveDescribedColumns() {
    for (Column& column : columns_) resolve(column.reference);
    for (Join& join : joins_) {
        resolve(join.first);
        resolve(join.second);
    }
}

// Looks a name up by its first point. With wells opened as w at index 0 and owners at 1,
// "owners.id" is matched by "owners" and becomes field "id" of table 1. A name without a point
// goes to the first table that has such a field, in the order of opening. No match is the error
// `unknownColumn`.
void ViewCollector::resolve(Reference& reference) const {
    const std::size_t point = reference.field.find('.');
    const auto isField = [&](const std::string& name) { return EqualTextNoCase(name, reference.field); };
    const auto table = std::ranges::find_if(tables_, [&](const Component& each) {
        return point == std::string::npos ? std::ranges::any_of(each.fieldNames, isField)
                                          : each.isNamed(reference.field.substr(0, point));
    });
    require(table != tables_.end(), error::unknownColumn, reference.field);
    reference.table = static_cast<int>(table - tables_.begin());
    // Cut last, since the search and the error's text both use the full name.
    if (point != std::string::npos) reference.field.erase(0, point + 1);
}

/// Callers take the first joins for those that link each table to the next, so it is these that must do so.
void ViewCollector::CheckJoinChain() const {
    // Counts the leading joins that go from table 1 to 2, 2 to 3 and so on, by place in the From
    // list. For `From w, owners Where w.owner = owners.id` the places are 1 and 2, so one join is
    // chained, and 1 + 1 equals the two tables. Sides count: `owners.id = w.owner` would end the
    // chain at 0. Conditions behind a complete chain do no harm.
    int chained = 0;
    for (const Join& join : joins_) {
        if (tables_[join.first.table].fromPosition != chained + 1) break;
        if (tables_[join.second.table].fromPosition != chained + 2) break;
        ++chained;
    }
    require(chained + 1 == std::ssize(tables_), error::joinsNotChained);
}

TbxlTableDescription* ViewCollector::newDescription() const {
    // The arrays stay in smart pointers until the record exists, so a path that doesn't fit throws
    // without leaking any of them.
    auto tables = std::make_unique<TbxlDescribedTable[]>(tables_.size());
    for (std::size_t i = 0; i < tables_.size(); ++i) {
        require(platform::copyText(tables[i].path, tables_[i].path), error::fileNameTooLong, tables_[i].path);
        fill(tables[i].alias, tables_[i].alias);
    }
    auto columns = std::make_unique<TbxlDescribedColumn[]>(columns_.size());
    for (std::size_t i = 0; i < columns_.size(); ++i) {
        fill(columns[i].alias, columns_[i].alias);
        columns[i].table = columns_[i].reference.table;
        fill(columns[i].field, columns_[i].reference.field);
    }
    auto joins = std::make_unique<TbxlDescribedJoin[]>(joins_.size());
    for (std::size_t i = 0; i < joins_.size(); ++i) {
        joins[i].firstTable = joins_[i].first.table;
        fill(joins[i].firstField, joins_[i].first.field);
        joins[i].secondTable = joins_[i].second.table;
        fill(joins[i].secondField, joins_[i].second.field);
    }
    // The record is allocated before its initializers run, so the arrays are released only once
    // that has succeeded. No count of joins is passed on; the chain that `CheckJoinChain` requires
    // has one join fewer than there are tables.
    return new TbxlTableDescription{static_cast<std::int32_t>(tables_.size()), tables.release(),
                                    static_cast<std::int32_t>(columns_.size()), columns.release(), joins.release()};
}

// The counterpart of `newDescription`: the arrays go first, as their pointers are in the record.
// Null is accepted.
void ViewCollector::freeDescription(TbxlTableDescription* description) {
    if (!description) return;
    delete[] description->joins;
    delete[] description->columns;
    delete[] description->tables;
    delete description;
}

}  // namespace tabrix

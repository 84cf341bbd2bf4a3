#include "tables/definition/view_collector.h"

#include <algorithm>
#include <memory>

#include "platform/text.h"
#include "tables/definition/definition.h"
#include "tables/errors/error_list.h"
#include "tables/errors/export_frame.h"
#include "tables/syntax/clauses.h"
#include "tables/syntax/file_names.h"
#include "tables/syntax/identifiers.h"

namespace tabrix {
namespace {

/// Runs a clause parser and gives its text in the current character set.
std::optional<std::string> parseConverted(Scanner& scanner, std::optional<std::string> (*parse)(Scanner&)) {
    std::optional<std::string> text = parse(scanner);
    if (text) ConvertStringInPlace(*text, scanner.charset(), CurrentCharset());
    return text;
}

std::vector<std::string> ReadTableFields(const std::string& tabPath) {
    const TableDefinition definition = ReadDefinition(tabPath);
    std::vector<std::string> names;
    names.reserve(definition.fields.size());
    for (const FieldRecord& field : definition.fields) {
        names.push_back(ConvertStringCharset(field.name, definition.charset, CurrentCharset()));
    }
    return names;
}

template <std::size_t Size>
void fill(char (&field)[Size], std::string_view text) {
    CopyStringBounded(field, text, Size);
}

}  // namespace

bool ViewCollector::Component::isNamed(std::string_view name) const {
    return EqualTextNoCase(name, alias) || EqualTextNoCase(name, TableNameFromPath(path));
}

bool ViewCollector::DescribeOpenTable(Scanner& scanner) {
    const std::optional<std::string> name = ParseString(scanner);
    if (!name) return false;
    Component table;
    table.path = findNamedFile(ChangeExtensionByKind(*name, FileKind::Tab), scanner.charset(), tabPath_);
    table.alias = TableNameFromPath(table.path);

    while (true) {
        if (scanner.accept("as")) {
            const std::optional<std::string> alias = parseConverted(scanner, ParseNameValue);
            if (!alias) return false;
            table.alias = *alias;
        } else if (!scanner.accept("hide") && !scanner.accept("interactive") && !scanner.accept("readonly")) {
            break;
        }
    }
    const FileId claim = RegisterFile(table.path, FileKind::Tab);
    return claim && runGuarded(false, [&] {
               table.fieldNames = ReadTableFields(table.path);
               tables_.push_back(std::move(table));
               return true;
           });
}

bool ViewCollector::DescribeCreateView(Scanner& scanner) {
    if (!ParseNameValue(scanner) || !scanner.ExpectToken("as") || !scanner.ExpectToken("select")) return false;
    const bool selectsAll = scanner.accept("*");
    if (!(selectsAll || parseColumns(scanner)) || !parseFromList(scanner) || !parseJoins(scanner)) return false;

    std::erase_if(tables_, [](const Component& table) { return table.fromPosition == 0; });
    if (!ResolveDescribedColumns()) return false;
    if (selectsAll) ExpandSelectAll();
    return CheckJoinChain();
}

void ViewCollector::addColumn(const Reference& reference, const std::string& alias) {
    columns_.push_back({reference, alias});
}

bool ViewCollector::parseColumns(Scanner& scanner) {
    do {
        const std::optional<std::string> reference = parseConverted(scanner, ParseQualifiedName);
        if (!reference) return false;
        std::optional<std::string> alias = "";
        if (!scanner.TokenIs("from") && !scanner.TokenIs(",")) alias = parseConverted(scanner, ParseString);
        if (!alias) return false;
        addColumn({*reference}, *alias);
    } while (scanner.accept(","));
    return true;
}

bool ViewCollector::parseFromList(Scanner& scanner) {
    if (!scanner.ExpectToken("from")) return false;
    int position = 0;
    do {
        const std::optional<std::string> name = parseConverted(scanner, ParseNameValue);
        if (!name) return false;
        const auto table = std::ranges::find_if(tables_, [&](const Component& each) { return each.isNamed(*name); });
        if (table != tables_.end()) table->fromPosition = ++position;
    } while (scanner.accept(","));
    return true;
}

bool ViewCollector::parseJoins(Scanner& scanner) {
    if (!scanner.ExpectToken("where")) return false;
    do {
        const std::optional<std::string> first = parseConverted(scanner, ParseQualifiedName);
        if (!first || !scanner.ExpectToken("=")) return false;
        const std::optional<std::string> second = parseConverted(scanner, ParseQualifiedName);
        if (!second) return false;
        joins_.push_back({{*first}, {*second}});
    } while (scanner.accept("and"));
    return true;
}

void ViewCollector::ExpandSelectAll() {
    for (int table = 0; table < std::ssize(tables_); ++table) {
        for (const std::string& field : tables_[table].fieldNames) addColumn({field, table}, "");
    }
}

bool ViewCollector::ResolveDescribedColumns() {
    return std::ranges::all_of(columns_, [&](Column& column) { return resolve(column.reference); }) &&
           std::ranges::all_of(joins_, [&](Join& join) { return resolve(join.first) && resolve(join.second); });
}

bool ViewCollector::resolve(Reference& reference) const {
    const std::size_t point = reference.field.find('.');
    const auto isField = [&](const std::string& name) { return EqualTextNoCase(name, reference.field); };
    const auto table = std::ranges::find_if(tables_, [&](const Component& each) {
        return point == std::string::npos ? std::ranges::any_of(each.fieldNames, isField)
                                          : each.isNamed(reference.field.substr(0, point));
    });
    if (table == tables_.end()) {
        PushError(error::unknownColumn, reference.field);
        return false;
    }
    reference.table = static_cast<int>(table - tables_.begin());
    if (point != std::string::npos) reference.field.erase(0, point + 1);
    return true;
}

/// Callers take the first joins for those that link each table to the next, so it is these that must do so.
bool ViewCollector::CheckJoinChain() const {
    int chained = 0;
    for (const Join& join : joins_) {
        if (tables_[join.first.table].fromPosition != chained + 1) break;
        if (tables_[join.second.table].fromPosition != chained + 2) break;
        ++chained;
    }
    if (chained + 1 == std::ssize(tables_)) return true;
    PushError(error::joinsNotChained);
    return false;
}

TbxlTableDescription* ViewCollector::newDescription() const {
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
    return new TbxlTableDescription{static_cast<std::int32_t>(tables_.size()), tables.release(),
                                    static_cast<std::int32_t>(columns_.size()), columns.release(), joins.release()};
}

void ViewCollector::freeDescription(TbxlTableDescription* description) {
    if (!description) return;
    delete[] description->joins;
    delete[] description->columns;
    delete[] description->tables;
    delete description;
}

}  // namespace tabrix

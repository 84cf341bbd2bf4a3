#include "tables/open_table.h"

#include <algorithm>
#include <utility>

#include "platform/named_column.h"
#include "platform/numbers.h"
#include "platform/text.h"
#include "tables/errors/cleanup.h"
#include "tables/errors/export_frame.h"
#include "tables/table/rows.h"
#include "tables/table/table_slots.h"
#include "tables/table/work_table.h"

namespace tabrix {
namespace {

const FieldRecord& fieldOf(const TableObject& table, int field) {
    if (field < 1 || field > std::ssize(table.fields())) {
        throw TableError(error::badArgument, "field " + std::to_string(field) + " of " + table.path());
    }
    return table.fields()[field - 1];
}

}  // namespace

void checkResult(int result) {
    if (result != 0) return;
    require(isLibraryStarted(), error::notStarted);
    throw lastFailure().value_or(TableError(error::badArgument));
}

Table Table::open(const std::string& path, int mode) {
    Table table;
    throwing([&] { table.handle_ = AddTableSlot(OpenTable(path, static_cast<AccessMode>(mode))); });
    return table;
}

Table Table::create(const std::string& path, const TableLayout& layout) {
    Table table;
    throwing([&] { table.handle_ = AddTableSlot(CreateTable(path, layout)); });
    if (layout.charset) table.useOwnCharset();
    return table;
}

Table::Table(Table&& other) noexcept : handle_(std::exchange(other.handle_, 0)), row_(other.row_) {}

Table& Table::operator=(Table&& other) noexcept {
    Table taken(std::move(other));
    std::swap(handle_, taken.handle_);
    row_ = taken.row_;
    return *this;
}

Table::~Table() {
    if (handle_ != 0) attempt([&] { CloseTable(std::move(slotOf(handle_))); });
}

std::string Table::path() const {
    return tableOf(handle_).path();
}

bool Table::isWritable() const {
    return tableOf(handle_).mode == AccessMode::Update;
}

int Table::rowCount() const {
    return tableOf(handle_).data.rowCount;
}

int Table::fieldCount() const {
    return static_cast<int>(tableOf(handle_).fields().size());
}

std::vector<TbxlFieldInfo> Table::fields() const {
    return fieldInfoOf(tableOf(handle_));
}

int Table::findField(std::string_view name) const {
    const TableObject& table = tableOf(handle_);
    for (int field = 1; field <= fieldCount(); ++field) {
        if (EqualTextNoCase(table.fieldName(fieldOf(table, field)), name, table.exchangeCharset())) return field;
    }
    return 0;
}

int Table::fieldMeantBy(int column) const {
    const std::string name = platform::nameOfColumn(column);
    if (name.empty()) return column;
    // In UTF-8 first, since the user's own character set may lack letters that the table has.
    const TableObject& table = tableOf(handle_);
    const auto isMeant = [&](const FieldRecord& field) {
        const std::string stored = ConvertStringCharset(field.name, table.definition.charset, charset());
        return platform::equalsNoCase(CharsetTextToUtf8(stored, charset()).value_or(stored), name);
    };
    const auto found = std::ranges::find_if(table.fields(), isMeant);
    const int field = found != table.fields().end() ? int(found - table.fields().begin()) + 1 : findField(name);
    require(field != 0, error::unknownColumn, path() + ", column " + name);
    return field;
}

const TableState& Table::state() const {
    return tableOf(handle_).state;
}

std::optional<TbxlCoordSys> Table::coordSys() const {
    const geo::TableObjects& objects = tableOf(handle_).objects;
    return objects.hasStore() ? std::optional(geo::recordOf(geo::GetStoreCoordSys(objects.store()))) : std::nullopt;
}

const MetadataTree& Table::metadata() const {
    return tableOf(handle_).definition.metadata;
}

CharsetId Table::charset() const {
    return DataCharset(tableOf(handle_).data.options);
}

void Table::useOwnCharset() {
    tableOf(handle_).data.textsInOwnCharset = true;
}

bool Table::fetch(int row) {
    row_ = row;
    return throwing([&] { return readRecord(tableOf(handle_), row); });
}

const TableValue& Table::value(int field) const {
    return fieldOf(tableOf(handle_), field).value;
}

std::optional<double> Table::number(int field) const {
    TableObject& table = tableOf(handle_);
    const TableValue& held = fieldOf(table, field).value;
    if (held.kind == FieldType::Char) return platform::parseReal(held.text);
    const bool isReal = held.kind == FieldType::Float || held.kind == FieldType::Decimal;
    if (!isReal && !IsIntegerKind(held.kind) && held.kind != FieldType::Logical)
        return platform::parseReal(ValueToText(held));
    const double number = isReal ? held.real : static_cast<double>(held.integer);
    if (isReal && number == numericNull) return std::nullopt;
    if (number != 0) return number;
    return LacksNumber(table.data, table.fields(), field - 1) ? std::nullopt : std::optional(number);
}

Cell Table::cell(int field) const {
    const TableValue& held = value(field);
    return IsNumericKind(held.kind) && !number(field) ? Cell(numericNull) : Cell(held);
}

std::string Table::text(int field) const {
    const FieldRecord& record = fieldOf(tableOf(handle_), field);
    return ValueToDisplayText(record.value, record.decimals);
}

std::string Table::rowText() const {
    std::string text;
    appendRowText(text, tableOf(handle_), false);
    return text;
}

TbxlObject Table::object() const {
    TbxlObject record;
    throwing([&] { tableOf(handle_).objects.read(row_, record); });
    return record;
}

int Table::insertRow(std::span<const Cell> cells, const TbxlObject* object) {
    return throwing([&] {
        TableObject& table = changeableTableOf(handle_);
        fillFromCells(table, cells);
        appendRow(table, object);
        return row_ = table.data.rowCount;
    });
}

int Table::insertRowText(std::string_view text, const TbxlObject* object) {
    return throwing([&] {
        TableObject& table = changeableTableOf(handle_);
        fillFromText(table, text);
        appendRow(table, object);
        return row_ = table.data.rowCount;
    });
}

int Table::insertRow(std::initializer_list<Cell> cells, const TbxlObject* object) {
    return insertRow(std::span(cells), object);
}

void Table::setValue(int row, int field, const Cell& cell) {
    throwing([&] {
        TableObject& table = changeableTableOf(handle_);
        // The cell may point at a value of the current row, which the read overwrites.
        FieldRecord changed = fieldOf(table, field);
        storeCell(changed, cell, table.exchangeCharset());
        requireRecord(table, row);
        row_ = row;
        changeField(table, field - 1, std::move(changed.value));
        rewriteRow(table, row, true, nullptr);
    });
}

void Table::setObject(int row, const TbxlObject& object) {
    throwing([&] {
        TableObject& table = changeableTableOf(handle_);
        requireRecord(table, row);
        row_ = row;
        rewriteRow(table, row, false, &object);
    });
}

void Table::close() {
    throwing([&] { CloseTable(std::move(slotOf(std::exchange(handle_, 0)))); });
}

void Table::remove() {
    checkResult(TbxlDeleteTable(handle_));
    handle_ = 0;
}

}  // namespace tabrix

#include "tables/table/rows.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <utility>

#include "platform/numbers.h"
#include "tables/marked_text.h"
#include "tables/table_error.h"
#include "tables/values/decimal_rounding.h"
#include "tables/values/row_text.h"

namespace tabrix {
namespace {

/// The columns of a row text, one for each field; the next call reuses the list.
std::span<const std::string_view> columnsFor(const TableObject& table, std::string_view text) {
    static std::vector<std::string_view> columns;
    SplitRow(text, columns);
    columns.resize(table.fields().size());
    return columns;
}

void storeText(FieldRecord& field, std::string_view text, CharsetId charset) {
    if (field.type == FieldType::Char && !markedUtf8(text)) text = CutText(text, field.width, charset);
    MakeValueFromText(text, field.type, 0, field.decimals, field.value);
}

void storeColumn(FieldRecord& field, std::string_view column, CharsetId charset) {
    if (column.starts_with('"')) return storeText(field, UnquoteText(column), charset);
    storeText(field, column, charset);
}

template <class Integer>
std::int64_t nearestOf(std::int64_t number) {
    return std::clamp<std::int64_t>(number, std::numeric_limits<Integer>::min(), std::numeric_limits<Integer>::max());
}

/// Stores the content of a cell in a field, without a detour through text where the kinds allow.
struct CellStore {
    FieldRecord& field;
    CharsetId charset;

    void operator()(std::monostate) const { ClearValue(field.value); }
    void operator()(std::string_view text) const { storeText(field, text, charset); }

    void operator()(double number) const {
        const bool isNull = !std::isfinite(number) || number == numericNull;
        if (field.type == FieldType::Float || (field.type == FieldType::Decimal && isNull)) {
            field.value.real = isNull ? numericNull : number;
        } else if (isNull) {
            ClearValue(field.value);
        } else if (field.type == FieldType::Decimal) {
            field.value.real = roundForColumn(number, field.decimals);
        } else if (IsIntegerKind(field.type)) {
            (*this)(RoundToInt64(number).value_or(number < 0 ? INT64_MIN : INT64_MAX));
        } else {
            storeText(field, platform::formatExact(number), charset);
        }
    }

    void operator()(std::int64_t number) const {
        switch (field.type) {
            case FieldType::Smallint: field.value.integer = nearestOf<std::int16_t>(number); break;
            case FieldType::Integer: field.value.integer = nearestOf<std::int32_t>(number); break;
            case FieldType::LargeInt: field.value.integer = number; break;
            case FieldType::Decimal:
            case FieldType::Float: field.value.real = static_cast<double>(number); break;
            default: storeText(field, std::to_string(number), charset);
        }
    }

    void operator()(const TableValue* value) const {
        if (IsIntegerKind(value->kind)) return (*this)(value->integer);
        if (IsNumericKind(value->kind)) return (*this)(value->real);
        if (value->kind == FieldType::Char) return storeText(field, value->text, charset);
        if (field.type == FieldType::Char) return storeText(field, ValueToText(*value), charset);
        AssignValue(field.value, *value);
    }
};

void insertObject(TableObject& table, int row, const TbxlObject& record) {
    const geo::MapObject& object = table.objects.prepare(record);
    TableVersions& versions = table.definition.versions;
    const TableVersions needed =
        MinimumVersionForObject(versions, object, geo::GetStoreCoordSys(table.objects.store()));
    if (needed != versions) {
        const TableVersions before = std::exchange(versions, needed);
        try {
            SaveTableDefinition(table);
        } catch (const TableError& failure) {
            versions = before;
            if (failure.id() == error::fileReadOnly) throw;
            throw TableError(error::objectNotInserted, table.path(), failure.cause());
        }
    }
    table.objects.put(row, object);
}

}  // namespace

bool readRecord(TableObject& table, int row) {
    const RowRead read = ReadDataRecord(table.data, table.fields(), row);
    if (read != RowRead::Failed) return read == RowRead::Read;
    throw TableError(error::rowUnreadable, "row " + std::to_string(row) + " of " + table.path());
}

void requireRecord(TableObject& table, int row) {
    require(readRecord(table, row), error::rowUnreadable, table.path());
}

void appendRowText(std::string& text, const TableObject& table, bool raw) {
    for (const FieldRecord& field : table.fields()) {
        if (&field != &table.fields().front()) text += '\t';
        if (raw || IsNumericKind(field.type)) {
            AppendDisplayText(text, field.value, field.decimals);
        } else if (field.type == FieldType::Char) {
            AppendQuotedText(text, field.value.text);
        } else {
            AppendQuotedText(text, ValueToDisplayText(field.value, field.decimals));
        }
    }
}

std::optional<TableValue> numberIn(const Cell& cell) {
    if (const auto* real = std::get_if<double>(&cell.content())) return TableValue::ofReal(*real);
    if (const auto* integer = std::get_if<std::int64_t>(&cell.content())) return TableValue::ofInteger(*integer);
    const auto* value = std::get_if<const TableValue*>(&cell.content());
    return value && IsNumericKind((*value)->kind) ? std::optional(**value) : std::nullopt;
}

void storeCell(FieldRecord& field, const Cell& cell, CharsetId charset) {
    std::visit(CellStore{field, charset}, cell.content());
}

void fillFromText(TableObject& table, std::string_view text) {
    const CharsetId charset = table.exchangeCharset();
    const auto columns = columnsFor(table, text);
    for (std::size_t field = 0; field < columns.size(); ++field) {
        storeColumn(table.fields()[field], columns[field], charset);
    }
}

void fillFromCells(TableObject& table, std::span<const Cell> cells) {
    const CharsetId charset = table.exchangeCharset();
    FieldList& fields = table.fields();
    // Cells may point at the values of this very table, which must not change before all are taken.
    const bool aliased = std::ranges::any_of(cells, [&](const Cell& cell) {
        const auto* value = std::get_if<const TableValue*>(&cell.content());
        return value && !std::less()(*value, &fields.front().value) && !std::less()(&fields.back().value, *value);
    });
    FieldList copy = aliased ? fields : FieldList();
    FieldList& target = aliased ? copy : fields;
    for (std::size_t field = 0; field < target.size(); ++field) {
        storeCell(target[field], field < cells.size() ? cells[field] : Cell(), charset);
    }
    if (aliased) std::ranges::move(copy, fields.begin());
}

void changeFromText(TableObject& table, std::string_view text, bool raw) {
    const auto columns = columnsFor(table, text);
    for (std::size_t index = 0; index < columns.size(); ++index) {
        FieldRecord& field = table.fields()[index];
        const std::string shown = ValueToDisplayText(field.value, field.decimals);
        field.changed = UnquoteText(columns[index]) != shown && !(raw && columns[index] == shown);
        if (field.changed) storeColumn(field, columns[index], table.exchangeCharset());
    }
}

void changeField(TableObject& table, std::size_t field, TableValue value) {
    for (FieldRecord& each : table.fields()) each.changed = false;
    FieldRecord& target = table.fields()[field];
    target.changed = true;
    target.value = std::move(value);
}

void appendRow(TableObject& table, const TbxlObject* object) {
    table.endKeySearches();
    table.indexes.insertRow();
    if (object && object->type != TbxlObjectType::Empty) insertObject(table, table.data.rowCount, *object);
}

void rewriteRow(TableObject& table, int row, bool withFields, const TbxlObject* object) {
    table.endKeySearches();
    const geo::MapObject* prepared = object ? &table.objects.prepare(*object) : nullptr;
    if (withFields) table.indexes.updateRow(row);
    if (prepared) table.objects.put(row, *prepared);
}

}  // namespace tabrix

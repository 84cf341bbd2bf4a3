#include "tables/records/sheets/sheet_table.h"

#include <algorithm>
#include <limits>

#include "platform/numbers.h"
#include "tables/errors/message_table.h"
#include "tables/records/sheets/sheet_record.h"
#include "tables/syntax/identifiers.h"
#include "tables/table_error.h"
#include "tables/values/field_limits.h"

namespace tabrix {
namespace {

constexpr int entireWorksheetMessage = 2202;
constexpr int widestDecimal = 19;

/// A number keeps all its digits in a column of texts.
std::string textOf(const TableValue& value) {
    return value.kind == FieldType::Float ? platform::formatExact(value.real) : ValueToText(value);
}

}  // namespace

std::string Worksheet::entireWorksheet() {
    return GetMessageText(entireWorksheetMessage);
}

SheetTable::SheetTable(TableDataType type, std::string bytes, std::string path, const std::string& rangeText)
    : type_(type), bytes_(std::move(bytes)), path_(std::move(path)) {
    if (bytes_.size() > std::numeric_limits<std::uint32_t>::max()) throwDamaged();
    try {
        sheet_ = type == TableDataType::Xls ? OpenBiffFile(bytes_, path_) : OpenLotusFile(bytes_, path_);
        range_ = sheet_->resolveRange(rangeText);
        cells_ = sheet_->selectSheet(range_.sheet);
    } catch (const DamagedWorksheet&) {
        throwDamaged();
    }
    std::erase_if(cells_, [&](const SheetCell& cell) {
        const auto [row, column] = cell.address;
        return row < range_.first.row - 1 || row > range_.last.row || column < range_.first.column ||
               column > range_.last.column;
    });
    if (!std::ranges::is_sorted(cells_, {}, &SheetCell::address)) {
        std::ranges::stable_sort(cells_, {}, &SheetCell::address);
    }
    cells_.erase(std::ranges::unique(cells_, {}, &SheetCell::address).begin(), cells_.end());
}

FieldList SheetTable::describeFields(bool titles) const {
    FieldList fields;
    for (int column = range_.first.column; column <= range_.last.column; ++column) {
        fields.push_back(sheet_->blankField(column));
    }
    // A number in a column of texts may be longer than the width that its kind is given.
    std::vector<std::size_t> longestNumbers(fields.size());
    for (const SheetCell& cell : cells_) {
        const std::size_t index = cell.address.column - range_.first.column;
        const TableValue value = valueOf(cell);
        if (cell.address.row >= range_.first.row) {
            sheet_->mergeCell(fields[index], cell, value);
            if (value.kind != FieldType::Float) continue;
            longestNumbers[index] = std::max(longestNumbers[index], textOf(value).size());
        } else if (const std::string name = MakeValidIdentifier(ValueToText(value), CurrentCharset());
                   titles && !name.empty()) {
            fields[index].name = name;
        }
    }
    for (std::size_t index = 0; index < fields.size(); ++index) {
        FieldRecord& field = fields[index];
        if (field.type == FieldType::Empty) field = {.name = field.name, .type = FieldType::Char};
        if (field.type == FieldType::Decimal && field.width > widestDecimal) field.type = FieldType::Float;
        if (field.type != FieldType::Decimal) field.decimals = 0;
        if (field.type != FieldType::Char) continue;
        field.width = std::clamp(std::max(field.width, static_cast<int>(longestNumbers[index])), 1, maxCharWidth);
    }
    return fields;
}

void SheetTable::readRow(int row, FieldList& fields) const {
    for (FieldRecord& field : fields) {
        ClearValue(field.value);
        field.value.kind = field.type;
    }
    for (const SheetCell& cell : cellsOfRow(range_.first.row + row - 1)) {
        TableValue& target = fields.at(cell.address.column - range_.first.column).value;
        const TableValue value = valueOf(cell);
        if (target.kind == FieldType::Char) {
            target.text = textOf(value);
        } else if (value.kind == FieldType::Char) {
            makeValueFromCell(value.text, target.kind, -1, target);
        } else {
            AssignValue(target, value);
        }
        target.text.resize(CutText(target.text, maxCharWidth).size());
    }
}

bool SheetTable::hasNumber(int row, int column) const {
    const CellAddress address{range_.first.row + row - 1, range_.first.column + column - 1};
    const auto cell = std::ranges::lower_bound(cells_, address, {}, &SheetCell::address);
    if (cell == cells_.end() || cell->address != address) return false;
    const TableValue value = valueOf(*cell);
    return value.kind == FieldType::Char ? numberOfCell(value.text).has_value() : value.kind != FieldType::Empty;
}

WorksheetOptions SheetTable::guessOptions() const {
    if (cells_.empty()) return {};
    const int topRow = cells_.front().address.row;
    const auto isText = [&](const SheetCell& cell) { return valueOf(cell).kind == FieldType::Char; };
    if (topRow == range_.last.row || std::ranges::none_of(cellsOfRow(topRow), isText)) return {};
    CellRange below = range_;
    below.first.row = topRow + 1;
    return {.range = sheet_->textOfRange(below), .titles = true};
}

std::span<const SheetCell> SheetTable::cellsOfRow(int sheetRow) const {
    return std::ranges::equal_range(cells_, sheetRow, {}, [](const SheetCell& cell) { return cell.address.row; });
}

TableValue SheetTable::valueOf(const SheetCell& cell) const {
    try {
        return sheet_->cellValue(cell);
    } catch (const DamagedWorksheet&) {
        throwDamaged();
    }
}

void SheetTable::throwDamaged() const {
    throw TableError(type_ == TableDataType::Xls ? error::notAWorkbook : error::notALotusSheet, path_);
}

}  // namespace tabrix

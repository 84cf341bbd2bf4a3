#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "platform/door.h"
#include "tables/records/sheets/worksheet.h"
#include "tables/records/table_data.h"

namespace tabrix LU_DOOR {

/// A range of a worksheet file as fields and rows. The file is held in memory with a sorted list of the range's cells,
/// so rows are read in any order at the same cost, and the file's own indexes need not be trusted. Failures throw
/// `TableError`.
class SheetTable {
public:
    /// `type` is Xls or Wks; `path` names the file in messages.
    SheetTable(TableDataType type, std::string bytes, std::string path, const std::string& rangeText);
    SheetTable(const SheetTable&) = delete;
    SheetTable& operator=(const SheetTable&) = delete;

    int rowCount() const { return range_.rowCount(); }
    int columnCount() const { return range_.columnCount(); }
    int tableVersion() const { return sheet_->tableVersion(); }

    /// The fields that suit the range's columns. With `titles` the row above the range names them.
    FieldList describeFields(bool titles) const;
    /// Reads a row, counted from 1, into the fields. A cell that doesn't fit its field leaves it empty.
    void readRow(int row, FieldList& fields) const;
    /// Whether a cell (both counted from 1) holds a number, a date or a truth, or a text that is a number.
    bool hasNumber(int row, int column) const;

    /// The options under which the first row of the entire worksheet gives titles, unless it holds only numbers.
    WorksheetOptions guessOptions() const;

private:
    std::span<const SheetCell> cellsOfRow(int sheetRow) const;
    TableValue valueOf(const SheetCell& cell) const;
    [[noreturn]] void throwDamaged() const;

    TableDataType type_;
    std::string bytes_;
    std::string path_;
    std::unique_ptr<Worksheet> sheet_;
    CellRange range_;
    std::vector<SheetCell> cells_;  ///< Those of the range and of the row above it.
};

}  // namespace tabrix

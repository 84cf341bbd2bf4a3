#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/door.h"

namespace tabrix LU_DOOR {

/// The place of a cell. Rows, columns and sheets of a worksheet count from 0.
struct CellAddress {
    int row = 0;
    int column = 0;

    auto operator<=>(const CellAddress&) const = default;
};

/// A rectangle of cells on one sheet, with both corners. As it stands it is empty.
struct CellRange {
    int sheet = 0;
    CellAddress first{};
    CellAddress last{-1, -1};

    int rowCount() const { return last.row - first.row + 1; }
    int columnCount() const { return last.column - first.column + 1; }
    bool isEmpty() const { return rowCount() < 1 || columnCount() < 1; }

    /// Grows to hold the cell.
    void include(CellAddress cell);
};

/// Takes "C7" or "R7C3" off the front of the text.
std::optional<CellAddress> ParseCellAddress(std::string_view& text);
/// Takes the ":" or ".." between two addresses off the front of the text.
bool takeRangeSign(std::string_view& text);

/// The letters of a column: A, B ... Z, AA ...
std::string columnLetters(int column);
/// A range as text, "A2:E4", without the sheet.
std::string addressText(const CellRange& range);

}  // namespace tabrix

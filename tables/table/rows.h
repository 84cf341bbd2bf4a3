#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "tables/table/table.h"
#include "tables/values/cell.h"

/// A row travels through the values of its table's fields. Failures throw.
namespace tabrix {

/// Reads a row into the fields; false for a deleted one. One that isn't there or can't be read is a failure (1925).
bool readRecord(TableObject& table, int row);
/// The same, where a deleted row is a failure too.
void requireRecord(TableObject& table, int row);

/// Appends the fields' values as a row text; `raw` leaves out the quotes.
void appendRowText(std::string& text, const TableObject& table, bool raw);

/// The number in a cell; nothing for a cell of another kind.
std::optional<TableValue> numberIn(const Cell& cell);

/// Gives a field the value of a cell, whose text is in `charset`.
void storeCell(FieldRecord& field, const Cell& cell, CharsetId charset);

/// Fills all fields, for a new row.
void fillFromText(TableObject& table, std::string_view text);
void fillFromCells(TableObject& table, std::span<const Cell> cells);

/// Change the row that was read. Only fields whose column differs from their text, or the one field, count as changed.
void changeFromText(TableObject& table, std::string_view text, bool raw);
void changeField(TableObject& table, std::size_t field, TableValue value);

/// Appends the fields' values as a row with that object, if any. The row stays when only its object fails.
void appendRow(TableObject& table, const TbxlObject* object);
/// Writes the changed fields of a row, its object, or both. An object that is refused leaves the fields alone.
void rewriteRow(TableObject& table, int row, bool withFields, const TbxlObject* object);

}  // namespace tabrix

#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/door.h"
#include "tables/records/sheets/cell_range.h"
#include "tables/values/field.h"

namespace tabrix LU_DOOR {

/// A cell that holds something, and where its record lies in the file.
struct SheetCell {
    CellAddress address;
    std::uint32_t offset = 0;
};

/// The number of 31 December 9999 in worksheets, which count 1 January 1900 as day 1.
inline constexpr int lastSerialDay = 2958465;

/// The date of such a number. Worksheets also count a 29 February 1900, day 60, which reads as the 28th.
inline std::optional<DateParts> dateOfSerialDay(std::int32_t day) {
    return AddDaysToDate(day < 60 ? day + 1 : day, {1899, 12, 30});
}

/// An Excel or Lotus file as the driver of both sees it. It is read in one pass over bytes that must outlive it. A
/// damaged file throws `DamagedWorksheet`, every other failure a `TableError`.
class Worksheet {
public:
    virtual ~Worksheet() = default;

    /// The cells that a name or an address means; for an empty text those of the entire worksheet. The range is not
    /// empty and has no more columns than a table can.
    virtual CellRange resolveRange(std::string_view text) = 0;
    /// A text that resolves to a range on the sheet of the entire worksheet.
    virtual std::string textOfRange(const CellRange& range) const { return addressText(range); }
    /// Chooses the sheet of which the functions below speak, and gives its cells in the order of the file.
    virtual std::vector<SheetCell> selectSheet(int sheet) = 0;

    /// A cell's value. Texts are in the current character set; the kind is Empty for a blank and for what is no number.
    virtual TableValue cellValue(const SheetCell& cell) const = 0;

    /// The field of a column before any of its cells was seen, and the change that each of them makes to it.
    virtual FieldRecord blankField(int column) const = 0;
    virtual void mergeCell(FieldRecord& field, const SheetCell& cell, const TableValue& value) const = 0;

    /// The version that a definition of this file needs at least.
    virtual int tableVersion() const { return 0; }

protected:
    static constexpr int maxColumns = 250;

    /// The name under which ranges and messages know the entire worksheet.
    static std::string entireWorksheet();
};

std::unique_ptr<Worksheet> OpenBiffFile(std::string_view bytes, const std::string& path);
std::unique_ptr<Worksheet> OpenLotusFile(std::string_view bytes, const std::string& path);

}  // namespace tabrix

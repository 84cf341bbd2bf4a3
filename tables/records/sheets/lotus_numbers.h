#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string_view>
#include <vector>

#include "tables/records/sheets/cell_range.h"
#include "tables/records/sheets/sheet_record.h"
#include "tables/values/table_value.h"

// The numbers of Lotus files, and the formats that make dates and decimals of them.

namespace tabrix {

/// The ten bytes of an IEEE extended number. None for what no double holds, and for NA and ERR.
std::optional<double> decodeExtended(std::string_view bytes);
/// A WK3 number of 16 bits: a Smallint, or a Float that is a multiple of one of eight steps.
TableValue decodeSmallNumber(std::int16_t word);

/// What a format byte makes of a number.
struct LotusFormat {
    static constexpr int general = 0x7F;

    explicit LotusFormat(int formatByte);

    FieldType type = FieldType::Float;  ///< Float, Decimal, Date or Char
    int decimals = 0;
};

/// The format bytes of one WK3 sheet, which stand apart from its cells, in runs along each row.
class SheetFormats {
public:
    /// Takes in one format record of that sheet. False when the sheet has too many runs.
    bool add(const SheetRecord& record);
    LotusFormat at(CellAddress cell) const;

private:
    struct Run {
        int columnsEnd = 0;
        int format = 0;
    };

    int defaultFormat_ = LotusFormat::general;
    std::map<int, std::vector<Run>> runsOfRow_;
    std::map<int, int> rowSharedBy_;
    int runCount_ = 0;
};

}  // namespace tabrix

#pragma once

#include <cstdint>
#include <string_view>

#include "tables/values/table_value.h"

// What the numbers of Excel files mean: dates, times and postal codes are numbers in a format that shows them so.

namespace tabrix {

enum class NumberFormatKind : std::uint8_t { Plain, Date, FiveDigits, Time, DateTime };

/// What a format such as "dd.mm.yyyy" or "00000" makes of a number, judged by its letters.
NumberFormatKind ClassifyNumberFormat(std::string_view format);
/// The same for the formats that BIFF5 and BIFF8 files use without defining them.
NumberFormatKind builtInFormatKind(int index);

/// Unpacks an RK number, which is stored in 32 bits.
double decodeRk(std::uint32_t rk);

/// The value that a cell with this number shows; Empty for what is no number, or no day up to the year 9999.
TableValue formattedNumber(double number, NumberFormatKind kind, bool from1904);

}  // namespace tabrix

// Numbers and texts in the fixed-width fields of card images, and big-endian words.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "platform/door.h"

namespace gridimport LU_DOOR {

/// The field that begins at `position`, counted from 1 as the standards do. What lies behind the record's end is
/// left out, and so reads as blank.
constexpr std::string_view fieldAt(std::string_view record, std::size_t position, std::size_t width) {
    return position <= record.size() ? record.substr(position - 1, width) : std::string_view();
}

/// The integer that the field begins with, behind any blanks. Nothing without one, or when it exceeds 32 bits.
std::optional<std::int32_t> ParseFieldInt(std::string_view field);
/// The same, cut to 16 bits.
std::optional<std::int16_t> ParseFieldShort(std::string_view field);
/// The same, but nothing for a negative one.
std::optional<std::int32_t> ParseFieldUnsigned(std::string_view field);

struct FieldReal {
    double value = 0;
    int totalDigits = 0;        ///< From the first digit that is not 0
    int significantDigits = 0;  ///< Of those, up to the last that is not 0
};

/// The whole field as a real number, whose exponent may begin with D as Fortran writes it. A blank field is 0.
std::optional<FieldReal> ParseFieldReal(std::string_view field);
/// Takes such a number off the front of `text`, with the blanks before it. Without one `text` stays as it is.
std::optional<double> takeFortranReal(std::string_view& text);

/// The field up to its first NUL, less all that is blank or not printable at its end.
std::string_view TrimFieldEnd(std::string_view field);
std::string_view TrimTrailingSpace(std::string_view text);

/// Fills `words` from twice as many bytes, the high byte of each first.
void SwapBytes16(std::string_view bytes, std::span<std::uint16_t> words);

/// Degrees from a value packed as DDDMMSS.ss.
double PackedDmsToDegrees(double packed);

}  // namespace gridimport

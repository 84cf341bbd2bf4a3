#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>

#include "platform/door.h"
#include "tables/values/date_time.h"
#include "tables/values/number_text.h"

namespace tabrix LU_DOOR {

/// The type of a field, and the kind of a value. Callers and files know these numbers.
enum class FieldType : std::uint8_t {
    Empty = 0,
    Char = 1,
    Decimal = 2,
    Integer = 3,
    Smallint = 4,
    Date = 5,
    Logical = 6,
    HostOnly = 7,  ///< A kind of column that only the host fills: always empty here.
    Float = 8,
    Memo = 9,
    Time = 37,
    DateTime = 38,
    LargeInt = 39,
};

constexpr bool IsIntegerKind(FieldType kind) {
    return kind == FieldType::Integer || kind == FieldType::Smallint || kind == FieldType::LargeInt;
}

constexpr bool IsNumericKind(FieldType kind) {
    return IsIntegerKind(kind) || kind == FieldType::Decimal || kind == FieldType::Float;
}

constexpr bool IsMomentKind(FieldType kind) {
    return kind == FieldType::Date || kind == FieldType::Time || kind == FieldType::DateTime;
}

/// The Float that stands for "no value".
inline constexpr double numericNull = std::numeric_limits<double>::lowest();

/// One value of a field, or a constant of a statement. The kind says which members count. A value that is filled row
/// after row keeps its text's memory.
struct TableValue {
    FieldType kind = FieldType::Empty;
    DateParts date{};          ///< Date, DateTime
    TimeParts time{};          ///< Time, DateTime
    std::int64_t integer = 0;  ///< Integer, Smallint, LargeInt; Logical as 0 or 1
    double real = 0;           ///< Decimal, Float
    std::string text{};        ///< Char, Memo

    static TableValue ofText(std::string_view text) { return {.kind = FieldType::Char, .text = std::string(text)}; }
    static TableValue ofReal(double x, FieldType kind = FieldType::Float) { return {.kind = kind, .real = x}; }
    static TableValue ofInteger(std::int64_t n, FieldType kind = FieldType::LargeInt) {
        return {.kind = kind, .integer = n};
    }
    static TableValue ofLogical(bool truth) { return {.kind = FieldType::Logical, .integer = truth ? 1 : 0}; }
    static TableValue ofDate(DateParts date) { return {.kind = FieldType::Date, .date = date}; }
    static TableValue ofTime(TimeParts time) { return {.kind = FieldType::Time, .time = time}; }
    static TableValue ofDateTime(DateTimeParts moment) {
        return {.kind = FieldType::DateTime, .date = moment.date, .time = moment.time};
    }

    /// Member by member; `CompareValues` compares by meaning.
    bool operator==(const TableValue&) const = default;
};

/// Leaves the empty value of its kind: no text, 0, the empty date, the null time.
void ClearValue(TableValue& value);

/// Whether it holds a text, a number other than 0, a date or a time.
bool IsValueTrue(const TableValue& value);
/// Whether the text begins with 1, T or Y, in either case.
bool IsTrueText(std::string_view text);
/// `IsTrueText` for a text, else `IsValueTrue`.
bool ValueToLogical(const TableValue& value);

// Conversions. Dates and times count as their packed numbers. None for what can't be converted or doesn't fit.
std::optional<double> ValueToDouble(const TableValue& value);
std::optional<std::int16_t> ValueToInt16(const TableValue& value);
std::optional<std::int32_t> ValueToInt32(const TableValue& value);
std::optional<std::int64_t> ValueToInt64(const TableValue& value);
std::optional<DateParts> ValueToDate(const TableValue& value);
std::optional<TimeParts> ValueToTime(const TableValue& value);
std::optional<DateTimeParts> ValueToDateTime(const TableValue& value);

/// Converts the source into the destination's kind. False, with the empty value, when that can't be done.
bool AssignValue(TableValue& destination, const TableValue& source);
/// The source as a value of that kind. Throws 471 for a number that is too large for it, and 854 for all else.
TableValue convertedValue(const TableValue& source, FieldType kind);

/// Reads a text as a value of that kind. What doesn't parse gives the empty value; a number too
/// large for an integer kind does too, unless it has a point or an exponent: then the nearest that fits is taken.
/// Texts are cut to `maxLength` bytes (0: any length), Decimals rounded to `decimals` (negative: not at all).
void MakeValueFromText(std::string_view text, FieldType kind, int maxLength, int decimals, TableValue& value);

/// Reads the cell of a data file, as `numberOfCell` does for a numeric kind. False when the number is missing, or too
/// large for that kind; the value then is 0.
bool makeValueFromCell(std::string_view cell, FieldType kind, int decimals, TableValue& value);

/// The narrowest type that holds such a text without loss; Empty for a blank one.
FieldType GuessFieldTypeOfText(std::string_view text);

/// The value as a short text; `numericNull` is empty. `precision` gives a Decimal's decimals (negative: as needed).
std::string ValueToText(const TableValue& value, int precision = -1);
/// The value as row texts show it: as `ValueToText`, but every Float with 14 digits.
std::string ValueToDisplayText(const TableValue& value, int precision);
void AppendDisplayText(std::string& out, const TableValue& value, int precision);

/// Compares two values: -1, 0, 1, or `unordered` when just one is an empty date or time. None for those that can't be
/// compared. Texts compare by the sort order, reals as equal when they nearly are.
std::optional<int> CompareValues(const TableValue& a, const TableValue& b);

}  // namespace tabrix

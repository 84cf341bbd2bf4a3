// The functions of table_value.h that read values from texts and write them as texts.

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "platform/numbers.h"
#include "platform/text.h"
#include "tables/text/charset.h"
#include "tables/text/text_routines.h"
#include "tables/values/date_text.h"
#include "tables/values/decimal_rounding.h"
#include "tables/values/table_value.h"

namespace tabrix {
namespace {

constexpr int displayDigits = 14;
/// `numericNull` as row texts show it, with `displayDigits` digits.
constexpr double displayedNull = -1.7976931348623e308;
/// Up to this many digits every whole number survives in a Float.
constexpr std::size_t exactDigits = std::numeric_limits<double>::digits10;

template <class Integer>
Integer integerOfText(std::string_view text) {
    const auto number = ParseWholeNumber(text);
    if (!number || (!number->writtenAsReal && !std::in_range<Integer>(number->value))) return 0;
    using Limits = std::numeric_limits<Integer>;
    return static_cast<Integer>(std::clamp<std::int64_t>(number->value, Limits::min(), Limits::max()));
}

double orNull(double number) {
    return number == displayedNull ? numericNull : number;
}

double realOfText(std::string_view text) {
    const auto number = ParseReal(text);
    return number ? orNull(number->value) : 0;
}

void appendText(std::string& out, const TableValue& value, int precision) {
    switch (value.kind) {
        case FieldType::Empty:
        case FieldType::HostOnly: break;
        case FieldType::Char: out += value.text; break;
        case FieldType::Memo: out += "memo"; break;
        case FieldType::Integer:
        case FieldType::Smallint:
        case FieldType::LargeInt: AppendInteger(out, value.integer); break;
        case FieldType::Logical: out += value.integer != 0 ? 'T' : 'F'; break;
        case FieldType::Date: out += FormatDateValue(value.date); break;
        case FieldType::Time: out += FormatTimeValue(value.time); break;
        case FieldType::DateTime: out += FormatDateTimeValue({value.date, value.time}); break;
        case FieldType::Decimal:
        case FieldType::Float: {
            if (value.real == numericNull) break;
            const double withoutNegativeZero = value.real + 0.0;
            if (value.kind == FieldType::Decimal && precision >= 0) {
                AppendFixedDecimals(out, withoutNegativeZero, precision);
            } else {
                out += FormatRealGeneral(withoutNegativeZero);
            }
            break;
        }
    }
}

}  // namespace

bool IsTrueText(std::string_view text) {
    return !text.empty() && std::string_view("1TtYy").find(text.front()) != std::string_view::npos;
}

void MakeValueFromText(std::string_view text, FieldType kind, int maxLength, int decimals, TableValue& value) {
    ClearValue(value);
    value.kind = kind;
    switch (kind) {
        case FieldType::Char: value.text = maxLength > 0 ? CutText(text, maxLength) : text; break;
        case FieldType::Float: value.real = realOfText(text); break;
        case FieldType::Decimal:
            value.real = decimals >= 0 ? roundForColumn(realOfText(text), decimals) : realOfText(text);
            break;
        case FieldType::Integer: value.integer = integerOfText<std::int32_t>(text); break;
        case FieldType::Smallint: value.integer = integerOfText<std::int16_t>(text); break;
        case FieldType::LargeInt: value.integer = integerOfText<std::int64_t>(text); break;
        case FieldType::Logical: value.integer = IsTrueText(text) ? 1 : 0; break;
        case FieldType::Date: value.date = ParseDateText(text).value_or(DateParts{}); break;
        case FieldType::Time: value.time = ParseTimeText(text).value_or(TimeParts{}); break;
        case FieldType::DateTime: {
            const DateTimeParts moment = ParseDateTimeText(text).value_or(DateTimeParts{});
            value.date = moment.date;
            value.time = moment.time;
            break;
        }
        case FieldType::Empty:
        case FieldType::HostOnly:
        case FieldType::Memo: break;
    }
}

bool makeValueFromCell(std::string_view cell, FieldType kind, int decimals, TableValue& value) {
    if (!IsNumericKind(kind)) {
        MakeValueFromText(cell, kind, 0, decimals, value);
        return true;
    }
    if (IsIntegerKind(kind)) {
        std::string_view rest = cell;
        const auto whole = platform::takeInteger(rest);
        if (whole && TrimBlanks(rest).empty()) {
            MakeValueFromText(cell, kind, 0, decimals, value);
            return value.integer == *whole;
        }
    }
    ClearValue(value);
    value.kind = kind;
    const std::optional<double> number = numberOfCell(cell);
    if (!number) return false;
    if (IsIntegerKind(kind)) {
        std::string withPoint(cell);
        std::ranges::replace(withPoint, ',', '.');
        MakeValueFromText(withPoint, kind, 0, decimals, value);
        // One that the column can't hold would read as the highest or lowest that it can.
        const bool isHeld = std::abs(static_cast<double>(value.integer) - *number) < 1;
        if (!isHeld) value.integer = 0;
        return isHeld;
    }
    value.real = orNull(*number);
    if (kind == FieldType::Decimal && decimals >= 0) value.real = roundForColumn(value.real, decimals);
    return true;
}

FieldType GuessFieldTypeOfText(std::string_view text) {
    text = TrimBlanks(text);
    if (text.empty()) return FieldType::Empty;

    // Most numbers needn't be read as a real, which takes four times as long.
    std::string_view rest = text;
    const auto whole = platform::takeInteger(rest);
    if (whole && rest.empty()) {
        // Codes with leading zeros and long identifiers would lose digits as numbers.
        const std::size_t digits = text.size() - (platform::isDigit(text.front()) ? 0 : 1);
        if ((text.starts_with('0') && *whole != 0) || digits > exactDigits) return FieldType::Char;
        if (std::abs(*whole) <= std::numeric_limits<std::int16_t>::max()) return FieldType::Smallint;
        return std::abs(*whole) < std::numeric_limits<std::int32_t>::max() ? FieldType::Integer : FieldType::Float;
    }
    if (whole && rest.front() == '.' && std::ranges::all_of(rest.substr(1), platform::isDigit)) return FieldType::Float;

    const auto real = ParseReal(text);
    if (!real || !real->rest.empty()) return FieldType::Char;
    // Numbers with an exponent have a point or sign, or are as short as "2E05"; drill holes are called "24E001".
    const std::size_t sign = text.find_first_of(".eE");
    const bool isName = sign == text.npos || (text[sign] != '.' && text.size() > 4 && text.size() > sign + 2 &&
                                              text.find_first_of("+-") == text.npos);
    return isName ? FieldType::Char : FieldType::Float;
}

std::string ValueToText(const TableValue& value, int precision) {
    std::string text;
    appendText(text, value, precision);
    return text;
}

std::string ValueToDisplayText(const TableValue& value, int precision) {
    std::string text;
    AppendDisplayText(text, value, precision);
    return text;
}

void AppendDisplayText(std::string& out, const TableValue& value, int precision) {
    if (value.kind == FieldType::Float) {
        AppendSignificantDigits(out, value.real, displayDigits);
    } else {
        appendText(out, value, precision);
    }
}

}  // namespace tabrix

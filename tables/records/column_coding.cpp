#include "tables/records/column_coding.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

#include "platform/bytes.h"
#include "platform/code_page.h"
#include "tables/marked_text.h"
#include "tables/values/date_text.h"
#include "tables/values/decimal_rounding.h"

namespace tabrix {
namespace {

constexpr std::size_t dateBytes = 4;

DateParts getDate(const char* at) {
    return {platform::get<std::int16_t>(at), static_cast<std::uint8_t>(at[2]), static_cast<std::uint8_t>(at[3])};
}

void putDate(char* at, DateParts date) {
    if (date.isEmpty()) date = {};
    platform::put<std::int16_t>(at, date.year);
    at[2] = static_cast<char>(date.month);
    at[3] = static_cast<char>(date.day);
}

TimeParts getTime(const char* at) {
    return TimeFromMilliseconds(platform::get<std::int32_t>(at)).value_or(TimeParts{});
}

void setMoment(TableValue& value, DateTimeParts moment) {
    if (moment.isNull()) moment = {};
    value.date = moment.date;
    value.time = moment.time;
}

/// A time or date-time whose leading zeros another writer may have left blank.
template <class Parts>
Parts momentOfText(std::string_view text, std::optional<Parts> (*parse)(std::string_view),
                   std::optional<Parts> (*unpack)(std::int64_t)) {
    const auto packed = text.starts_with(' ') ? ParseInt64(TrimBlanks(text)) : std::nullopt;
    return (packed && packed->rest.empty() ? unpack(packed->value) : parse(text)).value_or(Parts{});
}

DateParts dateOfText(std::string_view text) {
    if (text.size() < 8) return {};
    const auto year = ParseInt16(text.substr(0, 4));
    const auto month = ParseInt16(text.substr(4, 2));
    const auto day = ParseInt16(text.substr(6, 2));
    if (!year || !month || !day || year->value < 0 || month->value <= 0 || day->value <= 0) return {};
    return {year->value, static_cast<std::uint8_t>(month->value), static_cast<std::uint8_t>(day->value)};
}

/// `numericNull` is written as blanks; once it was the lowest number that fits. Fewer nines may be meant as they are.
bool spellsNull(std::string_view text) {
    constexpr std::size_t fewestNines = 12;
    if (text.find_first_not_of(' ') == std::string_view::npos) return true;
    return text.size() > fewestNines && text.front() == '-' && text.find_first_not_of('9', 1) == std::string_view::npos;
}

void decodeFromText(const Column& column, std::string_view text, TableValue& value) {
    switch (column.coding) {
        case ColumnCoding::LogicalText: value.integer = IsTrueText(text) && text.front() != '1' ? 1 : 0; break;
        case ColumnCoding::DateText: value.date = dateOfText(text); break;
        case ColumnCoding::TimeText: value.time = momentOfText(text, ParseTimeText, TimeFromPacked); break;
        case ColumnCoding::DateTimeText:
            setMoment(value, momentOfText(text, ParseDateTimeText, DateTimeFromPacked));
            break;
        default:
            makeValueFromCell(text, column.type, -1, value);
            if (column.type == FieldType::Float && spellsNull(text)) value.real = numericNull;
    }
}

bool putText(std::string_view text, char padding, char* at, std::size_t width) {
    if (text.size() > width) return false;
    std::fill(std::copy(text.begin(), text.end(), at), at + width, padding);
    return true;
}

bool putChars(std::string_view text, const TextSets& sets, char padding, char* at, std::size_t width) {
    const auto marked = markedUtf8(text);
    if (marked || (sets.isInUtf8 && !isAscii(text) && (*sets.isInUtf8)())) {
        const std::string bytes(marked ? *marked : CharsetTextToUtf8(text, sets.values).value_or(std::string(text)));
        std::size_t length = std::min(bytes.size(), width);
        while (length > 0 && length < bytes.size() && (bytes[length] & 0xC0) == 0x80) --length;
        return putText(std::string_view(bytes).substr(0, length), padding, at, width);
    }
    if (sets.file == sets.values) return putText(CutText(text, width, sets.file), padding, at, width);
    return putText(CutText(ConvertStringCharset(text, sets.values, sets.file), width, sets.file), padding, at, width);
}

template <class Integer>
bool putInteger(char* at, std::int64_t n) {
    const bool fits = std::in_range<Integer>(n);
    if (fits) platform::put<Integer>(at, static_cast<Integer>(n));
    return fits;
}

std::string textOfValue(const Column& column, const TableValue& value) {
    std::string text;
    switch (column.coding) {
        case ColumnCoding::DecimalText:
            if (value.real == numericNull) return text;
            return FormatFixedDecimal(column.width, column.decimals, value.real);
        case ColumnCoding::IntegerText: AppendInteger(text, value.integer, column.width); return text;
        case ColumnCoding::DateText: return value.date.isEmpty() ? "00000000" : FormatDateValue(value.date);
        default: return ValueToText(value);
    }
}

}  // namespace

std::string_view utf8In(std::string_view text) {
    constexpr int longestCut = 3;
    for (int cut = 0; cut <= longestCut && !isAscii(text); ++cut, text.remove_suffix(1)) {
        if (platform::isUtf8(text)) return TrimTrailingBlanks(text);
    }
    return {};
}

void convertFromFile(std::string& text, const TextSets& sets) {
    if (isAscii(text)) return;
    const bool mayBeUtf8 = sets.readsUtf8 || (sets.isInUtf8 && (*sets.isInUtf8)());
    const std::string_view utf8 = mayBeUtf8 ? utf8In(text) : std::string_view();
    if (utf8.empty()) return ConvertStringInPlace(text, sets.file, sets.values);
    text = nearestCharsetText(utf8, sets.values);
}

void DecodeColumn(const Column& column, const char* record, const TextSets& sets, TableValue& value) {
    const char* at = record + column.offset;
    value.kind = column.type;
    switch (column.coding) {
        case ColumnCoding::Unsupported: ClearValue(value); break;
        case ColumnCoding::BlankPaddedText:
        case ColumnCoding::ZeroPaddedText:
            value.text = TrimTrailingBlanks({at, strnlen(at, column.width)});
            if (sets.readsUtf8 || sets.isInUtf8 || sets.file != sets.values) convertFromFile(value.text, sets);
            break;
        case ColumnCoding::Int16: value.integer = platform::get<std::int16_t>(at); break;
        case ColumnCoding::Int32: value.integer = platform::get<std::int32_t>(at); break;
        case ColumnCoding::Int64: value.integer = platform::get<std::int64_t>(at); break;
        case ColumnCoding::Double: value.real = platform::getF64(at); break;
        case ColumnCoding::LogicalByte: value.integer = *at != 0 ? 1 : 0; break;
        case ColumnCoding::DateBytes: value.date = getDate(at); break;
        case ColumnCoding::Milliseconds: value.time = getTime(at); break;
        case ColumnCoding::DateAndMilliseconds: setMoment(value, {getDate(at), getTime(at + dateBytes)}); break;
        default: decodeFromText(column, {at, column.width}, value);
    }
}

bool HoldsNoNumber(const Column& column, const char* record) {
    TableValue aside;
    const bool isText = column.coding == ColumnCoding::DecimalText || column.coding == ColumnCoding::IntegerText;
    return isText && !makeValueFromCell({record + column.offset, column.width}, column.type, -1, aside);
}

bool EncodeColumn(const Column& column, const TableValue& value, const TextSets& sets, bool trimText, char* record) {
    if (value.kind != column.type)
        return EncodeColumn(column, convertedValue(value, column.type), sets, trimText, record);
    char* at = record + column.offset;
    switch (column.coding) {
        case ColumnCoding::Unsupported: return false;
        case ColumnCoding::BlankPaddedText: return putChars(value.text, sets, ' ', at, column.width);
        case ColumnCoding::ZeroPaddedText:
            return putChars(trimText ? TrimTrailingBlanks(value.text) : value.text, sets, '\0', at, column.width);
        case ColumnCoding::Int16: return putInteger<std::int16_t>(at, value.integer);
        case ColumnCoding::Int32: return putInteger<std::int32_t>(at, value.integer);
        case ColumnCoding::Int64: return putInteger<std::int64_t>(at, value.integer);
        case ColumnCoding::Double: platform::putF64(at, value.real); return true;
        case ColumnCoding::LogicalByte: *at = value.integer != 0 ? 1 : 0; return true;
        case ColumnCoding::DateBytes: putDate(at, value.date); return true;
        case ColumnCoding::Milliseconds: return putInteger<std::int32_t>(at, TimeToMilliseconds(value.time));
        case ColumnCoding::DateAndMilliseconds: {
            const bool isNull = DateTimeParts{value.date, value.time}.isNull();
            putDate(at, isNull ? DateParts{} : value.date);
            return putInteger<std::int32_t>(at + dateBytes, isNull ? -1 : TimeToMilliseconds(value.time));
        }
        default: return putText(textOfValue(column, value), ' ', at, column.width);
    }
}

std::string FormatFixedDecimal(std::size_t width, int decimals, double value) {
    std::string text;
    if (std::isnan(value) || width == 0) return text.append(width, ' ');
    for (int shown = decimals; shown >= 0 && std::isfinite(value); --shown) {
        text.clear();
        AppendFixedDecimals(text, roundForColumn(value, shown), shown);
        const std::size_t firstDigit = text.starts_with('-') ? 1 : 0;
        if (text.size() > width && text.compare(firstDigit, 2, "0.") == 0) text.erase(firstDigit, 1);
        if (text.size() <= width) return text.insert(0, width - text.size(), ' ');
    }
    text.assign(width, '9');
    if (value < 0) text.front() = width > 1 ? '-' : '0';
    return text;
}

}  // namespace tabrix

#include "tables/values/table_value.h"

#include <utility>

#include "tables/table_error.h"
#include "tables/text/charset.h"
#include "tables/values/date_text.h"

namespace tabrix {
namespace {

template <class Integer>
std::optional<Integer> toNarrowInteger(const TableValue& value) {
    const auto wide = ValueToInt64(value);
    if (!wide || !std::in_range<Integer>(*wide)) return std::nullopt;
    return static_cast<Integer>(*wide);
}

/// What dates, times and date-times have in common: they come from nothing, from a text or from a packed number.
template <class Parts>
std::optional<Parts> toParts(const TableValue& value, std::optional<Parts> (*parse)(std::string_view),
                             std::optional<Parts> (*unpack)(std::int64_t)) {
    if (value.kind == FieldType::Empty) return Parts{};
    if (value.kind == FieldType::Char) return value.text.empty() ? Parts{} : parse(value.text);
    const auto packed = IsNumericKind(value.kind) ? ValueToInt64(value) : std::nullopt;
    return packed ? unpack(*packed) : std::nullopt;
}

template <class Member, class Result>
bool store(Member& member, const std::optional<Result>& result) {
    if (result) member = *result;
    return result.has_value();
}

bool convertInto(TableValue& target, const TableValue& source) {
    switch (target.kind) {
        case FieldType::Char: target.text = ValueToText(source); return true;
        case FieldType::Decimal:
        case FieldType::Float: return store(target.real, ValueToDouble(source));
        case FieldType::Integer: return store(target.integer, ValueToInt32(source));
        case FieldType::Smallint: return store(target.integer, ValueToInt16(source));
        case FieldType::LargeInt: return store(target.integer, ValueToInt64(source));
        case FieldType::Logical: target.integer = ValueToLogical(source) ? 1 : 0; return true;
        case FieldType::Date: return store(target.date, ValueToDate(source));
        case FieldType::Time: return store(target.time, ValueToTime(source));
        case FieldType::DateTime: {
            const auto moment = ValueToDateTime(source);
            if (moment) target = TableValue::ofDateTime(*moment);
            return moment.has_value();
        }
        case FieldType::Empty:
        case FieldType::HostOnly: return source.kind == target.kind;
        case FieldType::Memo: break;
    }
    return false;
}

template <class Parts>
std::optional<int> compareAs(std::optional<Parts> (*convert)(const TableValue&), int (*compare)(Parts, Parts),
                             const TableValue& a, const TableValue& b) {
    const auto left = convert(a);
    const auto right = convert(b);
    if (!left || !right) return std::nullopt;
    return compare(*left, *right);
}

int compareReals(double a, double b) {
    if (RealsNearlyEqual(a, b)) return 0;
    if (a < b) return -1;
    return a > b ? 1 : unordered;
}

}  // namespace

void ClearValue(TableValue& value) {
    value.date = {};
    value.time = {};
    value.integer = 0;
    value.real = 0;
    value.text.clear();
}

bool IsValueTrue(const TableValue& value) {
    switch (value.kind) {
        case FieldType::Empty:
        case FieldType::HostOnly: return false;
        case FieldType::Char: return !value.text.empty();
        case FieldType::Decimal:
        case FieldType::Float: return value.real != 0;
        case FieldType::Integer:
        case FieldType::Smallint:
        case FieldType::LargeInt:
        case FieldType::Logical: return value.integer != 0;
        case FieldType::Date: return !value.date.isEmpty();
        case FieldType::Time: return !value.time.isNull();
        case FieldType::DateTime: return !DateTimeParts{value.date, value.time}.isNull();
        case FieldType::Memo: break;
    }
    return false;
}

bool ValueToLogical(const TableValue& value) {
    return value.kind == FieldType::Char ? IsTrueText(value.text) : IsValueTrue(value);
}

std::optional<double> ValueToDouble(const TableValue& value) {
    // Adding 0 turns a negative zero into the plain one.
    if (value.kind == FieldType::Decimal || value.kind == FieldType::Float) return value.real + 0.0;
    if (value.kind == FieldType::Char) {
        const auto number = ParseReal(TrimBlanks(value.text));
        if (!number) return std::nullopt;
        return number->value + 0.0;
    }
    const auto whole = ValueToInt64(value);
    if (!whole) return std::nullopt;
    return static_cast<double>(*whole);
}

std::optional<std::int16_t> ValueToInt16(const TableValue& value) {
    return toNarrowInteger<std::int16_t>(value);
}

std::optional<std::int32_t> ValueToInt32(const TableValue& value) {
    return toNarrowInteger<std::int32_t>(value);
}

std::optional<std::int64_t> ValueToInt64(const TableValue& value) {
    switch (value.kind) {
        case FieldType::Empty: return 0;
        case FieldType::Char: {
            const std::string_view text = TrimBlanks(value.text);
            if (text.empty()) return 0;
            const auto number = ParseWholeNumber(text);
            if (!number || number->clamped) return std::nullopt;
            return number->value;
        }
        case FieldType::Decimal:
        case FieldType::Float: return RoundToInt64(value.real);
        case FieldType::Integer:
        case FieldType::Smallint:
        case FieldType::LargeInt:
        case FieldType::Logical: return value.integer;
        case FieldType::Date: return PackDate(value.date);
        case FieldType::Time: return PackTime(value.time);
        case FieldType::DateTime: return PackDateTime({value.date, value.time});
        case FieldType::HostOnly:
        case FieldType::Memo: break;
    }
    return std::nullopt;
}

std::optional<DateParts> ValueToDate(const TableValue& value) {
    if (value.kind == FieldType::Date || value.kind == FieldType::DateTime) return value.date;
    return toParts(value, ParseDateText, DateFromPacked);
}

std::optional<TimeParts> ValueToTime(const TableValue& value) {
    if (value.kind == FieldType::Time || value.kind == FieldType::DateTime) return value.time;
    return toParts(value, ParseTimeText, TimeFromPacked);
}

std::optional<DateTimeParts> ValueToDateTime(const TableValue& value) {
    switch (value.kind) {
        case FieldType::Date: return value.date.isEmpty() ? DateTimeParts{} : DateTimeParts{value.date, midnight};
        case FieldType::Time: return value.time.isNull() ? DateTimeParts{} : DateTimeParts{GetTodayDate(), value.time};
        case FieldType::DateTime: return DateTimeParts{value.date, value.time};
        default: return toParts(value, ParseDateTimeText, DateTimeFromPacked);
    }
}

bool AssignValue(TableValue& destination, const TableValue& source) {
    if (convertInto(destination, source)) return true;
    ClearValue(destination);
    return false;
}

TableValue convertedValue(const TableValue& source, FieldType kind) {
    TableValue converted{.kind = kind};
    if (AssignValue(converted, source)) return converted;
    const bool isTooLarge = IsIntegerKind(kind) && ValueToDouble(source);
    throw TableError(isTooLarge ? error::integerOutOfRange : error::notConvertible, ValueToText(source));
}

std::optional<int> CompareValues(const TableValue& a, const TableValue& b) {
    const auto either = [&](FieldType kind) { return a.kind == kind || b.kind == kind; };
    const auto bothOrText = [&](FieldType kind) {
        return either(kind) && (a.kind == b.kind || either(FieldType::Char));
    };
    if (bothOrText(FieldType::Date)) return compareAs(ValueToDate, CompareDates, a, b);
    if (bothOrText(FieldType::Time)) return compareAs(ValueToTime, CompareTimes, a, b);
    if (bothOrText(FieldType::DateTime)) return compareAs(ValueToDateTime, CompareDateTimes, a, b);
    if (IsIntegerKind(a.kind) && IsIntegerKind(b.kind)) return (a.integer > b.integer) - (a.integer < b.integer);
    if (IsNumericKind(a.kind) && IsNumericKind(b.kind)) return compareAs(ValueToDouble, compareReals, a, b);
    if (a.kind == FieldType::Char && b.kind == FieldType::Char) return CompareTextsSorted(a.text, b.text);
    if (either(FieldType::Logical)) return static_cast<int>(ValueToLogical(a)) - static_cast<int>(ValueToLogical(b));
    return std::nullopt;
}

}  // namespace tabrix

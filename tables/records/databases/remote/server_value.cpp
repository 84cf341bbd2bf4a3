/*
 * Carries single values between a server's columns and the fields of a table. When reading, a
 * binding that the driver filled becomes a ServerValue, then a TableValue, and ends up in a field;
 * when writing, a field's value becomes a ServerValue of the column's type, which then lends
 * itself out as a parameter. Casts between the two type enumerations rest on their equal numbers.
 */
#include "tables/records/databases/remote/server_value.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>

#include "tables/values/field_limits.h"

namespace tabrix {
namespace {

/// A Decimal has room for so many digits beside its sign and point.
constexpr int widestPrecision = maxDecimalWidth - 2;

bool holdsBytes(ServerType type) {
    return type == ServerType::Char || type == ServerType::LongText || type == ServerType::Bytes;
}

std::string hexTextOf(std::string_view bytes) {
    constexpr std::string_view digits = "0123456789ABCDEF";
    std::string text;
    for (const unsigned char byte : bytes) text += {digits[byte >> 4], digits[byte & 0x0F]};
    return text;
}

// Takes pairs of digits off the front and stops at the first that isn't hexadecimal, so text that
// is left over means failure. "4A6" gives the byte 4A, leaves "6" and returns none; an empty text
// gives no bytes, but succeeds.
std::optional<std::string> bytesOfHexText(std::string_view text) {
    std::string bytes;
    for (; text.size() >= 2; text.remove_prefix(2)) {
        unsigned char byte = 0;
        // The end pointer has to be checked, because "4G" would otherwise pass as the number 4.
        if (std::from_chars(text.data(), text.data() + 2, byte, 16).ptr != text.data() + 2) break;
        bytes += static_cast<char>(byte);
    }
    return text.empty() ? std::optional(bytes) : std::nullopt;
}

}  // namespace

FieldRecord fieldForServerColumn(const ServerColumn& column) {
    if (holdsBytes(column.type)) {
        // A byte shows as two digits, so 20 bytes need a width of 40. The product is taken in 64
        // bits so that a huge width can't overflow; a width of 0, or one too large for a field,
        // becomes the widest Char.
        const std::int64_t width = std::int64_t{column.width} * (column.type == ServerType::Bytes ? 2 : 1);
        return {.type = FieldType::Char,
                .width = width > 0 && width < maxCharWidth ? static_cast<int>(width) : maxCharWidth};
    }
    // LongText and Bytes, whose numbers no field type has, were dealt with above, so the cast is
    // valid for the rest.
    if (column.type != ServerType::Decimal) return {.type = static_cast<FieldType>(column.type)};
    if (column.precision < 1 || column.precision > widestPrecision) return {.type = FieldType::Float};
    // Two places are added for sign and point: precision 10 with scale 2 gives width 12 and 2
    // decimals.
    return {.type = FieldType::Decimal,
            .width = column.precision + 2,
            .decimals = std::clamp(column.scale, 0, column.precision)};
}

ServerValue ServerValue::fetchedInto(const RemoteColumnBinding& binding) {
    // The other members keep their defaults, whatever the binding still holds, so two nulls of one
    // type compare equal.
    if (binding.length == RemoteColumnBinding::null) return {binding.type};
    ServerValue value{binding.type, false, binding.number, binding.moment};
    if (!holdsBytes(binding.type)) return value;
    // A cut value has no length of its own; it filled the buffer. Texts then end at their NUL, but
    // bytes may contain zeros and keep the whole size.
    const std::size_t size = binding.length == RemoteColumnBinding::cut ? binding.bufferSize : binding.length;
    value.bytes.assign(binding.buffer, binding.type == ServerType::Bytes ? size : strnlen(binding.buffer, size));
    return value;
}

std::optional<ServerValue> ServerValue::of(const TableValue& value, ServerType type, CharsetId charset) {
    ServerValue made{.type = type};
    if (holdsBytes(type)) {
        const std::string text = ValueToText(value);
        // A text that can't be converted is sent as it stands, so only Bytes can lead to none
        // here.
        const auto bytes =
            type == ServerType::Bytes ? bytesOfHexText(text) : CharsetTextToUtf8(text, charset).value_or(text);
        if (!bytes) return std::nullopt;
        made.bytes = *bytes;
        made.isNull = text.empty();
    } else if (type == ServerType::Date || type == ServerType::Time || type == ServerType::DateTime) {
        if (type != ServerType::Time) made.moment.date = value.date;
        if (type != ServerType::Date) made.moment.time = value.time;
        // A DateTime needs both halves; if either is missing, the whole value is null.
        made.isNull =
            (type != ServerType::Time && value.date.isEmpty()) || (type != ServerType::Date && value.time.isNull());
    } else {
        const bool isReal = value.kind == FieldType::Float || value.kind == FieldType::Decimal;
        made.number = isReal ? value.real : static_cast<double>(value.integer);
        made.isNull = made.number == numericNull;
    }
    return made;
}

RemoteColumnBinding ServerValue::asParameter() const {
    const auto size = static_cast<std::int32_t>(bytes.size());
    // For a type without bytes the size is 0, which still marks the value as present, since only
    // negative lengths have a special meaning. The binding is valid only while this object lives
    // and its bytes stay unchanged.
    return {type, isNull ? RemoteColumnBinding::null : size, number, moment, const_cast<char*>(bytes.data()), size};
}

TableValue ServerValue::asTableValue(CharsetId charset) const {
    const auto kind = static_cast<FieldType>(type);
    switch (type) {
        case ServerType::Char:
        case ServerType::LongText: return TableValue::ofText(TrimTrailingBlanks(nearestCharsetText(bytes, charset)));
        case ServerType::Bytes: return TableValue::ofText(hexTextOf(bytes));
        case ServerType::Decimal:
        // Infinity and NaN become the number that `of` takes for a null.
        case ServerType::Float: return TableValue::ofReal(std::isfinite(number) ? number : numericNull, kind);
        case ServerType::Integer:
        case ServerType::Smallint: return TableValue::ofInteger(RoundToInt64(number).value_or(0), kind);
        case ServerType::Logical: return TableValue::ofLogical(number != 0);
        default: return {.kind = kind, .date = moment.date, .time = moment.time};
    }
}

void ServerValue::storeIn(FieldRecord& field, CharsetId charset) const {
    field.value = convertedValue(asTableValue(charset), field.type);
    // The cut comes after the conversion, because the width applies to the text in the form and
    // charset that the field holds.
    field.value.text.resize(CutText(field.value.text, field.width, charset).size());
}

}  // namespace tabrix

/*
 * Turns values into bytes that can be compared without regard to their type. Numbers, dates and
 * times become a 64-bit pattern in the order of the values, of which `StoreValueInField` writes
 * the highest bytes, as many as the key has. Texts are trimmed, normalised and padded with zeros
 * instead. A value of another type than the field's is converted first.
 */
#include "tables/index/index_key.h"

#include <algorithm>
#include <bit>

#include "tables/text/charset.h"

namespace tabrix {
namespace {

constexpr std::uint64_t topBit = std::uint64_t{1} << 63U;

std::uint64_t orderedBits(double x) {
    // Adding 0 gives the two zeros one key.
    const auto bits = std::bit_cast<std::uint64_t>(x + 0.0);
    // Negative numbers have all bits flipped, so that a greater magnitude sorts lower; the others
    // get the top bit and sort above them. The keys of -2, -1 and 1 begin with 3FFF, 400F and
    // BFF0.
    return (bits & topBit) != 0 ? ~bits : bits | topBit;
}

/// A signed number of that many bytes, its sign flipped, in the highest bytes of the result.
std::uint64_t orderedBits(std::int64_t n, unsigned bytes) {
    // In two bytes, -1, 0 and 1 become 7FFF, 8000 and 8001. `bytes` must be 1 to 8, since a shift
    // by 64 is undefined.
    return (static_cast<std::uint64_t>(n) << (64 - 8 * bytes)) ^ topBit;
}

std::uint64_t dateBits(DateParts date) {
    const std::uint32_t year = static_cast<std::uint16_t>(date.year);
    // The 15th of March 2024 gives 07E8030F in the upper half.
    return static_cast<std::uint64_t>(year << 16U | static_cast<unsigned>(date.month) << 8U | date.day) << 32U;
}

/// The key of a value that is no text, from the highest byte down.
std::uint64_t keyBits(const TableValue& value, int decimals) {
    switch (value.kind) {
        // Values that the field can't tell apart get one key. Negative `decimals` means no
        // rounding.
        case FieldType::Decimal: return orderedBits(decimals < 0 ? value.real : RoundToDecimals(value.real, decimals));
        case FieldType::Float: return orderedBits(value.real);
        case FieldType::Date: return dateBits(value.date);
        case FieldType::Time: return orderedBits(TimeToMilliseconds(value.time), 4);
        case FieldType::DateTime:
            return (dateBits(value.date) ^ topBit) | orderedBits(TimeToMilliseconds(value.time), 4) >> 32U;
        default: return orderedBits(value.integer, IndexKeySize(value.kind, 0));
    }
}

}  // namespace

std::size_t IndexKeySize(FieldType type, int width) {
    switch (type) {
        case FieldType::Char: return std::max(width, 0);
        case FieldType::Smallint:
        case FieldType::Logical: return 2;
        case FieldType::Integer:
        case FieldType::Date:
        case FieldType::Time: return 4;
        case FieldType::Decimal:
        case FieldType::Float:
        case FieldType::DateTime:
        case FieldType::LargeInt: return 8;
        default: return 0;
    }
}

std::string KeyText(std::string_view text) {
    std::string normalised(TrimTrailingBlanks(text));
    NormalizeTextForKey(normalised);
    return normalised;
}

bool StoreValueInField(const TableValue& value, FieldType type, int decimals, IndexKey& key) {
    if (value.kind != type) {
        TableValue converted{.kind = type};
        return AssignValue(converted, value) && StoreValueInField(converted, type, decimals, key);
    }
    if (type == FieldType::Char) {
        static std::string text;  // keeps its memory from key to key
        text = TrimTrailingBlanks(value.text);
        NormalizeTextForKey(text);
        // A longer text is cut, so texts that differ only beyond the key length share a key.
        std::fill(std::copy_n(text.begin(), std::min(text.size(), key.size()), key.begin()), key.end(), 0);
        return true;
    }
    // Types without keys have size 0, which an empty key would match, so that is refused first.
    if (key.empty() || key.size() != IndexKeySize(type, 0)) return false;
    std::uint64_t bits = keyBits(value, decimals);
    for (std::uint8_t& byte : key) {
        // Brings the highest byte down to where the cast takes it, so 8001 is stored as 80, 01.
        bits = std::rotl(bits, 8);
        byte = static_cast<std::uint8_t>(bits);
    }
    return true;
}

}  // namespace tabrix

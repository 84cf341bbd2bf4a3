#pragma once

#include <cstdint>
#include <cstring>
#include <vector>

#include "platform/bytes.h"
#include "platform/door.h"
#include "tables/values/table_value.h"

namespace tabrix LU_DOOR {

/// A value as bytes whose order, compared without sign, is the order of the values.
using IndexKey = std::vector<std::uint8_t>;

/// The key length that such a field needs to be indexed in full; 0 for a type that can't be indexed.
std::size_t IndexKeySize(FieldType type, int width);

/// The form in which a text is compared with keys: without trailing blanks, and by the weights of the sort order.
std::string KeyText(std::string_view text);

/// Makes the key that a value has in a field of that type. `key` comes with its length; a text is cut or padded to
/// it. False when the value can't be converted or the type has no keys.
bool StoreValueInField(const TableValue& value, FieldType type, int decimals, IndexKey& key);

/// The first eight bytes of a key as a number of the same order. Eight bytes must be readable there.
inline std::uint64_t KeyPrefix(const std::uint8_t* key, std::size_t keyLength) {
    const std::uint64_t bytes = __builtin_bswap64(platform::get64(key));
    return keyLength < 8 ? bytes >> (8 * (8 - keyLength)) : bytes;
}

/// Compares two keys whose prefixes are equal: negative, 0 or positive.
inline int CompareKeyTails(const std::uint8_t* a, const std::uint8_t* b, std::size_t keyLength) {
    return keyLength > 8 ? std::memcmp(a + 8, b + 8, keyLength - 8) : 0;
}

}  // namespace tabrix

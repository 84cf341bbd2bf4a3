#pragma once

#include <cstdint>
#include <string_view>

#include "platform/door.h"
#include "tables/values/table_value.h"

namespace tabrix LU_DOOR {

/// One field of a table, as callers give and get it.
struct TbxlFieldInfo {
    char name[32];
    std::uint8_t type;  ///< A `FieldType`.
    std::uint8_t width;
    std::uint8_t decimals;
    std::uint8_t unused;
    std::int16_t indexed;  ///< Written by `TbxlGetFieldInfo`, ignored by `TbxlCreateTable`.
};

/// A field record with its name cut to 31 bytes. Only Char and Decimal fields need a width.
TbxlFieldInfo makeFieldInfo(std::string_view name, FieldType type, int width = 0, int decimals = 0);

inline FieldType fieldTypeOf(const TbxlFieldInfo& field) {
    return static_cast<FieldType>(field.type);
}

}  // namespace tabrix

#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "platform/door.h"
#include "tables/geo/records.h"
#include "tables/text/charset.h"
#include "tables/values/field_info.h"

namespace tabrix LU_DOOR {

/// An open table; 0 means failure.
using TbxlHandle = std::int32_t;

/// Kinds of `TbxlCreateTable`.
inline constexpr int dbaseKind = 1;
inline constexpr int nativeKind = 5;

/// What a new table is like.
struct TableLayout {
    std::vector<TbxlFieldInfo> fields;
    std::optional<TbxlCoordSys> coordSys{};  ///< Without one the table holds no objects.
    int kind = nativeKind;
    /// When given, the table is in this character set, and so are the names of its fields and the texts of its rows.
    std::optional<CharsetId> charset{};
};

}  // namespace tabrix

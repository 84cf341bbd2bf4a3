#include "tables/values/field_info.h"

#include <algorithm>

#include "tables/text/charset.h"

namespace tabrix {

TbxlFieldInfo makeFieldInfo(std::string_view name, FieldType type, int width, int decimals) {
    TbxlFieldInfo field{};
    CopyStringBounded(field.name, name, sizeof field.name);
    field.type = static_cast<std::uint8_t>(type);
    field.width = static_cast<std::uint8_t>(std::clamp(width, 0, UINT8_MAX));
    field.decimals = static_cast<std::uint8_t>(std::clamp(decimals, 0, UINT8_MAX));
    return field;
}

}  // namespace tabrix

#pragma once

#include <initializer_list>
#include <optional>
#include <string_view>

#include "platform/door.h"
#include "ui/frame/forms/picked_region.h"

namespace gridman LU_DOOR {

/// The topmost object under the click just made that is of one of these kinds ("Region", "Line" ...), as a row of a
/// table file that the engines can read. Nothing when the click hit no object of a map or the user declines to save
/// the table's edits, and after the notice `otherKind` when it hit only others.
std::optional<RegionFile> clickedObject(std::initializer_list<std::string_view> kinds, const char* otherKind);

}  // namespace gridman

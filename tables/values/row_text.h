#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/door.h"

/// A row as text: its values in field order with one TAB between them. Numbers stand bare; other values stand in
/// double quotes, may hold TABs there, and have their own quotes doubled.
namespace tabrix LU_DOOR {

/// The size of the buffer that `TbxlReadRow` fills. A row text stays below `rowTextSize - 1` bytes.
inline constexpr std::size_t rowTextSize = 4000;

/// The columns of a row as they stand in it, quotes included, without leading blanks. A TAB at the very end is
/// followed by one empty column. The views point into `row`.
std::vector<std::string_view> SplitRow(std::string_view row);
void SplitRow(std::string_view row, std::vector<std::string_view>& columns);

/// The columns, as they are, with TABs between them.
std::string JoinRow(std::span<const std::string> columns);
std::string JoinRow(std::span<const std::string_view> columns);

/// A text as a column of a row.
std::string QuoteField(std::string_view text);
/// The text that a column stands for: a quoted one loses its quotes, any other stays as it is.
std::string unquoteField(std::string_view column);

}  // namespace tabrix

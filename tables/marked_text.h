#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "tables/text/charset.h"

/// Somebody may type a letter that a table's set lacks, though its file can hold it: a dBASE file in UTF-8. Such a text
/// stays in UTF-8 on its way there, behind a mark that keeps it apart from texts in the set.
namespace tabrix LU_DOOR {

/// A UTF-8 text in a table's set; marked, and still in UTF-8, when that lacks a letter.
std::string textForTable(std::string_view utf8, CharsetId charset);

/// The UTF-8 behind the mark; none for a text without one.
std::optional<std::string_view> markedUtf8(std::string_view text);

}  // namespace tabrix

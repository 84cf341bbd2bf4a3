#pragma once

#include <string_view>

/// The keywords of the statement language. The views returned point into constant tables.
namespace tabrix {

/// The keyword of that spelling; empty when the word is none.
std::string_view findKeyword(std::string_view lowerCaseWord);

/// The punctuation token that `text` begins with; empty when there is none.
std::string_view leadingPunctuation(std::string_view text);

}  // namespace tabrix

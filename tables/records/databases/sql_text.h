#pragma once

#include <string>
#include <string_view>

namespace tabrix {

/// A name, or with "'" a text, as it may stand in an SQL statement whatever it holds: between quotes, with those
/// inside it doubled. A NUL, which would end the statement, ends the text.
inline std::string sqlQuoted(std::string_view text, char quote = '"') {
    std::string quoted(1, quote);
    for (const char c : text.substr(0, text.find('\0'))) quoted.append(c == quote ? 2 : 1, c);
    return quoted += quote;
}

/// Adds an item to a list with commas.
inline void addToList(std::string& list, std::string_view item) {
    list.append(list.empty() ? "" : ", ").append(item);
}

}  // namespace tabrix

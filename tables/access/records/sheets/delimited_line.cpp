/*
 * Takes columns off the front of a line, keeping a quoted one whole so that a delimiter between
 * its quotes doesn't split it.
 */
#include "tables/access/records/sheets/delimited_line.h"

#include <algorithm>

namespace tabrix {
namespace {

constexpr std::size_t npos = std::string_view::npos;

/// With the closing quote; all of the text when it has none.
std::size_t quotedLength(std::string_view text) {
    std::size_t end = 0;
    // In "a""b",c the quote at 2 has another behind it at 3, so the search goes on and gives 6.
    do {
        end = text.find('"', end + 1);
        if (end == npos) return text.size();
    } while (++end < text.size() && text[end] == '"');
    return end;
}

}  // namespace

std::optional<std::string_view> DelimitedLine::NextDelimitedToken() {
    while (rest_.starts_with(' ')) rest_.remove_prefix(1);
    // After "a," one more empty column is due, though nothing is left.
    if (rest_.empty() && !endedAtDelimiter_) return std::nullopt;

    const std::size_t quoted = rest_.starts_with('"') ? quotedLength(rest_) : 0;
    const std::size_t end =
        multiByte_ ? FindCharMB(rest_, delimiter_, quoted, charset_) : rest_.find(delimiter_, quoted);
    const std::string_view column = rest_.substr(0, quoted > 0 ? quoted : end);
    endedAtDelimiter_ = end != npos;
    rest_.remove_prefix(endedAtDelimiter_ ? end + 1 : rest_.size());

    if (delimiter_ == '\t' || column.find('\t') == npos) return column;
    // The view returned points into this member, so the next column with tabs overwrites it.
    withoutTabs_ = column;
    std::ranges::replace(withoutTabs_, '\t', ' ');
    return withoutTabs_;
}

}  // namespace tabrix

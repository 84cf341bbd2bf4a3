#include "tables/values/row_text.h"

#include <algorithm>

#include "tables/text/charset.h"

namespace tabrix {
namespace {

/// The length of the quoted text that `row` begins with, quotes included. Neither a quote nor a TAB can be the second
/// byte of a double-byte character, so bytes can be searched as they are.
std::size_t quotedLength(std::string_view row) {
    for (std::size_t at = row.find('"', 1); at != std::string_view::npos; at = row.find('"', at + 2)) {
        if (at + 1 == row.size() || row[at + 1] != '"') return at + 1;
    }
    return row.size();
}

template <class Text>
std::string join(std::span<const Text> columns) {
    std::string row;
    for (const Text& column : columns) row.append(column).push_back('\t');
    if (!row.empty()) row.pop_back();
    return row;
}

}  // namespace

void SplitRow(std::string_view row, std::vector<std::string_view>& columns) {
    columns.clear();
    while (true) {
        row.remove_prefix(std::min(row.find_first_not_of(' '), row.size()));
        if (row.empty() && columns.empty()) return;
        const std::size_t quoted = row.starts_with('"') ? quotedLength(row) : 0;
        const std::size_t tab = row.find('\t', quoted);
        columns.push_back(row.substr(0, quoted > 0 ? quoted : tab));
        if (tab == std::string_view::npos) return;
        row.remove_prefix(tab + 1);
    }
}

std::vector<std::string_view> SplitRow(std::string_view row) {
    std::vector<std::string_view> columns;
    SplitRow(row, columns);
    return columns;
}

std::string JoinRow(std::span<const std::string> columns) {
    return join(columns);
}

std::string JoinRow(std::span<const std::string_view> columns) {
    return join(columns);
}

std::string QuoteField(std::string_view text) {
    return QuoteText(text);
}

std::string unquoteField(std::string_view column) {
    return UnquoteText(column);
}

}  // namespace tabrix

#include "tables/records/sheets/delimited_line.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>

namespace tabrix {
namespace {

constexpr std::size_t npos = std::string_view::npos;
/// A quote that isn't closed within so many lines is taken for a character.
constexpr int mostBreaks = 1000;

/// With the closing quote; all of the text when it has none.
std::size_t quotedLength(std::string_view text) {
    std::size_t end = 0;
    do {
        end = text.find('"', end + 1);
        if (end == npos) return text.size();
    } while (++end < text.size() && text[end] == '"');
    return end;
}

/// Whether a line ends inside a quoted column. `begunBefore`: it also begins inside one. None when the quote that would
/// close that one doesn't end its column: then the earlier quote was just a character.
std::optional<bool> endsInsideQuotes(std::string_view line, char delimiter, bool begunBefore) {
    if (begunBefore) {
        std::size_t quote = line.find('"');
        while (line.substr(std::min(quote, line.size())).starts_with("\"\"")) quote = line.find('"', quote + 2);
        if (quote == npos) return true;
        const std::size_t next = line.find_first_not_of(' ', quote + 1);
        if (next == npos) return false;
        if (line[next] != delimiter && line[quote + 1] != delimiter) return std::nullopt;
        line.remove_prefix(quote + 1);
    }
    while (line.find('"') != npos) {
        line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
        const std::size_t quoted = line.starts_with('"') ? quotedLength(line) : 0;
        if (quoted == line.size() && std::ranges::count(line, '"') % 2 != 0) return true;
        const std::size_t end = line.find(delimiter, quoted);
        if (end == npos) return false;
        line.remove_prefix(end + 1);
    }
    return false;
}

}  // namespace

int QuotedBreaks::endedBy(std::string_view line) {
    if (breaks_ > 0) {
        const auto isOpen = breaks_ <= mostBreaks ? endsInsideQuotes(line, delimiter_, true) : std::nullopt;
        if (isOpen == false) return std::exchange(breaks_, 0);
        breaks_ = isOpen ? breaks_ + 1 : 0;
    }
    if (breaks_ == 0 && endsInsideQuotes(line, delimiter_, false) == true) breaks_ = 1;
    return 0;
}

std::optional<std::string_view> DelimitedLine::NextDelimitedToken() {
    while (rest_.starts_with(' ')) rest_.remove_prefix(1);
    if (rest_.empty() && !endedAtDelimiter_) return std::nullopt;

    const std::size_t quoted = rest_.starts_with('"') ? quotedLength(rest_) : 0;
    const std::size_t end =
        multiByte_ ? FindCharMB(rest_, delimiter_, quoted, charset_) : rest_.find(delimiter_, quoted);
    written_ = rest_.substr(0, end);
    const std::string_view column = quoted > 0 ? rest_.substr(0, quoted) : written_;
    endedAtDelimiter_ = end != npos;
    rest_.remove_prefix(endedAtDelimiter_ ? end + 1 : rest_.size());

    if (!hasTabs_ || column.find('\t') == npos) return column;
    withoutTabs_ = column;
    std::ranges::replace(withoutTabs_, '\t', ' ');
    return withoutTabs_;
}

std::optional<double> DelimitedLine::takePlainNumber() {
    // Beyond this lie "inf" and the text that stands for no value.
    constexpr double largestPlain = 1e300;
    if (delimiter_ != ',' && delimiter_ != ';' && delimiter_ != '\t' && delimiter_ != ' ') return std::nullopt;
    double number = 0;
    const char* lineEnd = rest_.data() + rest_.size();
    const auto [end, failure] = std::from_chars(rest_.data(), lineEnd, number);
    const bool isPlain = failure == std::errc() && std::abs(number) < largestPlain;
    if (!isPlain || (end != lineEnd && *end != delimiter_)) return std::nullopt;
    endedAtDelimiter_ = end != lineEnd;
    rest_ = {endedAtDelimiter_ ? end + 1 : end, lineEnd};
    return number;
}

}  // namespace tabrix

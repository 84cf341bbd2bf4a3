#include "tables/records/sheets/text_layout.h"

#include <algorithm>
#include <compare>
#include <map>
#include <ranges>
#include <utility>

#include "platform/file.h"
#include "platform/text.h"
#include "tables/reading_watch.h"
#include "tables/records/sheets/delimited_line.h"
#include "tables/syntax/identifiers.h"
#include "tables/table_error.h"
#include "tables/values/number_text.h"

namespace tabrix {
namespace {

/// The lines that a text begins with, without empty ones and a closing Ctrl-Z or "END".
std::vector<std::string> firstLinesOf(const std::string& path) {
    std::string text(std::size_t{64} * 1024, '\0');
    const std::size_t length = platform::File(path, platform::OpenMode::Read).readSome(text.data(), text.size());
    const bool isWhole = length < text.size();
    text.resize(length);
    if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
    if (text.ends_with('\x1A')) text.pop_back();
    std::ranges::replace(text, '\r', '\n');
    std::vector<std::string> lines;
    for (const std::string_view line : platform::split(text, '\n')) {
        if (!platform::trimmed(line).empty()) lines.emplace_back(line);
    }
    const bool isClosed = !lines.empty() && platform::equalsNoCase(platform::trimmed(lines.back()), "END");
    if (lines.size() > 1 && (isClosed || !isWhole)) lines.pop_back();  // of a longer text it may be cut off
    return lines;
}

/// The lines, joined where a break stands within quotes.
std::vector<std::string> rowsOf(const std::vector<std::string>& lines, char delimiter) {
    QuotedBreaks quoted(delimiter);
    std::vector<std::string> rows;
    for (const std::string& line : lines) {
        rows.push_back(line);
        for (int breaks = quoted.endedBy(line); breaks > 0; --breaks) {
            const std::string end = std::exchange(rows.back(), {});
            rows.pop_back();
            rows.back() += ' ' + end;
        }
    }
    return rows;
}

std::vector<std::string> cellsOf(std::string_view row, char delimiter) {
    DelimitedLine columns(delimiter == ' ' ? platform::trimmed(row) : row, delimiter, CharsetId::Neutral);
    std::vector<std::string> cells;
    while (const auto column = columns.NextDelimitedToken()) cells.push_back(UnquoteText(*column));
    return cells;
}

/// Whether a text is a number with commas in it, be they decimal signs or between thousands, as in "5.411.900,5".
bool isNumberWithCommas(std::string text) {
    const bool isInside = !text.starts_with(',') && !text.ends_with(',');
    if (!isInside || std::erase(text, ',') == 0) return false;
    return numberOfCell(text) || (std::erase(text, '.') > 1 && numberOfCell(text));
}

/// The row without the commas of numbers that stand between other signs.
std::string withoutCommasInNumbers(const std::string& row) {
    constexpr std::string_view otherSigns = "\t;|";
    if (row.find_first_of(otherSigns) == std::string::npos) return row;
    std::string rest;
    for (std::size_t begin = 0; begin <= row.size();) {
        const std::size_t end = std::min(row.find_first_of(otherSigns, begin), row.size());
        std::string piece = row.substr(begin, end - begin);
        if (isNumberWithCommas(piece)) std::erase(piece, ',');
        rest += piece + row.substr(end, 1);
        begin = end + 1;
    }
    return rest;
}

/// How a sign cuts the rows of a text. The larger one is the better delimiter.
struct Cut {
    double evenly = 0;         ///< The share of rows with as many cells as most of them.
    bool hasFirstRow = false;  ///< Whether the first is one of these.
    double all = 0;            ///< The share of rows that are cut at all.
    auto operator<=>(const Cut&) const = default;
};

Cut cutBy(char sign, const std::vector<std::string>& lines) {
    std::vector<std::size_t> cells;
    for (const std::string& row : rowsOf(lines, sign))
        cells.push_back(cellsOf(sign == ',' ? withoutCommasInNumbers(row) : row, sign).size());
    const std::size_t first = cells.front();
    const double rows = static_cast<double>(cells.size());
    std::erase_if(cells, [](std::size_t count) { return count < 2; });
    if (cells.empty() || (cells.size() == 1 && rows > 2)) return {};

    std::map<std::size_t, int> rowsWith;
    for (const std::size_t count : cells) ++rowsWith[count];
    const int most = std::ranges::max(std::views::values(rowsWith));
    const double all = static_cast<double>(cells.size()) / rows;
    if (most == 1 && rows > 1) return {.all = all};
    const auto found = rowsWith.find(first);
    return {most / rows, found != rowsWith.end() && found->second == most, all};
}

/// Whether each comma of a row may be the decimal sign of a number between blanks.
bool mayHaveDecimalCommas(const std::string& row) {
    return std::ranges::all_of(platform::split(row, ' '), [](std::string_view piece) {
        return piece.find(',') == std::string_view::npos || isNumberWithCommas(std::string(piece));
    });
}

/// Whether a row has more numbers than words between its blanks, unlike "Old well 1,5".
bool hasMostlyNumbers(const std::string& row) {
    int surplus = 0;
    for (const std::string& piece : cellsOf(row, ' '))
        surplus += numberOfCell(piece) || isNumberWithCommas(piece) ? 1 : -1;
    return surplus > 0;
}

/// A single column needs a delimiter, too: one that doesn't stand in its cells.
char delimiterBeside(const std::vector<std::string>& cells) {
    for (const char sign : {',', '\t', ';', '|'}) {
        const auto holdsSign = [sign](const std::string& cell) { return cellsOf(cell, sign).size() > 1; };
        if (std::ranges::none_of(cells, holdsSign)) return sign;
    }
    return ',';
}

char delimiterOf(const std::vector<std::string>& lines) {
    char delimiter = ',';
    Cut best;
    for (const char sign : {'\t', ';', ',', '|'}) {
        const Cut cut = cutBy(sign, lines);
        if (cut > best) {
            best = cut;
            delimiter = sign;
        }
    }
    const std::vector<std::string> rows = rowsOf(lines, delimiter);
    const auto hasBlanks = [](const std::string& row) { return cellsOf(row, ' ').size() > 1; };
    const bool mayBeBlank = std::ranges::all_of(rows, hasBlanks);
    if (best.all == 0) return mayBeBlank ? ' ' : delimiterBeside(rows);
    if (delimiter != ',' || !mayBeBlank) return delimiter;
    // A last line may tell the source of all others. Commas that cut titles as they cut the rows are no decimal signs.
    const auto end = rows.end() - (rows.size() > 3 ? 1 : 0);
    const bool areDecimal = std::all_of(rows.begin() + 1, end, mayHaveDecimalCommas) &&
                            (!best.hasFirstRow || hasMostlyNumbers(rows.front()));
    return areDecimal ? ' ' : ',';
}

}  // namespace

TextLayout guessTextLayout(const std::string& path) {
    const std::vector<std::string> lines = firstLinesOf(path);
    require(!lines.empty(), error::emptyText, path);
    require(lines.front().find('\0') == std::string::npos, error::noPlainText, path);
    const char delimiter = delimiterOf(lines);
    return {delimiter, kindsOf(firstRowOf(path, delimiter)).hasWords, charsetFor(path, delimiter)};
}

bool isOutdated(char delimiter, const std::string& path) {
    const std::vector<std::string> lines = firstLinesOf(path);
    if (lines.empty()) return false;
    const char other = delimiterOf(lines);
    const Cut now = cutBy(delimiter, lines);
    const Cut better = cutBy(other, lines);
    return now.evenly < better.evenly && now.all < better.all &&
           cellsOf(rowsOf(lines, other).front(), other).size() > 1;
}

std::vector<std::string> firstRowOf(const std::string& path, char delimiter) {
    const std::vector<std::string> rows = rowsOf(firstLinesOf(path), delimiter);
    return rows.empty() ? std::vector<std::string>() : cellsOf(rows.front(), delimiter);
}

CellKinds kindsOf(const std::vector<std::string>& row) {
    CellKinds kinds;
    for (const std::string& cell : row) {
        if (!platform::trimmed(cell).empty()) (numberOfCell(cell) ? kinds.hasNumbers : kinds.hasWords) = true;
    }
    return kinds;
}

LetterSet charsetFor(const std::string& path, char delimiter, CharsetId preferred) {
    constexpr std::uint64_t reportedBytes = 64 * 1024;
    LetterChoice letters;
    platform::TextFile file(path);
    std::uint64_t reported = 0;
    const auto isAscii = [](char c) { return (c & 0x80) == 0; };
    for (std::string line; file.readLine(line);) {
        if (const std::uint64_t bytes = file.position() - reported; bytes >= reportedBytes) {
            require(ReadingWatch::goesOnAfter(static_cast<std::int64_t>(bytes)), error::dataFileUnusable, path);
            reported += bytes;
        }
        if (std::ranges::all_of(line, isAscii)) continue;
        if (!platform::isUtf8(line)) return {preferred};
        DelimitedLine columns(line, delimiter, CharsetId::Neutral);
        while (const auto column = columns.NextDelimitedToken()) letters.add(*column);
    }
    return letters.best(preferred);
}

}  // namespace tabrix

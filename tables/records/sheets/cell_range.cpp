#include "tables/records/sheets/cell_range.h"

#include <algorithm>

#include "platform/text.h"

namespace tabrix {
namespace {

constexpr int letterCount = 26;
/// No worksheet has more rows or columns than this.
constexpr int largestNumber = 1 << 20;

/// Takes the characters that `digitOf` knows as a number from 1, and gives it counted from 0.
template <class DigitOf>
std::optional<int> takePlace(std::string_view& text, int base, DigitOf digitOf) {
    int number = 0;
    for (; !text.empty() && digitOf(text.front()) >= 0 && number <= largestNumber; text.remove_prefix(1)) {
        number = number * base + digitOf(text.front());
    }
    return number >= 1 && number <= largestNumber ? std::optional(number - 1) : std::nullopt;
}

std::optional<int> takeDigits(std::string_view& text) {
    return takePlace(text, 10, [](char c) { return platform::isDigit(c) ? c - '0' : -1; });
}

std::optional<int> takeLetters(std::string_view& text) {
    return takePlace(text, letterCount, [](char c) {
        const char upper = platform::upperAscii(c);
        return upper >= 'A' && upper <= 'Z' ? upper - 'A' + 1 : -1;
    });
}

bool take(std::string_view& text, std::string_view start) {
    const bool found = platform::startsWithNoCase(text, start);
    if (found) text.remove_prefix(start.size());
    return found;
}

}  // namespace

void CellRange::include(CellAddress cell) {
    if (isEmpty()) first = last = cell;
    first = {std::min(first.row, cell.row), std::min(first.column, cell.column)};
    last = {std::max(last.row, cell.row), std::max(last.column, cell.column)};
}

std::optional<CellAddress> ParseCellAddress(std::string_view& text) {
    std::optional<int> column = takeLetters(text);
    const std::optional<int> row = takeDigits(text);
    if (column == 'R' - 'A' && take(text, "C")) column = takeDigits(text);
    if (!row || !column) return std::nullopt;
    return CellAddress{*row, *column};
}

bool takeRangeSign(std::string_view& text) {
    return take(text, ":") || take(text, "..");
}

std::string columnLetters(int column) {
    const char last = static_cast<char>('A' + column % letterCount);
    return (column < letterCount ? "" : columnLetters(column / letterCount - 1)) + last;
}

std::string addressText(const CellRange& range) {
    const auto textOf = [](CellAddress cell) { return columnLetters(cell.column) + std::to_string(cell.row + 1); };
    return textOf(range.first) + ':' + textOf(range.last);
}

}  // namespace tabrix

#include "tables/records/sheets/blanks/row_pattern.h"

#include <algorithm>

#include "platform/text.h"

namespace tabrix {
namespace {

bool beginsNumber(char c) {
    return platform::isDigit(c) || c == '-';
}

bool isPair(std::string_view number) {
    return std::ranges::count_if(number.substr(1), [](char c) { return c == '-' || c == '/'; }) == 1;
}

}  // namespace

void RowPattern::take(WordSpan row, const SplitRow& cells, const std::vector<TextColumn>& columns) {
    const std::size_t last = std::ranges::find(cells.ends, row.size()) - cells.ends.begin();
    const auto isUsual = [](WordSpan cell) {
        // "Bad Urach" doesn't tell that the next two words are one cell, too, nor "NA" that a number may be a word.
        return (cell.size() == 1 && cell[0].kind != CellKind::Mark) ||
               (cell.size() == 2 && (cell[1].kind == CellKind::Time || cell[1].kind == CellKind::Short));
    };
    bool areUsual = last < columns.size();
    cells.forEach(row,
                  [&](std::size_t column, WordSpan cell) { areUsual = areUsual && (column > last || isUsual(cell)); });
    if (!areUsual) return;
    words_.clear();
    std::size_t from = 0;
    cells.forEach(row, [&](std::size_t column, WordSpan cell) {
        const std::size_t to = columns[column].hasPlace() ? columns[column].end : std::string_view::npos;
        for (std::size_t at = 0; at < cell.size(); ++at)
            words_.push_back({beginsNumber(cell[at].text[0]), at > 0, cell[at].kind == CellKind::Time, from, to});
        if (columns[column].hasPlace()) from = to;
    });
}

bool RowPattern::fits(std::string_view row) {
    blanks_.clear();
    std::size_t place = 0;
    bool isBehindName = false;
    const auto skip = [&](bool areBlanks) {  // quicker than a search, since words are short
        while (place < row.size() && (row[place] == ' ') == areBlanks) ++place;
    };
    for (const Place& word : words_) {
        const std::size_t end = place;
        skip(true);
        if (place == row.size() || place < word.from || place >= word.to) return false;
        const bool isNumber = beginsNumber(row[place]);
        if (isNumber != word.isNumber || !(isNumber || isLetter(row[place]))) return false;
        const std::size_t begin = place;
        skip(false);
        const std::string_view text = row.substr(begin, place - begin);
        const bool isNext = begin == end + 1;
        // "Well 4 3512" has as many words as "Ulm 3512 5412", but a cell less.
        const bool mayGoOn = isBehindName && isNext && isNumber && (text.size() <= 2 || isPair(text));
        if (word.isTime != (text.find(':') != text.npos)) return false;
        if (word.goesOn != (word.isTime ? isNext : mayGoOn)) return false;
        if (isBehindName && isNext && !isNumber) return false;  // both may be one name
        if (word.goesOn) blanks_.push_back(end);
        isBehindName = !isNumber && !platform::isDigit(text.back());
    }
    skip(true);
    return !words_.empty() && place == row.size();
}

}  // namespace tabrix

#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

namespace tabrix {

/// What stands between two blanks of a line: a cell, or a word of one. Quotes may hold blanks.
struct Word {
    std::size_t begin = 0;
    std::size_t end = 0;  ///< Behind the last character.
    bool hasDigits = false;
    bool isNumber = false;  ///< Or a date, or a mark such as "<0.5" or "NA", but no code.
    bool isDate = false;    ///< Or a time of day.
    bool isQuoted = false;

    bool isNextTo(const Word& former) const { return begin == former.end + 1; }
};
using Words = std::vector<Word>;

Words wordsOf(std::string_view line);

/// Whether more than one blank stands somewhere before the last word. Only then a row can lack a cell there, and was
/// surely printed, not typed.
bool hasWideGap(const Words& words);

/// Whether a word goes on a name such as "Bad Urach", wherever the two stand.
bool isOneName(const Word& former, const Word& word);

/// How many cells a row has when the words of a name are one.
std::size_t countCells(const Words& row);

/// That of all rows; 0 if they don't agree.
std::size_t commonCellCount(const std::vector<Words>& rows);

/// Where to cut the lines of a text into columns.
struct ColumnCuts {
    std::vector<std::size_t> gaps;  ///< One less than there are columns; each is blank in nearly all lines.
    std::vector<bool> areNumbers;   ///< For each column, whether most cells are numbers.
    bool haveTitles = false;        ///< All columns but perhaps the first.

    bool areNone() const { return gaps.empty(); }
    std::size_t columnAt(std::size_t place) const;
    /// Finds the column of each word. False if that isn't clear: a word stands in two, or the words in one are no cell.
    bool place(const Words& words, std::vector<std::size_t>& columns) const;
};

/// The first line of a text, if it holds titles.
struct TitleLine {
    Words words;
    std::size_t count = 0;  ///< Of titles if each word is one, but for units such as "(m)".
};

/// How titles tell of the columns.
enum class TitleUse {
    Counted,  ///< They were typed without a look at the rows: there are as many columns.
    Placed,   ///< They stand above their columns.
    None
};

/// Finds the cuts that put most rows in line; none unless that is more than half. Rows may be out of line where a long
/// name has pushed the rest, or where somebody has added one by hand.
ColumnCuts findCuts(const std::vector<Words>& rows, const TitleLine& titles, TitleUse use);

}  // namespace tabrix

#pragma once

#include <array>
#include <cstddef>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "tables/records/sheets/blanks/cell_costs.h"
#include "tables/records/sheets/blanks/line_words.h"
#include "tables/records/sheets/blanks/number_lengths.h"

namespace tabrix {

/// What is known of a column of a text between blanks.
struct TextColumn {
    std::string title{};
    CellCounts cells{};
    bool areSame = false;  ///< Whether all cells, but for those that lack, are the same word.
    NumberLengths lengths{};
    std::size_t begin = 0;
    std::size_t end = 0;          ///< 0 if no cell tells of its place.
    bool cellsBeginHere = false;  ///< Else they end below each other.

    bool hasPlace() const { return end > 0; }
};

/// Which column a word usually stands in. It tells where "Bad Urach spring" is to be cut: "spring" is a cell of others.
class WordHomes {
public:
    static constexpr std::size_t none = 255;

    /// A word that isn't a cell of its own has no column.
    void add(std::string_view word, std::size_t column);
    /// `none` for a word that isn't known, or that stands in several.
    std::size_t of(std::string_view word) const;

private:
    struct Home {
        std::size_t column = none;
        int surplus = 0;  ///< Of rows that have it there over those that have it elsewhere.
    };
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    std::unordered_map<std::string, Home, Hash, std::equal_to<>> homes_;
};

/// The cells of a row.
struct SplitRow {
    std::vector<std::size_t> ends;  ///< Where those of each column end among its words.
    double cost = 0;                ///< Of the places where they stand.
    bool isTyped = false;

    /// Calls `use(column, words)` for each column.
    void forEach(WordSpan row, const auto& use) const {
        for (std::size_t column = 0, begin = 0; column < ends.size(); begin = ends[column++])
            use(column, row.subspan(begin, ends[column] - begin));
    }
};

/// Splits rows into the cells of known columns. A row stands in line, or it was typed or pushed aside: then its words
/// stay in their order, and go where they fit best. More words than fit stay behind the last cell.
class RowSplitter {
public:
    RowSplitter() = default;
    RowSplitter(std::vector<TextColumn> columns, WordHomes homes, std::size_t rowCount);

    const std::vector<TextColumn>& columns() const { return columns_; }
    void split(WordSpan row, SplitRow& cells);

private:
    struct Typed {
        std::vector<std::size_t> ends;
        double cost = 0;
    };

    bool splitInLine(WordSpan row, SplitRow& cells, std::size_t firstPushed = std::string_view::npos,
                     std::size_t by = 0) const;
    const Typed& splitByKinds(WordSpan row);
    Typed splitInOrder(WordSpan row);
    std::size_t homeOf(WordSpan row, std::size_t word) const;
    double costOf(std::size_t column, const CellForm& cell);
    double costOf(WordSpan row, const SplitRow& cells);
    void splitPushed(WordSpan row, SplitRow& cells, double most);

    std::vector<TextColumn> columns_;
    WordHomes homes_;
    double tolerance_ = 0;  ///< A row that costs no more stands in line.
    /// By column, kind and number of words, as far as known.
    std::vector<std::array<double, (CellCounts::mostWords + 1) * cellKinds>> costs_;
    std::unordered_map<std::string, Typed> typed_;  ///< By the kinds of the words.
    std::string kinds_;                             ///< Of the last row.
};

}  // namespace tabrix

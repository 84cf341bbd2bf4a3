#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

#include "tables/records/sheets/blanks/row_splitter.h"

namespace tabrix {

/// Knows rows that look like one before, as most of a long text do. That takes a tenth of the time of splitting them.
class RowPattern {
public:
    /// The next rows may look like this one, unless it lacks cells between others.
    void take(WordSpan row, const SplitRow& cells, const std::vector<TextColumn>& columns);

    void forget() { words_.clear(); }

    /// Whether each word of a row begins as that one's did, and stands in the same column.
    bool fits(std::string_view row);
    /// Where the blanks within the cells of the last row stand that was asked for.
    const std::vector<std::size_t>& blanks() const { return blanks_; }

private:
    struct Place {
        bool isNumber = false;
        bool goesOn = false;   ///< With the cell of the word in front.
        bool isTime = false;   ///< Of day. Else what goes on is a short number.
        std::size_t from = 0;  ///< Between which places it begins in a text whose columns have some.
        std::size_t to = std::string_view::npos;
    };
    std::vector<Place> words_;
    std::vector<std::size_t> blanks_;
};

}  // namespace tabrix

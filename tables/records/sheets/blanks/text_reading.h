#pragma once

#include <cstddef>
#include <vector>

#include "tables/records/sheets/blanks/cell_costs.h"
#include "tables/records/sheets/blanks/row_splitter.h"

namespace tabrix {

/// A text whose cells are parted by blanks.
struct BlankText {
    std::vector<WordSpan> rows;
    std::size_t titleCount = 0;  ///< At least.
};

/// A way to read a text, and how many bits it takes to tell it so.
struct Reading {
    double cost = bits::impossible;
    std::vector<TextColumn> columns{};
    WordHomes homes{};
    std::size_t rowsInLine = 0;  ///< Those that stand in the places of the columns.

    bool isBetterThan(const Reading& other) const { return cost < other.cost - 1e-6; }
};

/// Splits all rows into the columns that are known so far, and looks at these anew. Costs less than `most`, or is
/// `impossible`.
Reading readRows(const BlankText& text, const Reading& known, double most);

}  // namespace tabrix

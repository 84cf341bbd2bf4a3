#pragma once

#include <cstddef>
#include <vector>

#include "tables/records/table_data.h"

namespace tabrix {

/// Where the columns go on that a text once had.
struct FormerColumns {
    std::vector<std::size_t> places;  ///< The column that each is now.
    /// Behind the last one with a value. Rows that were added while there were more columns end with the empty cells of
    /// those, or with 0.
    std::size_t end = 0;
    bool wereWords = false;  ///< Whether the texts and numbers that they held show that each held a word.
};

/// In which column the words of a text between blanks mostly stand, in their order in a row. Each once had a column of
/// its own, and in some texts so had each empty cell. Which of the two it was shows by the widths of the texts that the
/// columns held, which are 0 for numbers.
FormerColumns columnsOfWords(FileId& file, const DelimitedOptions& options, const std::vector<int>& widths);

}  // namespace tabrix

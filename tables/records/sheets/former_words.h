#pragma once

#include <cstddef>
#include <vector>

#include "tables/records/table_data.h"

namespace tabrix {

/// In which column the words of a text between blanks mostly stand, in their order in a row. Each once had a column of
/// its own, and in some texts so had each empty cell. Which of the two it was shows by the columns that held numbers.
std::vector<std::size_t> columnsOfWords(FileId& file, const DelimitedOptions& options,
                                        const std::vector<bool>& heldNumbers);

}  // namespace tabrix

#pragma once

#include <span>
#include <vector>

#include "tables/records/sheets/blanks/row_splitter.h"
#include "tables/records/sheets/blanks/title_words.h"

namespace tabrix {

/// Columns, and what their titles and the blanks within their cells cost.
struct FoundColumns {
    std::vector<TextColumn> columns;
    double cost = 0;
};

/// The cheapest columns that stand below each other in all these rows.
FoundColumns findPlacedColumns(std::span<const WordSpan> rows, const TitleWords& titles);

}  // namespace tabrix

#pragma once

#include <vector>

#include "tables/records/sheets/blanks/line_words.h"

namespace tabrix {

/// All sets of rows that may tell where the columns of a print-out stand: those that are in line, whatever the others
/// do. Some may have been typed below it, and in some a long cell may have outgrown its place.
std::vector<std::vector<WordSpan>> findTellingRows(const std::vector<WordSpan>& rows);

}  // namespace tabrix

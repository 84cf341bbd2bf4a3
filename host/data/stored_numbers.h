#pragma once

#include <string>
#include <vector>

#include "host/data/table_contents.h"

namespace desk {

/// Gives the data file of a rewritten table the numbers of the older one digit for digit, in columns as wide as they
/// were: a column of digits can hold more of them than the double that the desk has read. `rows` are the rows of
/// `contents` that were written; the older file has the first rows and columns of `contents`. Failures throw.
void keepStoredNumbers(const std::string& dataPath, const std::string& olderPath, const TableContents& contents,
                       const std::vector<int>& rows);

}  // namespace desk

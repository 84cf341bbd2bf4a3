#pragma once

#include <optional>
#include <string>
#include <vector>

#include "desk/data/table_contents.h"

namespace desk {

/// For each column of a rewritten table its place (from 0) in the older one; nothing for a new column.
using ColumnOrigins = std::vector<std::optional<std::size_t>>;

/// Gives the data file of a rewritten table the numbers of the older one digit for digit, in columns as wide as they
/// were: a column of digits can hold more of them than the double that the desk has read. `rows` are the rows of
/// `contents` that were written; the older file has the first rows of `contents`. Failures throw.
void keepStoredNumbers(const std::string& dataPath, const std::string& olderPath, const TableContents& contents,
                       const std::vector<int>& rows, const ColumnOrigins& origins);

}  // namespace desk

#pragma once

#include <vector>

#include "desk/data/table_contents.h"

namespace desk {

/// Finds rows of a table again after another program has changed it: their numbers now. Rows may have been corrected,
/// or moved as they were. Empty when one of them is gone, or in doubt, since no other may take its place.
std::vector<int> findSameRows(const std::vector<int>& rows, const TableContents& before, const TableContents& now);

}  // namespace desk

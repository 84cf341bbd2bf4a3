#pragma once

#include <span>

#include "desk/data/open_table.h"

namespace desk {

/// Joins nodes of different polylines and regions that rounding has set one step of the table's grid apart. A node
/// that already has an exact partner never moves and attracts none, so regions that fit each other stay as they are.
/// The table counts as edited only when a node has moved.
void snapNodes(OpenTable& table, std::span<const int> rows);

}  // namespace desk

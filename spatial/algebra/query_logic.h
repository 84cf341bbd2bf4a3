#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "spatial/records.h"

namespace spatial {

/// A query's GridQueryCodes in postfix order: conditions, QueryAnd and QueryOr, without brackets or end. Throws
/// status::badQueryLogic for unpaired brackets, AND and OR within one pair, a missing operand or connector, and a
/// code whose condition is not filled.
std::vector<std::uint16_t> toPostfix(const std::uint16_t* codes, std::span<const GridQueryCondition> conditions);

}  // namespace spatial

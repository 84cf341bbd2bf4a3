#pragma once

#include "engines/natneigh/luNatNeigh.h"

namespace natneigh {

/// The work of `luGroupAggregation`. Throws for failures.
void runGroupAggregation(const GroupAggregationParams& params);

}  // namespace natneigh

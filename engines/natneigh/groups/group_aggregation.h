#pragma once

#include "engines/natneigh/luNatNeigh.h"

namespace natneigh {

/// Throws for failures.
void runGroupAggregation(const GroupAggregationParams& params);

}  // namespace natneigh

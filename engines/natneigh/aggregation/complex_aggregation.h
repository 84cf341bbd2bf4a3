#pragma once

#include "engines/natneigh/luNatNeigh.h"

namespace natneigh {

/// The work of `luComplexAggregationVarA`. Answers 0 or status::cancelled, and throws for failures.
LuErrorCode runComplexAggregation(const ComplexAggregationParams& params);

}  // namespace natneigh

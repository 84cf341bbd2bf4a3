#pragma once

#include "engines/natneigh/luNatNeigh.h"

namespace natneigh {

/// The work of `luNatNeigh`. Answers 0 or status::cancelled, and throws for failures.
LuErrorCode interpolateProject(const NatNeighParams& params);

}  // namespace natneigh

#pragma once

#include <span>

#include "engines/contour/contour_tracer.h"

namespace contour {

/// Closes each line of four points or more whose ends lie less than half a cell apart in x and in y, by moving its last
/// point onto its first; but not where it would then meet a line.
void closeNarrowOpenings(std::span<TracedLevel> levels);

}  // namespace contour

#pragma once

#include <span>

#include "gridfile/format/colour.h"

namespace gridfile LU_DOOR {

/// Gives those steps of a colour table that hold stops the colours of `linearColour`. `steps` run evenly from `min` to
/// `max`, and the stops ascend. Where several share a step the lowest counts, but at the ends `min` and `max` do: there
/// cells crowd, as those of the sea.
void colourStopSteps(std::span<Rgb> steps, std::span<const ColourInflection> stops, double min, double max);

}  // namespace gridfile

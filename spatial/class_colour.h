#pragma once

#include "gridfile/format/colour.h"
#include "platform/door.h"
#include "tables/geo/records.h"

namespace spatial LU_DOOR {

/// The colour of a class made from regions: the fill of its first. An outline has none, and white is what most regions
/// begin with, so there it is a hue of the class's own; `index` counts the classes from 0.
gridfile::Rgb classColour(const tabrix::TbxlBrush& fill, int index);

}  // namespace spatial

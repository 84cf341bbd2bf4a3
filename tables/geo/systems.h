#pragma once

// Coordinate systems at work: clauses and names, conversion, distances and units. Records and plain operations need
// only operations.h.

#include "tables/geo/systems/coord_transform.h"
#include "tables/geo/systems/coordsys_clause.h"
#include "tables/geo/systems/coordsys_text.h"
#include "tables/geo/systems/distance.h"
#include "tables/geo/systems/projection_list.h"
#include "tables/geo/systems/units.h"

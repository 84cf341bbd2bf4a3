#pragma once

// Map objects as tables keep them, on the integer grid of a coordinate system: small, and quick to search and to draw.

#include "tables/geo/objects/map_object.h"
#include "tables/geo/objects/object_exchange.h"
#include "tables/geo/objects/object_shapes.h"
#include "tables/geo/systems/integer_grid.h"

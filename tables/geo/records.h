#pragma once

// All records of geometry and coordinate systems that cross the library's door.

#include "tables/geo/objects/object_record.h"
#include "tables/geo/systems/coordsys_record.h"

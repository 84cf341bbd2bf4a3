#pragma once

// All records of geometry and coordinate systems that cross the library's door.

#include "tables/geo/coordsys_record.h"
#include "tables/geo/object_record.h"

#pragma once

/// What the variogram and kriging libraries stand on: points and nets in memory, kriging parameters, and a small
/// numeric kit. Classes are values that free themselves; memory that runs short is thrown as std::bad_alloc.

#include "engines/geostat/support/kriging_parameters.h"
#include "engines/geostat/support/linear_algebra.h"
#include "engines/geostat/support/nets.h"
#include "engines/geostat/support/number_text.h"
#include "engines/geostat/support/pattern_search.h"
#include "engines/geostat/support/point_data.h"
#include "engines/geostat/support/point_table.h"
#include "engines/geostat/support/series.h"

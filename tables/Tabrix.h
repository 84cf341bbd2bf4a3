#pragma once

/// The table library: tables of rows with one map object each, their indexes and metadata, and coordinate systems.
///
/// `Table` (open_table.h) reads and writes typed rows and throws `TableError`. Beneath it lie the 54 operations, which
/// report failures through `TbxlGetLastError`: those on tables in operations.h, those on coordinate systems and
/// objects in geo/operations.h. One thread at a time may be inside the library.

#include "tables/geo/operations.h"
#include "tables/geo/records.h"
#include "tables/open_table.h"
#include "tables/operations.h"
#include "tables/syntax/identifiers.h"
#include "tables/table_error.h"
#include "tables/values/field_limits.h"
#include "tables/values/row_text.h"

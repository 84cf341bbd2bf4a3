#pragma once

#include "gridfile/format/grid_header.h"

namespace gridfile {

/// Cuts the rows and columns of null cells off the borders of a grid being created, down to 2 x 2 nodes: moves the
/// remaining cells to the front of its work file and sets the record's extent. Returns whether there were any; a grid
/// of nulls only stays as it is.
bool trimNullBorder(GridHeader& grid);

}  // namespace gridfile

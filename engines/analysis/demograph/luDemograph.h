// Moves a quantity, such as a population, from one set of regions to another in proportion to the areas that they
// share.
//
// Nothing throws: a failure is returned as a status and stored as the thread's last error. After a failure or a cancel
// no new file is left and older ones are unchanged. An output that would replace an input is refused with
// gridfile::status::outOfRange. Columns count from 1, and callbacks may be null.
#pragma once

#include <cstdint>

#include "engines/analysis/demograph/status.h"
#include "gridfile/format/grid_header.h"
#include "platform/door.h"
#include "platform/progress.h"

namespace demograph LU_DOOR {

using gridfile::LuErrorCode;
using platform::ProgressCallback;

/// The overlay leaves out polygons whose compactness, 4π × area / perimeter², is no greater: strips some 30,000 times
/// as long as they are wide.
constexpr double overlaySliverThreshold = 0.0001;

struct PolygonsGridParams {
    const char* tablePath;
    const char* outputPath;
    const char* coordSys;  ///< Of the extent and the grid; the regions are converted to it.
    std::int32_t valueColumn;
    double xmin;
    double ymin;
    double xmax;
    double ymax;
    double cellSize;
    double sliverThreshold;  ///< Polygons whose compactness is no greater are left out, and their share is lost.
    ProgressCallback progress;
};

/// Writes a continuous grid in which each region's value is spread evenly over the cells whose centres it holds, so
/// that the cells add up to the values. A polygon that holds no centre gets the cell beneath it. Where a polygon
/// overlaps earlier ones, what they left in its cells is spread with it.
LuErrorCode luPolygonsGrid(PolygonsGridParams parameters);

/// Writes the polygons that are slivers or smaller than a cell into a new table with the columns "ID", "Area", "Sliver"
/// and "Small". The ID is the text of the column before `nameColumn`, or of the first.
LuErrorCode luPolygonsException(const char* table, const char* output, const char* coordSys, int valueColumn,
                                int nameColumn, double cellSize, double sliverThreshold, ProgressCallback progress);

/// Sums the values of a continuous grid by the classes of the cells that hold their nodes, into a table with the
/// class's text and the sum: a row for each class or, with `objects`, a region for each connected area. With `density`
/// the sums are divided by the areas. Both grids are opened anew by their paths.
LuErrorCode luDemographicAnalysis(const gridfile::GridHeader* values, const gridfile::GridHeader* classes,
                                  const char* output, int objects, int density, ProgressCallback progress);

/// Spreads a column of the data table over cells as luPolygonsGrid does, and writes into a numeric column of each
/// region of the update table the sum of the cells whose centres it holds. A cell counts once: where such regions
/// overlap, for the last. Both tables must be in one system, and that not longitude and latitude. The extent may be far
/// larger than the regions to update. Their column changes all at once, and only when it has room for all sums.
LuErrorCode luPolygonOverlay(const char* updateTable, const char* dataTable, int valueColumn, int targetColumn,
                             double xmin, double ymin, double xmax, double ymax, double cellSize,
                             ProgressCallback progress);

}  // namespace demograph

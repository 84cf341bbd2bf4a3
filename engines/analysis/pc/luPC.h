// Statistics across several continuous grids: their correlation, principal components, significance and groups.
//
// The grids are compared cell by cell on one lattice over the area that all share; a cell that is null in one is left
// out for all. Results are tables with numbers of 8 significant digits.
//
// Nothing throws. An operation answers 0, a bare message number (those of status.h, 256 after a cancel, 259 for a grid
// that cannot be read, 389 for an output that would replace an input), or the full status of a table that cannot be
// written. After a failure no new table is left and older ones are unchanged.
//
// With a callback an operation shows the Grid Manager's progress window and reports from `progressStart` to
// `progressEnd` percent.
#pragma once

#include "engines/analysis/pc/status.h"
#include "gridfile/format/grid_header.h"
#include "platform/door.h"
#include "platform/progress.h"

namespace pc LU_DOOR {

using gridfile::GridHeader;
using gridfile::LuErrorCode;
using platform::ProgressCallback;

struct AnalysisExtent {
    double xmin;
    double ymin;
    double xmax;
    double ymax;
};

/// The paths of the tables of a principal component analysis.
struct PcTableNames {
    const char*
        eigenvectors;      ///< A column for each component, a row for each grid, and a last one with the eigenvalues
    const char* loadings;  ///< How each grid correlates with each component
    const char* variance;  ///< The percentage that each component explains, and their running sum
    const char* correlation;
};

/// Writes the correlation matrix: the column "#" with the grids' names, then a column for each grid. `extent` may be
/// null. With `cellChoice` 0 the grids are compared at their smallest cell size, else at their largest.
LuErrorCode luCorrelationGRD(int gridCount, const GridHeader* const* grids, const AnalysisExtent* extent,
                             const char* table, int cellChoice, unsigned progressStart, unsigned progressEnd,
                             ProgressCallback progress);

/// Writes the first three tables of `names` from a correlation table. It keeps `componentCount` components; when that
/// is the number of grids, as many as it takes to explain more than `variancePercent`. Loadings that are smaller than a
/// `loadingCut` below 1, whatever their sign, are written as 0.
LuErrorCode luFindPC(const char* correlationTable, const PcTableNames* names, double variancePercent,
                     int componentCount, double loadingCut, unsigned progressStart, unsigned progressEnd,
                     ProgressCallback progress);

/// Both of the above in one call, which writes all four tables or none.
LuErrorCode luPrincipalComponents(int gridCount, const GridHeader* const* grids, const AnalysisExtent* extent,
                                  const PcTableNames* names, int cellChoice, double variancePercent, int componentCount,
                                  double loadingCut, unsigned progressStart, unsigned progressEnd,
                                  ProgressCallback progress);

/// Raises each grid's entry of `significance` to its largest absolute loading above `loadingCut`, among the components
/// that explain 90 percent of the variance. A grid without such a loading keeps its entry.
LuErrorCode luGridSignificance(int gridCount, const GridHeader* const* grids, double loadingCut, double* significance,
                               ProgressCallback progress);

/// Sorts the grids of a correlation table into groups, in each of which every pair has an absolute correlation of at
/// least `threshold`. The table has a column for each group, and a last one for the grids that reach it with no other.
LuErrorCode luGroupGRD(const char* correlationTable, double threshold, const char* table);

/// A class without content, of which the library exports the assignment.
class CLuPC {
public:
    CLuPC() = default;
    CLuPC(const CLuPC&) = default;
    CLuPC& operator=(const CLuPC& other);
};

}  // namespace pc

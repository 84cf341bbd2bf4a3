// Supervised classification of the cells of several continuous grids by the method of potential functions (Aizerman,
// Braverman and Rozonoer, "Theoretical foundations of the potential function method in pattern recognition learning",
// 1964). Regions of a teaching table say which cells are examples of which class.
//
// Nothing throws. An operation answers 0, a bare message number (those of status.h, 256 after a cancel, 389 for an
// output that would replace an input), or the full status of a table that cannot be written. After a failure no new
// file is left and older ones are unchanged. Callbacks may be null.
//
// In all runs on grids
// - `weights` has an entry for each grid, and receives the weights that were used: their absolute values sum to 1;
// - `degreeCount` is the number of polynomial degrees for each feature, from 2;
// - `window` may be null; cells outside it, like those that are null in any grid, get the last class, "Background";
// - with `cellChoice` 0 the grids are taken at their smallest cell size, else at their largest;
// - `weighting` is a WeightingMode.
#pragma once

#include <cstdint>

#include "engines/analysis/potfunc/status.h"
#include "gridfile/format/grid_header.h"
#include "platform/door.h"
#include "platform/progress.h"

namespace potfunc LU_DOOR {

using gridfile::GridHeader;
using gridfile::LuErrorCode;
using platform::ProgressCallback;

/// How the standardised values of the grids become the features of a cell.
enum class WeightingMode : int {
    Statistical = 0,  ///< Three features: their mean, their mean square and the mean of their products in pairs
    User = 1,         ///< The same with the caller's weights
    None = 2,         ///< One feature for each grid: its value times its weight
};

struct CommonExtent {
    double xmin;
    double ymin;
    double xmax;
    double ymax;
};

/// The area that the nodes of all grids share. It opens each grid anew by its path.
LuErrorCode luCommonRegion(int gridCount, const GridHeader* const* grids, CommonExtent* extent);

/// Learns from the samples in their order, and gives each item a class from 0 to `classCount` - 1. A sample of class -1
/// takes no part. `classError` receives each class's percentage of the samples that came out wrong and, behind them,
/// the percentage of all samples that did.
LuErrorCode luPotentialFunctionsArr(int featureCount, int degreeCount, int classCount, unsigned sampleCount,
                                    const int* sampleClass, const double* const* sampleFeatures, unsigned itemCount,
                                    const double* const* itemFeatures, int* itemClass, double* classError,
                                    ProgressCallback progress);

/// Learns from a teaching table of 2 to 200 rows and writes the classified grid. Each whole number other than 0 in the
/// class column is a class, coloured as its first region; a region's lakes don't belong to it. `classError` is that of
/// luPotentialFunctionsArr, in the order in which the classes appear in the table.
LuErrorCode luPotentialFunctionsGRD(int gridCount, const GridHeader* const* grids, const char* teachingTable,
                                    int classColumn, double* weights, int degreeCount, const CommonExtent* window,
                                    int cellChoice, int weighting, const char* output, double* classError,
                                    ProgressCallback progress);

/// Only learns, and writes a table with a row of coefficients for each class but the last. The window has no effect.
LuErrorCode luPotFuncCalcCoeff(int gridCount, const GridHeader* const* grids, const char* teachingTable,
                               int classColumn, double* weights, int degreeCount, const CommonExtent* window,
                               int cellChoice, int weighting, const char* coefficientTable, ProgressCallback progress);

/// Classifies with such a table, given the grids and settings that made it. `colours` holds red, green and blue of each
/// class and then of the background.
LuErrorCode luPotFuncMakeClass(int gridCount, const GridHeader* const* grids, const char* coefficientTable, int ignored,
                               double* weights, int degreeCount, const CommonExtent* window, int cellChoice,
                               int weighting, int classCount, const std::uint8_t* colours, const char* output,
                               ProgressCallback progress);

}  // namespace potfunc

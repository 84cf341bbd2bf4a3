#pragma once

#include <array>
#include <string>

#include "engines/geostat/semivar/luSemivar.h"
#include "engines/geostat/support/luSupport.h"
#include "gridfile/format/status.h"
#include "gridfile/grid_creation.h"
#include "platform/door.h"
#include "platform/progress.h"

/// Simple, ordinary and universal kriging of points or blocks, with a grid of the kriging variance.
///
/// A node draws on its `maxPoints` nearest points within the search radius, which is doubled until it holds
/// `minPoints`. All samples of one place are one point, whose nugget is the smaller the more they are. Points that lie
/// as far as the last one count too; only where these are more than 12 and more than `maxPoints` do their places
/// decide. Neither values nor the order of rows ever do. Estimates stay within the range of the points, and variances
/// are never negative. A node whose system cannot be solved is null. Distances are those of the plane, for degrees too.
namespace kriging LU_DOOR {

using gridfile::LuErrorCode;
using platform::ProgressCallback;
using semivar::VMD_Trans;

/// Krigs a point file onto the nodes of `estimators::krigingLayout`, and writes two grids with their raster tables.
///
/// `krigingType` is a geostat::KrigingType. A node stands for blockNx by blockNy points of its cell; `blockKriging` 1
/// limits both to 10. Only simple kriging uses `mean`, but ordinary kriging refuses 0. `trendTerms` are five flags, see
/// geostat::TrendTerm. The callback may be null.
///
/// Returns 0 or a status that is also the thread's last error: status::plainCancel is a cancel,
/// status::nothingEstimated says that no node got a value. Files of the outputs' names are replaced only when both
/// grids are written.
LuErrorCode luKriging(const char* pointFile, const char* estimateTable, const char* varianceTable, int krigingType,
                      int blockKriging, int blockNx, int blockNy, double searchRadius, double mean, int minPoints,
                      int maxPoints, const int* trendTerms, double cellSize, const VMD_Trans* model,
                      ProgressCallback progress);

/// The same on the nodes of a template grid, unless that is null. Universal kriging also takes the template as an
/// external drift and as a mask, and then never widens the search.
LuErrorCode luKrigingVarA(const char* pointFile, const char* templateGrid, const char* estimateTable,
                          const char* varianceTable, int krigingType, int blockKriging, int blockNx, int blockNy,
                          double searchRadius, double mean, int minPoints, int maxPoints, const int* trendTerms,
                          double cellSize, const VMD_Trans* model, ProgressCallback progress);

/// Where the two grids of a run go, and the header of the point file that lends them coordinate system and units.
struct KrigingOutput {
    const spatial::PointFileHeader& points;
    std::string estimateTable;
    std::string varianceTable;
};

// The steps of a run, for callers that hold their points in memory. They throw StatusError, for a cancel too.
// `templateRows` may be null; they lie on the nodes, the southern row first, with geostat::loadedNull for null.

/// Krigs a table onto the nodes that `geometry` describes, tells it the range of values, and writes the grids.
void CallKrigingLU(const geostat::TTable& table, const geostat::KrigControl& control, geostat::TNet& geometry,
                   const semivar::VariogramModel& model, const float* const* templateRows, ProgressCallback progress,
                   const KrigingOutput& output);

/// Fills the net of the points and the variance net of `run`, both with the northern row first.
void CallKriging(geostat::T_point_data& points, geostat::T_net_Krig& run, const semivar::VariogramModel& model,
                 const float* const* templateRows, ProgressCallback progress);

/// The same for directions in degrees, which come round at 360.
void krigeDirections(geostat::T_point_data& points, geostat::T_net_Krig& run, const semivar::VariogramModel& model,
                     const float* const* templateRows, ProgressCallback progress);

/// The grids of the estimates and of their variance.
using KrigingGrids = std::array<gridfile::GridCreation, 2>;

/// Begins both on the nodes of the run, before it: what somebody else saves under their names meanwhile stays.
KrigingGrids beginGrids(const geostat::T_net_parm& nodes, const KrigingOutput& output);

/// Finishes them with the nets that `CallKriging` filled; the estimates get the metadata.
void SaveToLUgrd(const geostat::T_net_parm& estimates, const geostat::T_net_Krig& run,
                 const semivar::VariogramModel& model, const spatial::PointFileHeader& points, KrigingGrids grids);

}  // namespace kriging

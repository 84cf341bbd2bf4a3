#pragma once

#include <cstdint>

#include "engines/estimators/grid_net.h"
#include "gridfile/format/status.h"
#include "platform/door.h"
#include "platform/progress.h"

/// Grids from the nearest points of each node, or from all within a radius: kernel densities and plain statistics.
///
/// The two grid operations read a point file and return 0 or a status that is also the thread's last error:
/// status::plainCancel is a cancel, status::nothingEstimated says that no node got a value. Files of an output's name
/// are replaced only by a run that succeeded. In longitude and latitude distances are measured on the sphere, and a
/// radius is given in degrees of a great circle. The nodes lie where `estimators::kernelLayout` says. The callback may
/// be null.
namespace kernel LU_DOOR {

using gridfile::LuErrorCode;
using platform::ProgressCallback;

/// The `maxPoints` nearest points and all others that lie as far as the last of them, such as further samples of the
/// same drill hole; or all that are nearer than a radius if there are `minPoints` of them. Neither the values of the
/// points nor their order decide which ones count.
enum SearchMode : int { NearestNeighbours = 0, RadiusSearch = 1 };

enum KernelShape : int { Unit = 0, Gaussian, Triangular, Epanechnikov, BiWeight, TriWeight };

/// What the custom estimator computes. The median of an even count is the upper of the two middle values.
enum Statistic : int { Sum = 0, Minimum, Average, Maximum, Count, Median };

/// A kernel density, rescaled to 0 to 1. With `weightMode` 1 a point weighs its absolute value, else 1. Among nearest
/// neighbours the bandwidth is the distance of the farthest, and the points of one place count as one that weighs as
/// much as they. An `adaptiveExponent` above 0 (at most 1 counts) narrows the kernels of points in dense places (I. S.
/// Abramson, 1982). `variance` and `bias` ask for two more grids, with "_Variance" and "_Bias" added to the name.
LuErrorCode luKernelSmooth(const char* pointFile, const char* gridFile, double cellSize, double bandwidth,
                           double adaptiveExponent, int searchMode, int minPoints, int maxPoints, int kernel,
                           int weightMode, int variance, int bias, ProgressCallback progress);

/// A `Statistic` of the values of each node's neighbours.
LuErrorCode luCustomEstimator(const char* pointFile, const char* gridFile, double cellSize, double radius,
                              int searchMode, int minPoints, int maxPoints, int statistic, ProgressCallback progress);

#pragma pack(push, 4)
struct NeighbourRecord {
    double distance;
    double pilotDensity;
    double value;
    double bandwidthFactor;
    std::int32_t pointNumber;  ///< from 0
};
#pragma pack(pop)

/// What `luKernelValue` answers when it has no estimate.
constexpr float noEstimate = -3.4028235e38F;

/// The neighbours of one place among points given as x, y pairs; `records` has room for all points. Nearest neighbours
/// come sorted by distance and set `radius` to the last; those of a radius search come in the order of the points.
/// Returns their number, or -1 when there are too few. Distances are metres on the sphere when the library's last grid
/// was in longitude and latitude.
int luSelectPoints(double x, double y, const double* xy, const float* z, unsigned pointCount, float* radius,
                   unsigned minPoints, unsigned maxPoints, int searchMode, NeighbourRecord* records);

/// The mean of kernel times value over the records within the bandwidth, divided by the area.
float luKernelValue(int kernel, double bandwidth, double area, const NeighbourRecord* records, int count);

/// The grid nets of this library.
struct NetVariant {
    using Coordinate = double;
    using Height = float;
    using Range = double;
    static constexpr bool nullsBeyondBounds = false;
    static constexpr bool hasFileHeader = false;
};

using T_net_head = estimators::T_net_head<NetVariant>;
using T_net_parm = estimators::T_net_parm<NetVariant>;

}  // namespace kernel

extern template struct estimators::T_net_head<kernel::NetVariant>;
extern template struct estimators::T_net_parm<kernel::NetVariant>;

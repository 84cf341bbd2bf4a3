#pragma once

#include "gridfile/format/status.h"
#include "platform/door.h"
#include "platform/progress.h"

/// Continuous grids from the points around each node.
///
/// Every operation reads a point file, writes a grid with its raster table and metadata, and returns 0 or a status
/// that is also the thread's last error; status::cancelled is a cancel. Files of the output's name are replaced only by
/// a run that succeeded. The nodes lie where engines/estimators/node_layout.h says. The callback may be null.
///
/// A point counts when it is nearer than the search radius. The `maxPoints` nearest are those and all others that lie
/// as far as the last of them, so neither values nor the order of rows decide which ones count. A node gets a value
/// only when some point lies within the display radius. `distanceKind` is 1 for straight lines and 0 for city blocks.
namespace interp LU_DOOR {

using gridfile::LuErrorCode;
using platform::ProgressCallback;

/// The mean of the `maxPoints` nearest points of each sector, weighted by ((R - d) / R)^exponent. Every sector needs
/// `minPoints`. The reach R is `radiusMultiplier` search radii; for a multiplier above 100 it is (multiplier - 100)
/// times the distance of the farthest point used. All samples of one place are one point, with their mean. Degrees are
/// taken for plane units.
LuErrorCode luInvDistWeighting(const char* pointFile, const char* gridFile, double cellSize, double searchRadius,
                               double exponent, double displayRadius, double orientation, double radiusMultiplier,
                               int minPoints, int maxPoints, unsigned sectors, ProgressCallback progress);

/// Blends the nearest point of each quadrant, or the mean of several that are equally near; a node without all four is
/// null. Degrees are taken for plane units.
LuErrorCode luRectangularInterpolation(const char* pointFile, const char* gridFile, double cellSize,
                                       double searchRadius, ProgressCallback progress);

/// The share of custom that a site draws at each node (D. L. Huff, 1964), where a site attracts by
/// value^attractiveness / distance^exponent. `site` counts from 1; 0 asks for the share of the strongest. In longitude
/// and latitude the radii are metres.
LuErrorCode luHuffModel(const char* pointFile, const char* gridFile, double cellSize, double searchRadius,
                        double exponent, double displayRadius, int distanceKind, double attractiveness, int site,
                        ProgressCallback progress);

/// The mean distance to the `maxPoints` nearest sites beyond the exclusion radius, weighted by their values and a
/// profile over the band between the two radii. In longitude and latitude radii and results are metres.
LuErrorCode luLocationProfiler(const char* pointFile, const char* gridFile, double cellSize, double searchRadius,
                               double displayRadius, int minPoints, int maxPoints, double exclusionRadius,
                               int distanceKind, double decayPosition, double decayValue, double decaySlope,
                               double risePosition, double riseValue, double riseSlope, ProgressCallback progress);

/// The sum of those weights.
LuErrorCode luLocationProfilerSum(const char* pointFile, const char* gridFile, double cellSize, double searchRadius,
                                  double displayRadius, int minPoints, int maxPoints, double exclusionRadius,
                                  int distanceKind, double decayPosition, double decayValue, double decaySlope,
                                  double risePosition, double riseValue, double riseSlope, ProgressCallback progress);

/// The density of the values per unit of area (engines/estimators/area_units.h): under the biweight kernel, or for
/// `kernelPower` 1 under ((R - d) / R)^exponent, which is not normalised.
LuErrorCode luKernelSmoothing(const char* pointFile, const char* gridFile, double cellSize, double searchRadius,
                              double exponent, int minPoints, int maxPoints, int areaUnit, int kernelPower,
                              ProgressCallback progress);

}  // namespace interp

/*
 * Gives each interpolation operation two exported global names, the plain one and one ending in
 * StdCall. Every function hands its arguments on in the same order to its namesake in `interp`,
 * where settings are checked and the work is done, and returns that status unchanged. No state is
 * kept here.
 */
#include "engines/estimators/interp/luInterp.h"
#include "platform/door.h"

using gridfile::LuErrorCode;
using platform::ProgressCallback;

LU_EXPORT LuErrorCode luInvDistWeighting(const char* pointFile, const char* gridFile, double cellSize,
                                         double searchRadius, double exponent, double displayRadius, double orientation,
                                         double radiusMultiplier, int minPoints, int maxPoints, unsigned sectors,
                                         ProgressCallback progress) {
    // The `interp::` is essential: without it the name would mean this very function, which would
    // then call itself without end.
    return interp::luInvDistWeighting(pointFile, gridFile, cellSize, searchRadius, exponent, displayRadius, orientation,
                                      radiusMultiplier, minPoints, maxPoints, sectors, progress);
}
// An alias is a second symbol for the same code, not a wrapper. The attribute takes the symbol's
// name as text, so the function must be defined in this file under exactly that unmangled name;
// renaming one means changing the string too.
LU_EXPORT decltype(luInvDistWeighting) luInvDistWeightingStdCall __attribute__((alias("luInvDistWeighting")));

// Takes no point counts, because the operation itself fixes the search at the nearest point of
// each of four sectors.
LU_EXPORT LuErrorCode luRectangularInterpolation(const char* pointFile, const char* gridFile, double cellSize,
                                                 double searchRadius, ProgressCallback progress) {
    return interp::luRectangularInterpolation(pointFile, gridFile, cellSize, searchRadius, progress);
}
LU_EXPORT decltype(luRectangularInterpolation) luRectangularInterpolationStdCall
    __attribute__((alias("luRectangularInterpolation")));

// `distanceKind` stands between two doubles here, and numbers convert silently, so arguments in
// the wrong order would still compile.
LU_EXPORT LuErrorCode luHuffModel(const char* pointFile, const char* gridFile, double cellSize, double searchRadius,
                                  double exponent, double displayRadius, int distanceKind, double attractiveness,
                                  int site, ProgressCallback progress) {
    return interp::luHuffModel(pointFile, gridFile, cellSize, searchRadius, exponent, displayRadius, distanceKind,
                               attractiveness, site, progress);
}
LU_EXPORT decltype(luHuffModel) luHuffModelStdCall __attribute__((alias("luHuffModel")));

// The three decay numbers come before the three rise numbers. All six are doubles, so only their
// order tells them apart.
LU_EXPORT LuErrorCode luLocationProfiler(const char* pointFile, const char* gridFile, double cellSize,
                                         double searchRadius, double displayRadius, int minPoints, int maxPoints,
                                         double exclusionRadius, int distanceKind, double decayPosition,
                                         double decayValue, double decaySlope, double risePosition, double riseValue,
                                         double riseSlope, ProgressCallback progress) {
    return interp::luLocationProfiler(pointFile, gridFile, cellSize, searchRadius, displayRadius, minPoints, maxPoints,
                                      exclusionRadius, distanceKind, decayPosition, decayValue, decaySlope,
                                      risePosition, riseValue, riseSlope, progress);
}
LU_EXPORT decltype(luLocationProfiler) luLocationProfilerStdCall __attribute__((alias("luLocationProfiler")));

// The parameters match those of luLocationProfiler one for one; a change to one list probably
// belongs in both, and in both declarations in luInterp.h.
LU_EXPORT LuErrorCode luLocationProfilerSum(const char* pointFile, const char* gridFile, double cellSize,
                                            double searchRadius, double displayRadius, int minPoints, int maxPoints,
                                            double exclusionRadius, int distanceKind, double decayPosition,
                                            double decayValue, double decaySlope, double risePosition, double riseValue,
                                            double riseSlope, ProgressCallback progress) {
    return interp::luLocationProfilerSum(pointFile, gridFile, cellSize, searchRadius, displayRadius, minPoints,
                                         maxPoints, exclusionRadius, distanceKind, decayPosition, decayValue,
                                         decaySlope, risePosition, riseValue, riseSlope, progress);
}
LU_EXPORT decltype(luLocationProfilerSum) luLocationProfilerSumStdCall __attribute__((alias("luLocationProfilerSum")));

// Four ints follow one another, point counts first, then the area unit and the kernel. The
// compiler can't notice a swap among them.
LU_EXPORT LuErrorCode luKernelSmoothing(const char* pointFile, const char* gridFile, double cellSize,
                                        double searchRadius, double exponent, int minPoints, int maxPoints,
                                        int areaUnit, int kernelPower, ProgressCallback progress) {
    return interp::luKernelSmoothing(pointFile, gridFile, cellSize, searchRadius, exponent, minPoints, maxPoints,
                                     areaUnit, kernelPower, progress);
}
LU_EXPORT decltype(luKernelSmoothing) luKernelSmoothingStdCall __attribute__((alias("luKernelSmoothing")));

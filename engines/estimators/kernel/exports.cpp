/*
 * Gives the four functions of the kernel namespace global names for export, and each a second name
 * ending in StdCall. The functions hand on their arguments unchanged and return the result as it
 * comes, so checks and error handling belong to the functions they call.
 */
#include "engines/estimators/kernel/luKernel.h"
#include "platform/door.h"

using gridfile::LuErrorCode;
using kernel::NeighbourRecord;
using platform::ProgressCallback;

LU_EXPORT LuErrorCode luKernelSmooth(const char* pointFile, const char* gridFile, double cellSize, double bandwidth,
                                     double adaptiveExponent, int searchMode, int minPoints, int maxPoints, int kernel,
                                     int weightMode, int variance, int bias, ProgressCallback progress) {
    // The namespace must be spelled out: the bare name would find this function itself and recurse
    // without end.
    return ::kernel::luKernelSmooth(pointFile, gridFile, cellSize, bandwidth, adaptiveExponent, searchMode, minPoints,
                                    maxPoints, kernel, weightMode, variance, bias, progress);
}
// The alias is a second symbol for the same code, and decltype keeps both signatures equal. The
// attribute looks its target up by symbol name, so the target must be defined in this file under
// an unmangled name.
LU_EXPORT decltype(luKernelSmooth) luKernelSmoothStdCall __attribute__((alias("luKernelSmooth")));

LU_EXPORT LuErrorCode luCustomEstimator(const char* pointFile, const char* gridFile, double cellSize, double radius,
                                        int searchMode, int minPoints, int maxPoints, int statistic,
                                        ProgressCallback progress) {
    return ::kernel::luCustomEstimator(pointFile, gridFile, cellSize, radius, searchMode, minPoints, maxPoints,
                                       statistic, progress);
}
LU_EXPORT decltype(luCustomEstimator) luCustomEstimatorStdCall __attribute__((alias("luCustomEstimator")));

// The radius and the records are passed as pointers to memory of the caller, which the called
// function can write to.
LU_EXPORT int luSelectPoints(double x, double y, const double* xy, const float* z, unsigned pointCount, float* radius,
                             unsigned minPoints, unsigned maxPoints, int searchMode, NeighbourRecord* records) {
    return ::kernel::luSelectPoints(x, y, xy, z, pointCount, radius, minPoints, maxPoints, searchMode, records);
}
LU_EXPORT decltype(luSelectPoints) luSelectPointsStdCall __attribute__((alias("luSelectPoints")));

LU_EXPORT float luKernelValue(int kernel, double bandwidth, double area, const NeighbourRecord* records, int count) {
    return ::kernel::luKernelValue(kernel, bandwidth, area, records, count);
}
LU_EXPORT decltype(luKernelValue) luKernelValueStdCall __attribute__((alias("luKernelValue")));

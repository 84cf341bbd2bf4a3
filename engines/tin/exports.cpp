/*
 * Offers the engine's operations to callers outside the library. Each function hands its arguments
 * on unchanged to the function of the same name in tin or gridfile and returns what that returns,
 * so checks and failures are dealt with there. Most of them also get a second name ending in
 * StdCall.
 */
#include <cstdint>

#include "engines/tin/luTIN.h"
#include "gridfile/format/work_space.h"

using gridfile::LuErrorCode;
using platform::ProgressCallback;

// Built callers rely on the order and width of these parameters, so changing one means rebuilding
// them. The method is unsigned here but signed in the aggregation functions.
LU_EXPORT LuErrorCode luGetTriangles(const char* pointPath, const char* tinPath, double maxSide,
                                     double coincidentDistance, std::uint32_t method, ProgressCallback progress) {
    // The namespace is essential: without it the name would mean this exported function, which
    // would then call itself without end.
    return tin::luGetTriangles(pointPath, tinPath, maxSide, coincidentDistance, method, progress);
}
LU_ALIAS(luGetTrianglesStdCall, luGetTriangles);

LU_EXPORT LuErrorCode luCellTriLinearRun(const char* tinPath, const char* gridPath, double cellSize,
                                         std::int32_t interchangeFlag, const char* interchangePath,
                                         ProgressCallback progress) {
    return tin::luCellTriLinearRun(tinPath, gridPath, cellSize, interchangeFlag, interchangePath, progress);
}
LU_ALIAS(luCellTriLinearRunStdCall, luCellTriLinearRun);

// The weight factor and exponent stand between the cell size and the interchange flag, so the
// arguments after the cell size do not line up with those of the linear function.
LU_EXPORT LuErrorCode luCellTriAkimaRun(const char* tinPath, const char* gridPath, double cellSize, double weightFactor,
                                        double weightExponent, std::int32_t interchangeFlag,
                                        const char* interchangePath, ProgressCallback progress) {
    return tin::luCellTriAkimaRun(tinPath, gridPath, cellSize, weightFactor, weightExponent, interchangeFlag,
                                  interchangePath, progress);
}
LU_ALIAS(luCellTriAkimaRunStdCall, luCellTriAkimaRun);

// The output path is not const, so callers must pass a writable buffer and not a string literal.
LU_EXPORT LuErrorCode luSimpleAggregationVarA(const char* pointPath, char* outputPath, double coincidentDistance,
                                              std::int32_t method, std::int32_t toPointFile, const char* metadataSource,
                                              ProgressCallback progress) {
    return tin::luSimpleAggregationVarA(pointPath, outputPath, coincidentDistance, method, toPointFile, metadataSource,
                                        progress);
}

// Takes the same arguments as the VarA form, except for the metadata source.
LU_EXPORT LuErrorCode luSimpleAggregation(const char* pointPath, char* outputPath, double coincidentDistance,
                                          std::int32_t method, std::int32_t toPointFile, ProgressCallback progress) {
    return tin::luSimpleAggregation(pointPath, outputPath, coincidentDistance, method, toPointFile, progress);
}
LU_ALIAS(luSimpleAggregationStdCall, luSimpleAggregation);

// The style comes by pointer, so the layout of RegionStyle is part of this interface: a field
// added or moved there changes what built callers must pass.
LU_EXPORT LuErrorCode luVoronoi(const char* tinPath, const char* regionTablePath, const char* pointTablePath,
                                std::int32_t widthMode, double width, std::int32_t areaMode,
                                std::int32_t groupEqualValues, double smoothness, const tin::RegionStyle* style,
                                const char* boundaryTablePath, std::int32_t boundaryRow, ProgressCallback progress) {
    return tin::luVoronoi(tinPath, regionTablePath, pointTablePath, widthMode, width, areaMode, groupEqualValues,
                          smoothness, style, boundaryTablePath, boundaryRow, progress);
}
LU_ALIAS(luVoronoiStdCall, luVoronoi);

// The size of the buffer is not passed, so the caller must provide enough room for the path.
LU_EXPORT int luGetTmpFileName(char* path) {
    return gridfile::luGetTmpFileName(path);
}

// The count has 64 bits so that sizes of 4 GB and more fit.
LU_EXPORT int luCheckForDiskSpace(const char* path, std::uint64_t bytes) {
    return gridfile::luCheckForDiskSpace(path, bytes);
}

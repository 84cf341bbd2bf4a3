#include <string>
#include <vector>

#include "engines/contour/luContour.h"
#include "gridfile/format/work_space.h"

using contour::ContourLevel;
using gridfile::GridHeader;
using gridfile::LuErrorCode;
using platform::ProgressCallback;

LU_EXPORT LuErrorCode luPlineContour(const GridHeader* grid, const char* table, std::uint16_t count,
                                     const ContourLevel* levels, ProgressCallback progress) {
    return contour::luPlineContour(grid, table, count, levels, progress);
}
LU_ALIAS(luPlineContourStdCall, luPlineContour);

LU_EXPORT LuErrorCode luRegionContour(const GridHeader* grid, const char* table, std::uint16_t count,
                                      const ContourLevel* levels, std::int32_t largeObjects,
                                      ProgressCallback progress) {
    return contour::luRegionContour(grid, table, count, levels, largeObjects, progress);
}
LU_ALIAS(luRegionContourStdCall, luRegionContour);

LU_EXPORT LuErrorCode luSortRegions(const char* bandFile, const char* table, int count, const ContourLevel* levels,
                                    const char* coordSys, std::uint32_t largeObjects, ProgressCallback progress) {
    return contour::luSortRegions(bandFile, table, count, levels, coordSys, largeObjects, progress);
}

LU_EXPORT LuErrorCode luGRCContour(const GridHeader* grid, const char* table, ProgressCallback progress) {
    return contour::luGRCContour(grid, table, progress);
}
LU_ALIAS(luGRCContourStdCall, luGRCContour);

LU_EXPORT LuErrorCode luReclass(const GridHeader* input, const char* output, int outputKind, unsigned count,
                                contour::ReclassRange* ranges, ProgressCallback progress) {
    return contour::luReclass(input, output, outputKind, count, ranges, progress);
}

/// luReclass for callers that have no arrays of records. `names` holds all names in a row, without separators.
LU_EXPORT LuErrorCode VBReclassStdCall(const GridHeader* input, const char* output, int outputKind, unsigned count,
                                       const double* lowers, const double* values, const std::uint16_t* nameLengths,
                                       const char* names, const std::uint32_t* colours,
                                       const std::uint16_t* classNumbers, ProgressCallback progress) {
    return gridfile::guarded([&] {
        gridfile::require(lowers && values && nameLengths && names && colours && classNumbers,
                          gridfile::status::missingArgument);
        std::vector<std::string> texts(count);
        std::vector<contour::ReclassRange> ranges(count);
        std::string_view namesLeft = names;
        for (unsigned i = 0; i < count; ++i) {
            texts[i] = namesLeft.substr(0, nameLengths[i]);
            namesLeft.remove_prefix(texts[i].size());
            ranges[i] = {lowers[i], values[i], texts[i].c_str(), colours[i], classNumbers[i]};
        }
        return contour::luReclass(input, output, outputKind, count, ranges.data(), progress);
    });
}

LU_EXPORT LuErrorCode luReclassGRCtoGRD(const GridHeader* input, const char* output, const float* values,
                                        std::uint16_t inflectionCount, const gridfile::ColourInflection* inflections,
                                        ProgressCallback progress) {
    return contour::luReclassGRCtoGRD(input, output, values, inflectionCount, inflections, progress);
}
LU_ALIAS(luReclassGRCtoGRDStdCall, luReclassGRCtoGRD);

LU_EXPORT int luGetTmpFileName(char* path) {
    return gridfile::luGetTmpFileName(path);
}

LU_EXPORT int luCheckForDiskSpace(const char* path, std::uint64_t bytes) {
    return gridfile::luCheckForDiskSpace(path, bytes);
}

#include "engines/tin/luTIN.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "engines/tin/gridding/gridding.h"
#include "engines/tin/points/aggregation.h"
#include "engines/tin/points/triangulation.h"
#include "engines/tin/status.h"
#include "engines/tin/voronoi/voronoi.h"
#include "spatial/operation.h"

namespace tin {
namespace {

using gridfile::require;
using platform::Progress;

constexpr double weightFactorLimit = 100;
constexpr double weightExponentLimit = 20;

/// The frame of every operation: `work` gets the progress and returns a status.
template <class Work>
LuErrorCode operate(ProgressCallback callback, Work work) {
    return spatial::runOperation([&] {
        Progress progress(callback);
        return work(progress);
    });
}

void requireGiven(std::initializer_list<const void*> pointers, std::initializer_list<double> numbers) {
    require(std::ranges::count(pointers, nullptr) == 0, status::outOfRange);
    require(std::ranges::all_of(numbers, [](double number) { return std::isfinite(number); }), status::outOfRange);
}

/// Of a switch only the low 16 bits count.
std::int16_t lowHalf(std::int32_t value) {
    return static_cast<std::int16_t>(value);
}

GriddingSettings griddingSettings(const char* tinPath, const char* gridPath, double cellSize,
                                  std::int32_t interchangeFlag, const char* interchangePath) {
    require(!(cellSize <= 0), status::badCellSize);
    requireGiven({tinPath, gridPath}, {cellSize});
    GriddingSettings settings{tinPath, gridPath, cellSize, std::nullopt, std::nullopt};
    if (lowHalf(interchangeFlag) == 1) {
        requireGiven({interchangePath}, {});
        settings.interchangePath = interchangePath;
    }
    return settings;
}

}  // namespace

LuErrorCode luGetTriangles(const char* pointPath, const char* tinPath, double maxSide, double coincidentDistance,
                           std::uint32_t method, ProgressCallback progress) {
    return operate(progress, [&](Progress& reporter) {
        requireGiven({pointPath, tinPath}, {maxSide, coincidentDistance});
        return triangulatePointFile({pointPath, tinPath, maxSide, coincidentDistance, method}, reporter);
    });
}

LuErrorCode luCellTriLinearRun(const char* tinPath, const char* gridPath, double cellSize, std::int32_t interchangeFlag,
                               const char* interchangePath, ProgressCallback progress) {
    return operate(progress, [&](Progress& reporter) {
        return gridTinFile(griddingSettings(tinPath, gridPath, cellSize, interchangeFlag, interchangePath), reporter);
    });
}

LuErrorCode luCellTriAkimaRun(const char* tinPath, const char* gridPath, double cellSize, double weightFactor,
                              double weightExponent, std::int32_t interchangeFlag, const char* interchangePath,
                              ProgressCallback progress) {
    return operate(progress, [&](Progress& reporter) {
        GriddingSettings settings = griddingSettings(tinPath, gridPath, cellSize, interchangeFlag, interchangePath);
        require(weightFactor > 1 && weightFactor < weightFactorLimit, status::outOfRange);
        require(weightExponent > 0 && weightExponent < weightExponentLimit, status::outOfRange);
        settings.weighting = Weighting{weightFactor, weightExponent};
        return gridTinFile(settings, reporter);
    });
}

LuErrorCode luSimpleAggregationVarA(const char* pointPath, char* outputPath, double coincidentDistance,
                                    std::int32_t method, std::int32_t toPointFile, const char* metadataSource,
                                    ProgressCallback progress) {
    return operate(progress, [&](Progress& reporter) {
        requireGiven({pointPath, outputPath}, {coincidentDistance});
        const AggregationSettings settings{.pointPath = pointPath,
                                           .merge = {coincidentDistance, static_cast<std::uint32_t>(method)},
                                           .toPointFile = toPointFile != 0,
                                           .metadataSource = metadataSource ? metadataSource : ""};
        return aggregatePointFile(settings, outputPath, reporter);
    });
}

LuErrorCode luSimpleAggregation(const char* pointPath, char* outputPath, double coincidentDistance, std::int32_t method,
                                std::int32_t toPointFile, ProgressCallback progress) {
    return luSimpleAggregationVarA(pointPath, outputPath, coincidentDistance, method, toPointFile, nullptr, progress);
}

LuErrorCode luVoronoi(const char* tinPath, const char* regionTablePath, const char* pointTablePath,
                      std::int32_t widthMode, double width, std::int32_t areaMode, std::int32_t groupEqualValues,
                      double smoothness, const RegionStyle* style, const char* boundaryTablePath,
                      std::int32_t boundaryRow, ProgressCallback progress) {
    return operate(progress, [&](Progress& reporter) {
        requireGiven({tinPath, regionTablePath, pointTablePath, style, boundaryTablePath}, {width});
        const VoronoiSettings settings{.width = width,
                                       .smoothness = smoothness,
                                       .groupEqualValues = groupEqualValues == 1,
                                       .widthMode = lowHalf(widthMode),
                                       .areaMode = lowHalf(areaMode),
                                       .tinPath = tinPath,
                                       .regionTablePath = regionTablePath,
                                       .pointTablePath = pointTablePath,
                                       .boundaryTablePath = boundaryRow > 0 ? boundaryTablePath : "",
                                       .boundaryRow = boundaryRow,
                                       .style = *style};
        require(width > 0 && boundaryRow >= 0, status::outOfRange);
        require(smoothness == 2 || smoothness == 8 || smoothness == 15, status::outOfRange);
        require(settings.widthMode >= WidthMode::Distance && settings.widthMode <= WidthMode::EdgeLengths,
                status::outOfRange);
        return RunVoronoi(settings, reporter);
    });
}

}  // namespace tin

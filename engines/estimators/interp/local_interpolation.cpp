// Inverse distance weighting and rectangular interpolation: their checks, settings and metadata.
#include <algorithm>
#include <utility>

#include "engines/estimators/interp/interpolation.h"
#include "engines/estimators/interp/luInterp.h"
#include "engines/estimators/setting_checks.h"

namespace interp {
namespace {

using namespace estimators;
namespace text = spatial::text;

// With a reach slightly above the farthest distance, the farthest point keeps some weight: 1 - 1 /
// 1.01 is about 0.0099 for exponent 1.
constexpr double leastRadiusFactor = 1.01;
constexpr double furthestPointOffset = 100;
constexpr unsigned mostSectors = 100;

/// Several samples of one place are one point.
SourcePoints readAndCheck(const char* pointFile, const char* gridFile, double cellSize, double searchRadius) {
    // Must come first, since the point file is opened by this pointer in the next line.
    requireSetting(pointFile && gridFile);
    SourcePoints source = ReadPointFile(pointFile);
    // The limits grow with the data: a diagonal of 1000 allows cells up to 500 and search radii up
    // to 10000.
    const double diagonal = extentOf(source.header).diagonal();
    gridfile::require(isPositive(cellSize) && cellSize <= diagonal / 2, gridfile::status::badCellSize);
    gridfile::require(isPositive(searchRadius) && searchRadius <= 10 * diagonal, status::badSearchRadius);
    const spatial::PointFileHeader& header = source.header;
    // Directions are merged with their circle in mind. This must happen before the search, or
    // repeated samples would take up several of the places that `maxPoints` allows.
    mergeRepeatedPlaces(source.points,
                        gridfile::circleOf(gridfile::GridUnitCode{header.valueKind}, header.zmin, header.zmax));
    return source;
}

}  // namespace

LuErrorCode luInvDistWeighting(const char* pointFile, const char* gridFile, double cellSize, double searchRadius,
                               double exponent, double displayRadius, double orientation, double radiusMultiplier,
                               int minPoints, int maxPoints, unsigned sectors, ProgressCallback progress) {
    // Failed checks and RunInterpolation throw; `guarded` makes the returned status of it.
    return gridfile::guarded([&] {
        SourcePoints source = readAndCheck(pointFile, gridFile, cellSize, searchRadius);
        requireSetting(isWithin(exponent, 1, 10));
        // Cells are at most half a diagonal by now, so this range can't be empty.
        requireSetting(isWithin(displayRadius, cellSize, extentOf(source.header).diagonal() / 2));
        requireSetting(isWithin(orientation, 0, 360) && std::isfinite(radiusMultiplier));
        // A minimum of one point per sector also ensures that the rule never gets an empty sector.
        requireSetting(minPoints >= 1 && maxPoints >= minPoints && sectors >= 1 && sectors <= mostSectors);

        // Points beyond the search radius don't count, so a larger display radius would have no
        // effect on the values and only pad the grid.
        const double shown = std::min(searchRadius, displayRadius);
        const bool fromFurthestPoint = radiusMultiplier > furthestPointOffset;
        // Multiplier 1 gives 1.01, 3 gives 3 and 103 gives 3 of the farthest distance. Exactly 100
        // still means search radii, and 100.5 is raised from 0.5 to 1.01. Negative multipliers end
        // at 1.01 too.
        const double factor =
            std::max(radiusMultiplier - (fromFurthestPoint ? furthestPointOffset : 0), leastRadiusFactor);
        InterpSettings settings{
            .outputPath = gridFile,
            .layout = paddedLayout(extentOf(source), cellSize, shown),
            .search = {searchRadius, shown, std::size_t(minPoints), std::size_t(maxPoints), sectors, orientation},
            .rule = InverseDistanceRule{Power(exponent), searchRadius, factor, fromFurthestPoint},
            .progress = progress};
        // The notes record what was applied rather than what was passed: the limited display
        // radius, and the factor without its offset of 100.
        settings.notes.addText(text::CreationMethodKey, text::InverseDistanceMethod)
            .addSource(source.header)
            .addReal(text::CellSizeKey, settings.layout.cellSize)
            .addReal(text::SearchRadiusKey, searchRadius)
            .addReal(text::ExponentKey, exponent)
            .addReal(text::DisplayRadiusKey, shown)
            .addReal(text::OrientationKey, orientation)
            .addReal(text::RadiusMultiplierKey, factor)
            .addText(text::DistanceWeightingKey, fromFurthestPoint ? text::FurthestPoint : text::SearchRadius)
            .addCount(text::MinPointsKey, minPoints)
            .addCount(text::MaxPointsKey, maxPoints)
            .addCount(text::NumberOfZonesKey, static_cast<int>(sectors));
        // The points are moved away here, so everything that reads `source` has to come before.
        RunInterpolation(settings, std::move(source));
    });
}

LuErrorCode luRectangularInterpolation(const char* pointFile, const char* gridFile, double cellSize,
                                       double searchRadius, ProgressCallback progress) {
    return gridfile::guarded([&] {
        SourcePoints source = readAndCheck(pointFile, gridFile, cellSize, searchRadius);
        // One point at least and one at most in each of four sectors: a single empty quadrant
        // leaves the node null, and only ties bring in more. Equal search and display radii leave
        // no separate display limit.
        InterpSettings settings{.outputPath = gridFile,
                                .layout = snappedLayout(extentOf(source), cellSize),
                                .search = {searchRadius, searchRadius, 1, 1, 4},
                                .rule = RectangularRule(),
                                .progress = progress};
        settings.notes.addText(text::CreationMethodKey, text::RectangularMethod)
            .addSource(source.header)
            .addReal(text::CellSizeKey, settings.layout.cellSize)
            .addReal(text::SearchRadiusKey, searchRadius);
        // As above, the source is given up only after its extent and header have been read.
        RunInterpolation(settings, std::move(source));
    });
}

}  // namespace interp

// Kernel smoothing as version 2.5 offered it: its checks, settings and metadata.
#include <numbers>
#include <utility>

#include "engines/estimators/area_units.h"
#include "engines/estimators/interp/clause_texts.h"
#include "engines/estimators/interp/interpolation.h"
#include "engines/estimators/interp/luInterp.h"
#include "engines/estimators/setting_checks.h"

namespace interp {
namespace {

using namespace estimators;
namespace text = spatial::text;

// Any other number selects the biweight kernel: the value is compared with this one alone and
// never refused.
constexpr int powerKernel = 1;

// Takes degrees and gives metres along a great circle. The radius is that of a fixed sphere, so
// one degree is 6370997 * pi / 180, about 111195 metres.
double SphereDistance(geometry::Point2 from, geometry::Point2 to) {
    constexpr geometry::Metric earth{6370997};
    return earth.distance(from, to);
}

/// A circle of degrees is an ellipse on the ground; that in the middle of the points stands for all.
double circleInSquareMetres(const spatial::PointFileHeader& header, double radius) {
    // The area is pi times the two half axes, one measured north and one east of the centre. At
    // latitude 60 the eastern one is about half the northern, so the ellipse covers about half of
    // what the same radius covers at the equator.
    if (isLongitudeLatitude(header.coordSys)) {
        const geometry::Point2 centre = extentOf(header).centre();
        return std::numbers::pi * SphereDistance(centre, {centre.x, centre.y + radius}) *
               SphereDistance(centre, {centre.x + radius, centre.y});
    }
    // A unit without a known length counts as one metre. With feet a radius of 0.2 becomes 0.06096
    // metres, and the area 0.01167 square metres.
    const gridfile::GridUnitCode unit = UnitCodeFromAbbrev(QuotedUnitName(header.coordSys));
    const double metres = radius * gridfile::metresPerUnit(unit).value_or(1);
    return std::numbers::pi * metres * metres;
}

}  // namespace

LuErrorCode luKernelSmoothing(const char* pointFile, const char* gridFile, double cellSize, double searchRadius,
                              double exponent, int minPoints, int maxPoints, int areaUnit, int kernelPower,
                              ProgressCallback progress) {
    return gridfile::guarded([&] {
        requireSetting(pointFile && gridFile);
        SourcePoints source = ReadPointFile(pointFile);
        const spatial::PointFileHeader& header = source.header;
        // A cell may be at most half the diagonal of the points: for an extent of 6 by 8 that is
        // 5. NaN fails the comparison and is refused too.
        gridfile::require(isPositive(cellSize) && cellSize <= extentOf(header).diagonal() / 2,
                          gridfile::status::badCellSize);
        requireSetting(minPoints >= 1 && maxPoints >= minPoints);
        gridfile::require(isPositive(searchRadius), status::badSearchRadius);
        // The exponent matters to the power kernel alone, so with the biweight kernel even a
        // negative one passes; it still goes into the notes.
        const bool byPower = kernelPower == powerKernel;
        requireSetting(!byPower || (exponent >= 0 && std::isfinite(exponent)));

        const AreaUnit unit = estimators::areaUnit(areaUnit);
        // Densities are per area unit because the circle is converted from square metres before
        // the rule gets it.
        const double area = unit.perSquareMetre * circleInSquareMetres(header, searchRadius);
        // No metric is set, so distances are measured in the units of the coordinates, degrees
        // included. One radius serves both for finding points and for showing nodes.
        InterpSettings settings{
            .outputPath = gridFile,
            .layout = paddedLayout(extentOf(source), cellSize, searchRadius),
            .search = {searchRadius, searchRadius, std::size_t(minPoints), std::size_t(maxPoints)},
            .rule = DensityRule{searchRadius, area, byPower ? std::optional(Power(exponent)) : std::nullopt},
            .units = estimators::ValueUnits{.name = std::string(unit.densityName)},
            .progress = progress};
        settings.notes.add(text::CreationMethodKey, "Kernel Smoothing (2.5)")
            .addSource(header)
            .addReal(text::CellSizeKey, settings.layout.cellSize)
            .addReal(text::SearchRadiusKey, searchRadius)
            .addReal(text::ExponentKey, exponent)
            .addCount(text::MinPointsKey, minPoints)
            .addCount(text::MaxPointsKey, maxPoints);
        // `header` refers into `source`, so all that reads it has to come before this move.
        RunInterpolation(settings, std::move(source));
    });
}

}  // namespace interp

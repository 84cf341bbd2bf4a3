// The Huff model and the location profilers: their checks, settings and metadata.
#include <algorithm>
#include <limits>
#include <utility>

#include "engines/estimators/interp/clause_texts.h"
#include "engines/estimators/interp/interpolation.h"
#include "engines/estimators/interp/luInterp.h"
#include "engines/estimators/setting_checks.h"
#include "platform/text.h"
#include "spatial/vkSpatial.h"

namespace interp {
namespace {

using namespace estimators;
namespace text = spatial::text;

// The two numbers a caller may pass as the kind of distance; `groundOf` refuses others.
constexpr int cityBlocks = 0;
constexpr int straightLines = 1;
// Serves as the limit of settings that have none of their own, so that infinity is still refused.
constexpr double largestReal = std::numeric_limits<double>::max();

// Whatever is not a straight line is named Manhattan, so the kind must have been checked by
// `groundOf` first.
text::Number distanceName(int distanceKind) {
    return distanceKind == straightLines ? text::CrowFly : text::Manhattan;
}

/// Where the nodes lie and how distances are measured: on the sphere for longitude and latitude.
struct Ground {
    NodeLayout layout;
    // A radius of 0 stands for the plane.
    geometry::Metric metric;
};

// Also the place where the sites' values and the kind of distance are checked, so callers must
// come here before they build a rule from the sites: `HuffRule` relies on there being no negative
// value.
Ground groundOf(const SourcePoints& sites, double cellSize, double displayRadius, int distanceKind) {
    requireSetting(distanceKind == cityBlocks || distanceKind == straightLines);
    const auto isNegative = [](const geometry::IndexedPoint& site) { return site.value < 0; };
    // Zero passes; a site of value 0 simply has no weight to give.
    gridfile::require(std::none_of(sites.points.begin(), sites.points.end(), isNegative), status::negativeWeights);

    const geometry::Box extent = extentOf(sites);
    const bool cityBlock = distanceKind == cityBlocks;
    if (!isLongitudeLatitude(sites.header.coordSys)) {
        return {paddedLayout(extent, cellSize, displayRadius), {0, cityBlock}};
    }
    // Here the cell size is in degrees but the display radius in metres, which is why the padding
    // needs a layout of its own. The sphere's radius follows from where the sites lie.
    return {paddedGeographicLayout(extent, cellSize, displayRadius), {earthRadiusAt(extent), cityBlock}};
}

enum class ProfileKind { Average, Sum };

// Both profilers run through here and differ in the rule and the units of the result. The checks
// come in a fixed order, so with several bad settings the first one met decides the status.
LuErrorCode runProfiler(ProfileKind kind, const char* pointFile, const char* gridFile, double cellSize,
                        double searchRadius, double displayRadius, int minPoints, int maxPoints, double exclusionRadius,
                        int distanceKind, const ProfileCurve& decay, const ProfileCurve& rise,
                        ProgressCallback progress) {
    return gridfile::guarded([&] {
        requireSetting(pointFile && gridFile);
        SourcePoints sites = ReadPointFile(pointFile);
        gridfile::require(isPositive(cellSize) && cellSize <= extentOf(sites.header).diagonal() / 2,
                          gridfile::status::badCellSize);
        // Besides keeping the range in order, this makes the conversions to `std::size_t` below
        // harmless: a negative count would become a huge one.
        requireSetting(minPoints >= 1 && maxPoints >= minPoints);
        // Both curves are checked even without an exclusion radius, when the rising one goes
        // unused.
        for (const ProfileCurve& curve : {decay, rise}) {
            requireSetting(isWithin(curve.position, 0, 1) && isWithin(curve.value, 0, 1));
        }
        // A decay slope of 0 is allowed and means no decay: the weight is then 1 all over the
        // band.
        requireSetting(isWithin(decay.slope, -largestReal, 0) && isWithin(rise.slope, 0, 99));
        // The difference is the width of the band, by which `Profile` divides, so equal radii are
        // refused: 40 and 40 leave no band.
        gridfile::require(isPositive(searchRadius - exclusionRadius) && exclusionRadius >= 0, status::badSearchRadius);
        // Written so that NaN fails. Infinity passes and is brought down to the search radius
        // next.
        requireSetting(displayRadius >= 0);

        // Nothing can be shown beyond the search radius: 40 and 25 give 25, but 40 and 60 give 40.
        // The layout, the search and the notes all take this value, not the argument.
        const double shown = std::min(searchRadius, displayRadius);
        const Ground ground = groundOf(sites, cellSize, shown, distanceKind);
        const Profile profile(exclusionRadius, searchRadius, decay, rise);
        InterpSettings settings{.outputPath = gridFile,
                                .layout = ground.layout,
                                .metric = ground.metric,
                                .search = {searchRadius, shown, std::size_t(minPoints), std::size_t(maxPoints)},
                                .rule = ProfileAverageRule{profile},
                                .progress = progress};
        // The units hold the name beside the code, so a unit without a code of its own, such as
        // degree, still keeps its name in the grid.
        if (kind == ProfileKind::Sum) {
            settings.rule = ProfileSumRule{profile};
            const std::string unit = QuotedUnitName(sites.header.coordSys);
            settings.units = {UnitCodeFromAbbrev(unit), unit};
        }
        settings.notes.addText(text::CreationMethodKey, text::LocationProfileMethod)
            .addSource(sites.header, text::WeightingColumnKey)
            .addReal(text::CellSizeKey, ground.layout.cellSize)
            .addReal(text::SearchRadiusKey, searchRadius)
            .addReal(text::DisplayRadiusKey, shown)
            .addCount(text::MinPointsKey, minPoints)
            .addCount(text::MaxPointsKey, maxPoints)
            .addReal(text::ExclusionRadiusKey, exclusionRadius)
            .addText(text::ProfileDistanceKey, distanceName(distanceKind));
        // The notes have read the header by now; after this move `sites` must not be used.
        RunInterpolation(settings, std::move(sites));
    });
}

// Site 0 stands for the greatest share among all sites; other numbers count from 1 and go into the
// text, as in "Probable Trade Area for Point 2".
std::string huffSolutionName(int site) {
    if (site == 0) return spatial::luApiGetString(text::MaxPatronage);
    return platform::formatted(spatial::luApiGetString(text::TradeAreaFormat), site);
}

}  // namespace

// The share of a site is its pull divided by the pull of all sites within the search radius. The
// sites are checked before the rule is built, and the rule is built before the sites are moved on.
LuErrorCode luHuffModel(const char* pointFile, const char* gridFile, double cellSize, double searchRadius,
                        double exponent, double displayRadius, int distanceKind, double attractiveness, int site,
                        ProgressCallback progress) {
    return gridfile::guarded([&] {
        requireSetting(pointFile && gridFile);
        SourcePoints sites = ReadPointFile(pointFile);
        gridfile::require(isPositive(cellSize), gridfile::status::badCellSize);
        gridfile::require(isPositive(searchRadius), status::badSearchRadius);
        // The cell size gets its upper limit here, from the display radius and not from the extent
        // as in the profilers. NaN as display radius fails the comparison.
        requireSetting(isWithin(exponent, 1, 10) && cellSize <= displayRadius);
        // An attractiveness of 0 is allowed. Site 0 is too, while one past the number of points is
        // refused, so the index made below stays within the points.
        requireSetting(isWithin(attractiveness, 0, largestReal) && site >= 0 && site <= sites.header.pointCount);

        const double shown = std::min(searchRadius, displayRadius);
        const Ground ground = groundOf(sites, cellSize, shown, distanceKind);
        // Callers count sites from 1, the rule from 0: site 20 becomes index 19, and site 0
        // becomes no site.
        const auto chosen = site > 0 ? std::optional(static_cast<std::uint32_t>(site - 1)) : std::nullopt;
        // The number of candidates is limited by nothing but the number of sites, since a site
        // left out would shrink the total and raise the shares of the others.
        InterpSettings settings{.outputPath = gridFile,
                                .layout = ground.layout,
                                .metric = ground.metric,
                                .search = {searchRadius, shown, 1, sites.points.size()},
                                .rule = HuffRule(sites.points, attractiveness, exponent, chosen),
                                .progress = progress};
        settings.notes.addText(text::CreationMethodKey, text::HuffModelMethod)
            .addSource(sites.header)
            .add(text::HuffSolutionKey, huffSolutionName(site))
            .addReal(text::CellSizeKey, ground.layout.cellSize)
            .addReal(text::SearchRadiusKey, searchRadius)
            .addReal(text::ExponentKey, exponent)
            .addReal(text::DisplayRadiusKey, shown)
            .addReal(text::AttractivenessCoefficientKey, attractiveness)
            .addText(text::HuffDistanceKey, distanceName(distanceKind));
        // `HuffRule` has worked out its attractions from the points already and keeps them itself,
        // so the points are free to move.
        RunInterpolation(settings, std::move(sites));
    });
}

// The mean distance to the sites, weighted by profile and value.
LuErrorCode luLocationProfiler(const char* pointFile, const char* gridFile, double cellSize, double searchRadius,
                               double displayRadius, int minPoints, int maxPoints, double exclusionRadius,
                               int distanceKind, double decayPosition, double decayValue, double decaySlope,
                               double risePosition, double riseValue, double riseSlope, ProgressCallback progress) {
    // The braces fill `ProfileCurve` in the order position, value, slope; three doubles in another
    // order would compile just as well.
    return runProfiler(ProfileKind::Average, pointFile, gridFile, cellSize, searchRadius, displayRadius, minPoints,
                       maxPoints, exclusionRadius, distanceKind, {decayPosition, decayValue, decaySlope},
                       {risePosition, riseValue, riseSlope}, progress);
}

// The sum of the sites' values, weighted by the profile; the arguments are those of
// `luLocationProfiler`.
LuErrorCode luLocationProfilerSum(const char* pointFile, const char* gridFile, double cellSize, double searchRadius,
                                  double displayRadius, int minPoints, int maxPoints, double exclusionRadius,
                                  int distanceKind, double decayPosition, double decayValue, double decaySlope,
                                  double risePosition, double riseValue, double riseSlope, ProgressCallback progress) {
    return runProfiler(ProfileKind::Sum, pointFile, gridFile, cellSize, searchRadius, displayRadius, minPoints,
                       maxPoints, exclusionRadius, distanceKind, {decayPosition, decayValue, decaySlope},
                       {risePosition, riseValue, riseSlope}, progress);
}

}  // namespace interp

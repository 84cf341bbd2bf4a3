/*
 * Turns the caller's parameters into the settings block that the run works with, and records it in
 * the grid's history. A first pass refuses null paths and non-finite numbers, which the later
 * range checks rely on. Those checks follow the boundary mode and the solution method. The history
 * takes its settings from the checked block, so it shows the values in force rather than those
 * passed in.
 */
#include "engines/natneigh/gridding/settings.h"

#include <cmath>

#include "engines/natneigh/status.h"
#include "platform/numbers.h"
#include "spatial/grid_history.h"
#include "spatial/vkSpatial.h"

namespace natneigh {
namespace {

namespace text = spatial::text;

constexpr double mostDiagonalsOfMargin = 20;
constexpr double leastCornerIncrement = 1;
constexpr double greatestCornerIncrement = 30;
constexpr double cornerIncrementForRegions = 10;
constexpr double leastSkewness = 0.001;
constexpr double greatestSkewness = 1000;
constexpr double slopeFactorLimit = 10;
constexpr double unusedSlopeFactor = 2;

void check(bool holds) {
    gridfile::require(holds, status::outOfRange);
}

// A side limit that is zero, negative or longer than the extent's diagonal becomes the diagonal.
// With a diagonal of 100, a limit of 40 stays, while 0 and 250 both become 100.
void takeBoundary(NatNeighParameterBlock& block, const NatNeighParams& params, double diagonal) {
    const bool limitsSides = params.maxTriangleSide > 0 && params.maxTriangleSide <= diagonal;
    block.maxTriangleSide = limitsSides ? params.maxTriangleSide : diagonal;
    block.cornerIncrement = cornerIncrementForRegions;
    if (params.boundaryMode != BoundaryMode::Hull) return;

    // With a diagonal of 100 the margin must be above 0 and at most 2000. For a region neither
    // this nor the corner increment is looked at.
    check(params.hullMargin > 0 && params.hullMargin <= mostDiagonalsOfMargin * diagonal);
    check(params.cornerIncrement >= leastCornerIncrement && params.cornerIncrement <= greatestCornerIncrement);
    block.hullMargin = params.hullMargin;
    block.cornerIncrement = params.cornerIncrement;
}

void takeSolution(NatNeighParameterBlock& block, const NatNeighParams& params) {
    check(params.solutionMethod >= SolutionMethod::Constant && params.solutionMethod <= SolutionMethod::Slope);
    block.solutionMethod = params.solutionMethod;
    block.slopeWeight = unusedSlopeFactor;
    block.slopeExponent = unusedSlopeFactor;
    // Each method needs the checks of the one before it and more. Returning early leaves the
    // parameters that a simpler method does not use unread, so a skewness of 0 is no error here.
    if (params.solutionMethod == SolutionMethod::Constant) return;

    check(params.skewness >= leastSkewness && params.skewness <= greatestSkewness);
    block.skewness = params.skewness;
    block.hermitianSmoothing = params.hermitianSmoothing;
    if (params.solutionMethod == SolutionMethod::Linear) return;

    // The upper bound is exclusive: 0 and 9.99 pass, 10 does not.
    for (const double factor : {params.slopeWeight, params.slopeExponent})
        check(factor >= 0 && factor < slopeFactorLimit);
    block.slopeWeight = params.slopeWeight;
    block.slopeExponent = params.slopeExponent;
    block.restrictOvershoot = params.restrictOvershoot;
}

// A technique other than the two tested for is recorded as square cells.
int nameOfTechnique(int technique) {
    if (technique == Technique::ForwardStepping) return text::ForwardStepping;
    return technique == Technique::ClusterDensity ? text::ClusterRegions : text::SquareCell;
}

}  // namespace

void requireComplete(const NatNeighParams& params) {
    check(params.projectFile != nullptr && params.gridFile != nullptr && params.boundaryTable != nullptr);
    // Comparisons with a NaN are false, so without this test a NaN side limit would quietly turn
    // into the diagonal in `takeBoundary`.
    for (const double number : {params.maxTriangleSide, params.hullMargin, params.cornerIncrement, params.cellSize,
                                params.skewness, params.slopeWeight, params.slopeExponent}) {
        check(std::isfinite(number));
    }
}

NatNeighParameterBlock checkedSettings(const NatNeighParams& params, const geometry::Box& extent) {
    NatNeighParameterBlock block{.cellSize = params.cellSize,
                                 .spare = -1,
                                 .writeHullTable = params.writeHullTable,
                                 .keepWorkFiles = params.keepWorkFiles};
    // The order decides which failure the caller sees: a bad margin comes before a bad cell size,
    // and that before a bad solution method.
    takeBoundary(block, params, extent.diagonal());
    // In an extent of 300 by 200 a cell may measure up to 200. An extent without width or height
    // admits no cell size at all.
    const bool cellFits = params.cellSize > 0 && params.cellSize <= std::min(extent.width(), extent.height());
    gridfile::require(cellFits, status::badCellSize);
    takeSolution(block, params);
    return block;
}

void addHistory(gridfile::GridCreation& grid, const AggPointFileHeader& header, const NatNeighParams& params) {
    spatial::GridHistory history;
    const NatNeighParameterBlock& settings = header.gridding;
    const int statistic = std::min<int>(valueStatistic(header.statistics), Statistic::Expected);

    history.addText(text::CreationMethodKey, text::NaturalNeighbourMethod);
    history.addSource(header);
    history.addText(text::AggregationTypeKey, nameOfTechnique(header.technique));
    history.addReal(text::AggregationDistanceKey, header.aggregationDistance);
    // The text is found by counting on from the first one, so these texts must be numbered in the
    // order of the statistics. The solution method below is found in the same way.
    history.addText(text::AggregationValueKey, text::MinimumValue + statistic);
    history.addReal(text::CellSizeKey, settings.cellSize);
    history.addReal(text::MaxTriangleSideLengthKey, settings.maxTriangleSide);
    if (params.boundaryMode == BoundaryMode::Hull) {
        history.addReal(text::HullMarginKey, settings.hullMargin);
        history.addReal(text::CornerIncrementKey, settings.cornerIncrement);
    } else {
        history.add(text::BoundingRegionKey,
                    params.boundaryTable + (" RowID " + platform::formatGeneral(params.boundaryRowId)));
    }
    history.addText(text::SolutionMethodKey, text::Constant + settings.solutionMethod);
    if (settings.solutionMethod == SolutionMethod::Slope) {
        history.addReal(text::SlopeWeightFactorKey, settings.slopeWeight);
        history.addReal(text::SlopeExponentKey, settings.slopeExponent);
    }
    history.addReal(text::SkewnessFactorKey, settings.skewness);
    if (settings.hermitianSmoothing == 1) history.addText(text::HermitianSmoothingKey, text::Yes);
    // The key states the opposite of the setting: a `restrictOvershoot` of 0 is recorded as Yes.
    history.addText(text::AllowOvershootUndershootKey, settings.restrictOvershoot == 0 ? text::Yes : text::No);
    history.signInto(grid);
}

}  // namespace natneigh

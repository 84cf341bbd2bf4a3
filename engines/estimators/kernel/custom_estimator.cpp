/*
 * Grids a plain statistic of the points around each node, such as their sum or median, without
 * weighing them by distance. The exported entry point turns its arguments into a FieldRequest, and
 * a NeighbourField built from that finds the neighbours of the nodes. estimateNet reduces each set
 * of neighbours to one height, after which the net is written with its unit, signed with its
 * history and finished. The target is compared with the source table before the grid is begun, so
 * that order has to stay.
 */
#include <algorithm>
#include <array>
#include <limits>
#include <numeric>
#include <utility>
#include <vector>

#include "engines/estimators/kernel/luKernel.h"
#include "engines/estimators/kernel/neighbour_field.h"
#include "engines/estimators/kernel/net_grid.h"
#include "engines/estimators/setting_checks.h"
#include "gridfile/format/circle.h"
#include "spatial/grid_history.h"
#include "spatial/source_table.h"

namespace kernel {
namespace {

namespace text = spatial::text;

std::string_view statisticName(int statistic) {
    // The number of the statistic is the index, so the names must stay in the order of the
    // enumerators from Sum to Median. Any other number gives an empty name instead of reading past
    // the array.
    constexpr std::array<std::string_view, 6> names{"Sum of Values", "Min Value",        "Average Value",
                                                    "Max Value",     "Number of points", "Median Value"};
    return statistic >= Sum && statistic <= Median ? names[statistic] : "";
}

// Directions need a mean on the circle: the arithmetic mean of 350 and 10 degrees would be 180,
// which points away from both.
double meanDirection(std::span<const float> values) {
    gridfile::MeanOnCircle mean{gridfile::Circle()};
    for (const float value : values) mean.add(value);
    return mean.value();
}

/// There is at least one value. The median reorders them.
double statisticOf(int statistic, std::span<float> values, bool areDirections) {
    // The start value 0.0 makes the addition run in double; an integer 0 would cut off the
    // fraction at every step.
    const auto sum = [values] { return std::accumulate(values.begin(), values.end(), 0.0); };
    switch (statistic) {
        case Sum: return sum();
        case Minimum: return *std::min_element(values.begin(), values.end());
        case Average: return areDirections ? meanDirection(values) : sum() / static_cast<double>(values.size());
        case Maximum: return *std::max_element(values.begin(), values.end());
        case Count: return static_cast<double>(values.size());
        case Median: {
            // With an even count this is the upper of the two middle values, not their mean: for
            // 1, 2, 3, 4 the index is 2 and the result 3.
            const auto middle = values.begin() + std::ssize(values) / 2;
            std::nth_element(values.begin(), middle, values.end());
            return *middle;
        }
        default: return 0;
    }
}

estimators::ValueUnits unitsOf(int statistic, const spatial::PointFileHeader& points) {
    if (statistic == Count) return unitsOfPoints(points);
    estimators::ValueUnits units = estimators::ValueUnits::of(points);
    // Added directions can exceed a full turn, so their sum no longer counts as an angle in
    // degrees.
    const bool addsDirections = statistic == Sum && units.kind == gridfile::GridUnitCode::Degrees;
    if (addsDirections) units.kind = gridfile::GridUnitCode::UserDefined;
    return units;
}

T_net_parm estimateNet(const NeighbourField& field, int statistic, ProgressCallback callback) {
    T_net_parm net = field.emptyNet();
    platform::Progress progress(callback);
    const spatial::PointFileHeader& points = field.header();
    const bool areDirections =
        gridfile::circleOf(gridfile::GridUnitCode{points.valueKind}, points.zmin, points.zmax).has_value();
    // The lambda owns the buffer and reuses its memory from node to node. It is also a copy that
    // the median may reorder without touching the points.
    field.visit(progress, [&, values = std::vector<float>()](const NodeNeighbours& node) mutable {
        values.clear();
        for (const geometry::Neighbour& neighbour : node.neighbours) values.push_back(neighbour.point->value);
        constexpr double largest = std::numeric_limits<float>::max();
        // A sum in double can exceed the range of float, where the cast would be undefined, so it
        // is held at the largest float of its sign.
        net.heights[node.row][node.column] =
            static_cast<float>(std::clamp(statisticOf(statistic, values, areDirections), -largest, largest));
    });
    requireEstimates(net);
    return net;
}

spatial::GridHistory notesOf(const spatial::PointFileHeader& points, const FieldRequest& request, int statistic) {
    spatial::GridHistory notes;
    notes.add(text::CreationMethodKey, "Kernel Smoothing (2.5)")
        .addSource(points)
        .addReal(text::CellSizeKey, request.cellSize)
        .add(text::KernelModeKey, request.modeName())
        .add(text::KernelNameKey, statisticName(statistic));
    // Only the limits that belong to the search mode are noted: the minimum and the radius, or
    // else the maximum.
    if (request.byRadius()) {
        notes.addCount(text::MinPointsKey, request.minPoints).addReal(text::SearchRadiusKey, request.radius);
    } else {
        notes.addCount(text::MaxPointsKey, request.maxPoints);
    }
    return notes;
}

}  // namespace

LuErrorCode luCustomEstimator(const char* pointFile, const char* gridFile, double cellSize, double radius,
                              int searchMode, int minPoints, int maxPoints, int statistic, ProgressCallback progress) {
    return gridfile::guarded([&] {
        estimators::requireSetting(gridFile != nullptr);
        const FieldRequest request{cellSize, radius, searchMode, minPoints, maxPoints};
        const NeighbourField field(readPointsFor(pointFile, request), request);
        spatial::refuseToReplaceSource(gridFile, field.header().sourceTable);
        gridfile::GridCreation grid = BeginNetGrid(gridFile, field, field.header().description);
        WriteNetGrid(estimateNet(field, statistic, progress), unitsOf(statistic, field.header()), grid);
        notesOf(field.header(), request, statistic).signInto(grid);
        grid.finish();
    });
}

}  // namespace kernel

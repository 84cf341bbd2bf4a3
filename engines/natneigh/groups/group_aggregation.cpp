/*
 * Carries a group aggregation from its parameters to the finished files. The points are read,
 * sorted by cell, key and x, and written to the spill file. The same sorted array is then cut into
 * one run per cell, and each run is split into ranked groups that fill the tables. Everything
 * after the sort depends on that order. The spill file and the tables are gathered in one set,
 * which is committed as the last step.
 */
#include "engines/natneigh/groups/group_aggregation.h"

#include <algorithm>
#include <limits>
#include <tuple>

#include "engines/natneigh/bucket_grid.h"
#include "engines/natneigh/groups/group_tables.h"
#include "engines/natneigh/status.h"
#include "gridfile/input_guard.h"
#include "platform/bytes.h"

namespace natneigh {
namespace {

using gridfile::require;

constexpr std::uint8_t mergingMode = 1;
constexpr double mostCells = 1e7;
constexpr double mostCellsPerSide = 1e6;
/// Set in a spilled key number. The value alone cannot tell: once normalised, a valid one may equal the null value.
constexpr std::uint32_t nullFlag = 0x80000000;

// The tests are phrased so that a NaN fails them, as comparisons with it are false. The merge
// distance is judged in merging mode only.
void checkParameters(const GroupAggregationParams& params) {
    require(params.pointFile != nullptr && params.spillFile != nullptr, status::outOfRange);
    require(params.cellSize > 0 && isWithinReach({params.cellSize, 0}), status::outOfRange);
    const bool isDistance = params.mergeDistance >= 0 && std::isfinite(params.mergeDistance);
    require(isDistance || params.groupMode != mergingMode, status::outOfRange);
}

BucketGrid cellsAround(const std::vector<KeyedPoint>& points, double cellSize) {
    Box extent;
    for (const KeyedPoint& point : points) extent.add(point.place);
    if (points.empty()) extent.add({0, 0});
    const BucketGrid cells = BucketGrid::around(widenedExtent(extent), cellSize);
    // Both limits are needed: a single column of 2 million cells is below the total of 1e7 but
    // beyond 1e6 per side.
    const bool fits = cells.bucketCount() <= mostCells && std::max(cells.columns(), cells.rows()) <= mostCellsPerSide;
    require(fits && cells.frame().scale > 0, status::gridTooLarge);
    return cells;
}

// The finder gets normalised places, while the points keep those of the file. Key numbers compare
// like the keys themselves, and x comes last so that the merging can scan forward from a seed.
// Ties keep the order of the file.
void sortIntoCells(std::vector<KeyedPoint>& points, const BucketGrid& cells) {
    const Frame frame = cells.frame();
    const BucketFinder finder(cells);
    for (KeyedPoint& point : points) point.cell = finder.bucketOf(frame.normalised(point.place));
    std::ranges::stable_sort(points, {},
                             [](const KeyedPoint& point) { return std::tuple(point.cell, point.key, point.place.x); });
}

// Null values are left out so that they do not stretch the range. If every value is null the range
// stays reversed, but then no value is normalised with it.
ValueScale scaleOfValues(const AttributePoints& content) {
    float least = std::numeric_limits<float>::max();
    float most = -least;
    for (const KeyedPoint& point : content.points) {
        if (content.header.isNull(point.value)) continue;
        least = std::min(least, point.value);
        most = std::max(most, point.value);
    }
    return {least, most};
}

/// Place, value, key number and perhaps the extra value of each point, the first two normalised.
void writeSpillFile(platform::NewFile& file, const AttributePoints& content, const Frame& frame) {
    using platform::append;
    const AttributeHeader& header = content.header;
    const ValueScale scale = scaleOfValues(content);
    platform::Bytes record;
    for (const KeyedPoint& point : content.points) {
        const Point2 place = frame.normalised(point.place);
        const bool isNull = header.isNull(point.value);
        record.clear();
        append<double>(record, place.x);
        append<double>(record, place.y);
        append<float>(record, static_cast<float>(isNull ? header.nullValue : scale.normalised(point.value)));
        // Key numbers are never negative, so the top bit is free: key 5 without a value is written
        // as 0x80000005.
        append<std::uint32_t>(record, point.key | (isNull ? nullFlag : 0));
        if (header.hasExtras) append<float>(record, point.extra);
        file.write(record.data(), record.size());
    }
    file.complete();
}

}  // namespace

void runGroupAggregation(const GroupAggregationParams& params) {
    checkParameters(params);
    AttributePoints content = readAttributePoints(params.pointFile);
    const AttributeHeader& header = content.header;
    gridfile::refuseToReplace(params.spillFile, params.pointFile);
    gridfile::refuseToReplace(header.pointTablePath, params.pointFile);
    if (header.wantsKeyTable) gridfile::refuseToReplace(header.keyTablePath, params.pointFile);

    const BucketGrid cells = cellsAround(content.points, params.cellSize);
    sortIntoCells(content.points, cells);
    platform::NewFile spill(params.spillFile);
    writeSpillFile(spill, content, cells.frame());

    // The tables refer to `content` and the groups hold spans of its points, so it must stay
    // unchanged from here on.
    GroupTables tables(content, cells.box);
    // At 0 no two points merge, because nearness is a strict comparison, and each point with a
    // value is its own sample.
    const double mergeDistance = params.groupMode == mergingMode ? params.mergeDistance : 0;
    forEachRun(content.points, &KeyedPoint::cell, [&](std::span<const KeyedPoint> cell) {
        const std::vector<KeyGroup> groups = rankedGroups(cell, header, mergeDistance);
        // Ranks count from 1. A rank below that, or beyond the number of keys in the cell, adds no
        // points for the cell, while its groups still go to the key table.
        if (params.keyRank >= 1 && params.keyRank <= std::ssize(groups)) tables.addPoints(groups[params.keyRank - 1]);
        for (const KeyGroup& group : groups) tables.addCentre(group);
    });
    platform::FileSet files;
    tables.finishInto(files);
    files.add(std::move(spill));
    files.commit();
}

}  // namespace natneigh

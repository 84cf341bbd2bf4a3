/*
 * Divides the plane into square buckets and keeps a cloud sorted by them, so that the points of
 * one bucket lie side by side. `chooseBuckets` picks the grid from the header; `sortIntoBuckets`
 * then numbers and orders the points in real coordinates, and `storedPoints` does so again for
 * normalised ones, in the order of the file. Both number the points before sorting, since the sort
 * reads the bucket from each point. Sorting moves points, so an index taken before it no longer
 * holds.
 */
#include "engines/natneigh/aggregation/cloud.h"

#include <algorithm>
#include <numeric>
#include <tuple>
#include <vector>

#include "engines/natneigh/luNatNeigh.h"
#include "platform/parallel.h"

namespace natneigh {
namespace {

constexpr double mostBuckets = 262144;
constexpr int mostTrials = 1000;
// Limits of the step by which buckets grow, as shares of the extent's larger and smaller side.
constexpr double leastStepShare = 1e-5;
constexpr double greatestStepShare = 0.1;
constexpr double leastPointsPerBucket = 0.5;
/// A grid with no more columns or rows than this may be as sparse as it likes.
constexpr double smallGridSide = 10;
constexpr double leastGridSide = 5;
constexpr double halfSideOfWidenedGrid = 4;
/// Keeps 196 squares from becoming 195 by their last digit.
constexpr double multipleSlack = 1e-9;
constexpr std::size_t bucketsPerShare = 1024;
constexpr std::size_t pointsPerShare = 16384;

// Square cells get a bucket of whole squares, at least one: a size of 25 at a distance of 10
// becomes 20. Other techniques get buckets at least twice the distance wide.
double fittedToDistance(double cellSize, const AggPointFileHeader& header) {
    const double distance = header.aggregationDistance;
    if (header.technique != Technique::SquareCell) return std::max(cellSize, 2 * distance);
    const double squares = std::max(std::floor(cellSize / distance + multipleSlack), 1.0);
    // A distance of zero makes the quotient infinite or NaN, and the size is then left as it is.
    return std::isfinite(squares) ? squares * distance : cellSize;
}

/// Whether the grid had too few columns or rows.
bool widenIfNarrow(BucketGrid& grid, Point2 centre) {
    // A narrow side is replaced by eight cells around the centre: with cells of 10 and a centre at
    // 50 it runs from 10 to 90.
    const Box wide = Box{centre, centre}.grownBy(halfSideOfWidenedGrid * grid.cellSize);
    const bool lacksColumns = grid.columns() < leastGridSide;
    const bool lacksRows = grid.rows() < leastGridSide;
    if (lacksColumns) std::tie(grid.box.low.x, grid.box.high.x) = std::pair(wide.low.x, wide.high.x);
    if (lacksRows) std::tie(grid.box.low.y, grid.box.high.y) = std::pair(wide.low.y, wide.high.y);
    return lacksColumns || lacksRows;
}

/// Counts the points into their buckets, then sorts each of these.
template <class Less>
void sortByBucket(Cloud& cloud, const BucketGrid& grid, Less less) {
    // Every point's bucket must be below this count, for it is used as an index without a check.
    const auto buckets = static_cast<std::size_t>(grid.bucketCount());
    std::vector<Index> ends(buckets);
    for (const CloudPoint& point : cloud) ++ends[point.bucket];
    // Turns counts into beginnings: 2, 0, 3 become 0, 2, 2.
    std::exclusive_scan(ends.begin(), ends.end(), ends.begin(), 0);
    Cloud sorted(cloud.size());
    // Each point placed moves its bucket's entry on, so the beginnings become ends, here 2, 2, 5.
    // The end of one bucket is thus the beginning of the next.
    for (const CloudPoint& point : cloud) sorted[ends[point.bucket]++] = point;

    platform::parallelFor(buckets, bucketsPerShare, [&](platform::Share share) {
        for (std::size_t bucket = share.begin; bucket < share.end; ++bucket) {
            // Shares hold different buckets and so sort separate ranges, while `ends` is only
            // read.
            std::sort(sorted.begin() + (bucket == 0 ? 0 : ends[bucket - 1]), sorted.begin() + ends[bucket], less);
        }
    });
    cloud = std::move(sorted);
}

template <class Change>
void changeEach(Cloud& cloud, Change change) {
    platform::parallelFor(cloud.size(), pointsPerShare, [&](platform::Share share) {
        for (std::size_t i = share.begin; i < share.end; ++i) change(cloud[i]);
    });
}

}  // namespace

BucketGrid chooseBuckets(const AggPointFileHeader& header) {
    const Box extent = widenedExtent(header.extent);
    const double area = extent.width() * extent.height();
    // The distance serves as the step within limits, and the upper one wins: for 100 by 50 and a
    // distance of 8 the step is a tenth of 50, which is 5.
    const double step = std::min(std::max(header.aggregationDistance, leastStepShare * extent.largerSide()),
                                 greatestStepShare * std::min(extent.width(), extent.height()));
    const double stepsAtMostBuckets = std::sqrt(area / mostBuckets) / step;
    // Cells of area / (2 * count) hold half a point on average. One step is taken off because the
    // next trial adds it again: for an area of 10000, 50 points and a step of 3 this is 6, and the
    // trial uses 9.
    const double sizeForSparsePoints = (std::floor(std::sqrt(area / (2.0 * header.inputCount)) / step) - 1) * step;

    // One step is held back here too, so the first trial starts from at least three steps before
    // it is fitted to the distance.
    double cellSize = std::max(2.0, std::ceil(stepsAtMostBuckets - 1)) * step;
    BucketGrid grid{};
    for (int trial = 0; trial < mostTrials; ++trial) {
        cellSize = fittedToDistance(cellSize + step, header);
        grid = BucketGrid::around(extent, cellSize);
        const bool isSparse = header.inputCount / grid.bucketCount() < leastPointsPerBucket &&
                              std::min(grid.columns(), grid.rows()) > smallGridSide;
        if (isSparse && cellSize < sizeForSparsePoints) {
            // Jumps ahead rather than growing step by step through sizes that would all be too
            // sparse.
            cellSize = sizeForSparsePoints;
        } else if (!widenIfNarrow(grid, extent.centre()) && grid.bucketCount() <= mostBuckets) {
            break;
        }
    }
    return grid;
}

void sortIntoBuckets(Cloud& cloud, const BucketGrid& grid) {
    const Frame frame = grid.frame();
    const BucketFinder finder(grid);
    changeEach(cloud, [&](CloudPoint& point) { point.bucket = finder.bucketOf(frame.normalised(point.place)); });
    sortByBucket(cloud, grid, [](const CloudPoint& a, const CloudPoint& b) {
        // `a` and `b` change places for y, so at equal x the higher point comes first: y = 7
        // before y = 3.
        return std::tie(a.place.x, b.place.y, a.value) < std::tie(b.place.x, a.place.y, b.value);
    });
}

// Takes the cloud by value, as the places are overwritten with normalised ones.
AggPoints storedPoints(Cloud cloud, const BucketGrid& grid, const ValueScale& values) {
    const Frame frame = grid.frame();
    const BucketFinder finder(grid);
    changeEach(cloud, [&](CloudPoint& point) {
        point.place = frame.normalised(point.place);
        // The finder expects normalised places, so this follows the line above.
        point.bucket = finder.bucketOf(point.place);
    });
    sortByBucket(cloud, grid, [](const CloudPoint& a, const CloudPoint& b) {
        // Here y ascends, unlike in `sortIntoBuckets`.
        return std::tie(a.place.x, a.place.y, a.value) < std::tie(b.place.x, b.place.y, b.value);
    });

    AggPoints points;
    points.places.resize(cloud.size());
    points.values.resize(cloud.size());
    for (std::size_t i = 0; i < cloud.size(); ++i) {
        points.places[i] = cloud[i].place;
        points.values[i] = static_cast<float>(values.normalised(cloud[i].value));
    }
    return points;
}

Point2 centroidOf(const Cloud& cloud, Group group) {
    // Summing offsets from the first member instead of large coordinates saves digits, and a group
    // of one gets exactly its own place. The group must not be empty.
    const Point2 seed = cloud[group.front()].place;
    Point2 sum{0, 0};
    for (const Index member : group) sum = sum + (cloud[member].place - seed);
    const auto count = static_cast<double>(group.size());
    return seed + Point2{sum.x / count, sum.y / count};
}

}  // namespace natneigh

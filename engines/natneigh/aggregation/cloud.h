#pragma once

#include <cstdint>
#include <span>

#include "engines/geometry/bulk_vector.h"
#include "engines/geometry/mesh/edge_graph.h"
#include "engines/natneigh/agg_point_file.h"
#include "engines/natneigh/bucket_grid.h"

namespace natneigh {

using geometry::Index;

/// A point in real units: normalising only what is written keeps points on round coordinates exactly there.
struct CloudPoint {
    Point2 place;
    double value;
    std::int32_t bucket;  ///< of the input point; a merged point keeps its seed's
};

/// The points of an aggregation, in the order in which they become seeds.
using Cloud = geometry::BulkVector<CloudPoint>;

/// Positions in a cloud, the seed first.
using Group = std::span<const Index>;

/// The buckets that order an aggregation: a few aggregation distances wide, or more where points are sparse. For square
/// cells a bucket is a whole number of them.
BucketGrid chooseBuckets(const AggPointFileHeader& header);

/// Sorts the points by bucket, then from the west, then from the north, whatever their order in the input.
void sortIntoBuckets(Cloud& cloud, const BucketGrid& grid);

/// The points as the file holds them: normalised, and in its order.
AggPoints storedPoints(Cloud cloud, const BucketGrid& grid, const ValueScale& values);

Point2 centroidOf(const Cloud& cloud, Group group);

}  // namespace natneigh

#pragma once

#include <string>

#include "engines/geometry/box.h"
#include "engines/geometry/bulk_vector.h"
#include "spatial/point_file.h"

namespace tin {

/// The points of a point file in memory, in real coordinates.
struct PointSet {
    spatial::PointFileHeader header;  ///< as read: only its texts stay true when points are merged
    geometry::BulkVector<geometry::Point2> places;
    geometry::BulkVector<float> values;

    static PointSet read(const std::string& path);

    std::size_t size() const { return places.size(); }
};

/// A box grown to multiples of a step, which is at least `leastStep` and cuts its width into at most 2047 strips.
struct SnappedBox {
    SnappedBox(const geometry::Box& exact, double leastStep);

    double step;  ///< 0 when the box has no width and no step was asked for; it then stays as it was.
    geometry::Box box;
};

}  // namespace tin

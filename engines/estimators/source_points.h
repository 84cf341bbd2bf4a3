#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engines/estimators/node_layout.h"
#include "engines/geometry/search/point_index.h"
#include "gridfile/format/circle.h"
#include "spatial/point_file.h"

namespace estimators {

/// A point file in memory, ready to be moved into a `PointIndex`. Points are numbered from 0 in the order of the file.
struct SourcePoints {
    spatial::PointFileHeader header;
    std::vector<geometry::IndexedPoint> points;
};

/// Reads all points of a file. Throws what `PointFileReader` throws, and status::noMemoryForPoints when memory is
/// short.
SourcePoints ReadPointFile(const std::string& path);

/// Puts one point with the mean of their values, which may lie on a circle, in the place of all that lie in the very
/// same place. The points keep their order; the number of each now tells how many it stands for.
void mergeRepeatedPlaces(std::vector<geometry::IndexedPoint>& points, std::optional<gridfile::Circle> circle = {});

/// The extent of the points themselves; that of the header when there are none.
geometry::Box extentOf(const SourcePoints& source);

/// Whether the coordinates of a clause are longitude and latitude. False for a clause that cannot be read.
bool isLongitudeLatitude(const std::string& coordSys);

}  // namespace estimators

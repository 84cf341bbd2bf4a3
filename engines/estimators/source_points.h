#pragma once

#include <string>
#include <vector>

#include "engines/estimators/node_layout.h"
#include "engines/geometry/search/point_index.h"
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

/// Puts one point with the mean of their values in the place of all that lie in the very same place. The points keep
/// their order, and are numbered anew.
void mergeRepeatedPlaces(SourcePoints& source);

/// The extent of the points themselves; that of the header when there are none.
geometry::Box extentOf(const SourcePoints& source);

/// Whether the coordinates of a clause are longitude and latitude. False for a clause that cannot be read.
bool isLongitudeLatitude(const std::string& coordSys);

}  // namespace estimators

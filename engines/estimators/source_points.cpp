#include "engines/estimators/source_points.h"

#include <new>

#include "engines/estimators/status.h"
#include "spatial/vkSpatial.h"

namespace estimators {

SourcePoints ReadPointFile(const std::string& path) {
    const spatial::PointFileReader reader(path);
    SourcePoints source{reader.header(), {}};
    gridfile::failingAs<std::bad_alloc>(status::noMemoryForPoints, [&] { source.points.reserve(reader.size()); });
    reader.forEach([&](const spatial::PointRecord& record) {
        source.points.push_back({{record.x, record.y}, record.value, static_cast<std::uint32_t>(source.points.size())});
    });
    return source;
}

geometry::Box extentOf(const SourcePoints& source) {
    if (source.points.empty()) return extentOf(source.header);
    geometry::Box extent;
    for (const geometry::IndexedPoint& point : source.points) extent.add(point.place);
    return extent;
}

bool isLongitudeLatitude(const std::string& coordSys) {
    return spatial::IsCoordSysLatLong(coordSys.c_str()) != 0;
}

}  // namespace estimators

#include "engines/estimators/source_points.h"

#include <algorithm>
#include <new>

#include "engines/estimators/status.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace estimators {
namespace {

std::string_view takeWord(std::string_view& text) {
    text = platform::trimmed(text);
    const std::string_view word(text.begin(), std::find_if(text.begin(), text.end(), platform::isSpace));
    text.remove_prefix(word.size());
    return word;
}

}  // namespace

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

bool isLongitudeLatitude(std::string_view coordSys) {
    takeWord(coordSys);
    const bool isEarth = platform::equalsNoCase(takeWord(coordSys), "earth");
    takeWord(coordSys);
    return isEarth && platform::takeInteger(coordSys) == 1;
}

}  // namespace estimators

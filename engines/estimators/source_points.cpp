/*
 * Loads a point file into memory and folds points that share a place into one with their mean
 * value. One pass keeps the first point at each place and sets the others aside as repeats;
 * `takeMeans` then sorts these by point and averages each group. Before merging, a point's number
 * is its position in the file, afterwards the count of values behind it.
 */
#include "engines/estimators/source_points.h"

#include <algorithm>
#include <bit>
#include <compare>
#include <cstdint>
#include <limits>
#include <new>
#include <utility>

#include "engines/estimators/status.h"
#include "spatial/vkSpatial.h"

namespace estimators {
namespace {

using geometry::IndexedPoint;
using geometry::Point2;

/// A hash table of the places seen so far.
class PlaceFinder {
public:
    /// The places are those of the first points, which may move up as long as they are found again by their number.
    explicit PlaceFinder(const std::vector<IndexedPoint>& points)
        : points_(points), slots_(std::bit_ceil(2 * points.size() + 1), free) {}

    /// The number of the point at a place, which is `next` for one that is new.
    std::uint32_t firstAt(Point2 place, std::size_t next) {
        // The table has a power of two of slots, so the mask stands in for a modulo. More than
        // half of them stay free, which ends every probe: 3 points ask for 7 slots and get 8.
        const std::size_t mask = slots_.size() - 1;
        for (std::size_t slot = hashOf(place) & mask;; slot = (slot + 1) & mask) {
            // Claiming the slot first lets the test below accept a new place without reading
            // `points_[next]`, which the caller fills only after this returns.
            if (slots_[slot] == free) slots_[slot] = static_cast<std::uint32_t>(next);
            if (slots_[slot] == next || points_[slots_[slot]].place == place) return slots_[slot];
        }
    }

private:
    // Marks an empty slot, so no point may have this number.
    static constexpr std::uint32_t free = std::numeric_limits<std::uint32_t>::max();

    /// 0 and -0 are one place.
    static std::size_t hashOf(Point2 place) {
        // Adding 0.0 turns -0.0 into 0.0, so coordinates that compare equal also hash alike.
        const auto bitsOf = [](double number) { return std::bit_cast<std::uint64_t>(number + 0.0); };
        std::uint64_t hash = bitsOf(place.x) * 0x9E3779B97F4A7C15 + bitsOf(place.y);
        hash = (hash ^ hash >> 32) * 0xD6E8FEB86659FD93;
        return hash ^ hash >> 32;
    }

    const std::vector<IndexedPoint>& points_;
    std::vector<std::uint32_t> slots_;
};

/// A value that was measured where another point stands already.
struct Repeat {
    // Must stay the first member: the comparison goes by declaration order, and sorting has to
    // bring the repeats of one point together.
    std::uint32_t point;
    float value;

    auto operator<=>(const Repeat&) const = default;
};

void takeMeans(std::vector<IndexedPoint>& points, std::vector<Repeat> repeats, std::optional<gridfile::Circle> circle) {
    std::ranges::sort(repeats);
    for (auto repeat = repeats.begin(); repeat != repeats.end();) {
        const std::uint32_t place = repeat->point;
        IndexedPoint& point = points[place];
        gridfile::MeanOnCircle direction(circle.value_or(gridfile::Circle()));
        direction.add(point.value);
        double sum = point.value;
        // `number` comes in as 1 and grows with each repeat. A value of 4 with repeats 6 and 8
        // ends with number 3, sum 18 and mean 6.
        for (; repeat != repeats.end() && repeat->point == place; ++repeat, ++point.number) {
            direction.add(repeat->value);
            sum += repeat->value;
        }
        point.value = static_cast<float>(circle ? direction.value() : sum / point.number);
    }
}

}  // namespace

SourcePoints ReadPointFile(const std::string& path) {
    const spatial::PointFileReader reader(path);
    SourcePoints source{reader.header(), {}};
    gridfile::failingAs<std::bad_alloc>(status::noMemoryForPoints, [&] { source.points.reserve(reader.size()); });
    reader.forEach([&](const spatial::PointRecord& record) {
        // The size is read before the point goes in, so numbering starts at 0.
        source.points.push_back({{record.x, record.y}, record.value, static_cast<std::uint32_t>(source.points.size())});
    });
    return source;
}

void mergeRepeatedPlaces(std::vector<IndexedPoint>& points, std::optional<gridfile::Circle> circle) {
    PlaceFinder finder(points);
    std::vector<Repeat> repeats;
    std::size_t kept = 0;
    for (const geometry::IndexedPoint& point : points) {
        const std::uint32_t first = finder.firstAt(point.place, kept);
        if (first == kept) {
            // Writing during the loop is sound because `kept` never passes the point being read.
            // Places A, B, A, C leave A, B, C in front and one repeat that refers to point 0.
            points[kept++] = {point.place, point.value, 1};
        } else {
            repeats.push_back({first, point.value});
        }
    }
    points.resize(kept);
    if (!repeats.empty()) takeMeans(points, std::move(repeats), circle);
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

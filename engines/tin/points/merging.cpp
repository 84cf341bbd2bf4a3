/*
 * Finds groups of points that lie close together and makes one point of each, within the arrays
 * themselves. mergeCoincidentPoints visits the crowded points strip by strip, collects the open
 * neighbours of each and lets combine() pick or compute the survivor. A Fate per point records
 * which are taken. dropMerged closes the gaps only at the end, because until then the fates and
 * groups go by the original point numbers.
 */
#include "engines/tin/points/merging.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <tuple>
#include <utility>

#include "engines/tin/luTIN.h"
#include "engines/tin/points/window_search.h"
#include "engines/tin/status.h"
#include "gridfile/format/circle.h"

namespace tin {
namespace {

using geometry::Point2;
using Group = std::vector<std::uint32_t>;

constexpr std::size_t pointsPerReport = 1024;

// Open points may still join a group. Stays and Dropped are final, so a merged point never joins
// another group, even if its new place lies near one.
enum class Fate : std::uint8_t { Open, Stays, Dropped };

/// Puts the mean place of some points, and the sum of their values over `divisor`, in the place of the first.
std::uint32_t blend(PointSet& points, std::span<const std::uint32_t> members, std::size_t divisor) {
    const std::uint32_t first = members.front();
    Point2 offsets{0, 0};
    double sum = 0;
    for (const std::uint32_t member : members) {
        // Averaging offsets from the first member instead of whole coordinates keeps the sums
        // small: x of 500000 and 500004 gives offsets 0 and 4, mean 2, hence 500002. The first
        // place must not change before the loop ends.
        offsets = offsets + (points.places[member] - points.places[first]);
        sum += points.values[member];
    }
    const auto count = static_cast<double>(members.size());
    points.places[first] = points.places[first] + Point2{offsets.x / count, offsets.y / count};
    // The divisor is separate from the count: values 2, 3 and 7 give 4 with a divisor of 3, and
    // their sum 12 with a divisor of 1.
    points.values[first] = static_cast<float>(sum / static_cast<double>(divisor));
    gridfile::require(std::isfinite(points.values[first]), status::outOfRange, "a sum of values is too large");
    return first;
}

std::uint32_t average(PointSet& points, std::span<const std::uint32_t> members) {
    const spatial::PointFileHeader& header = points.header;
    const auto circle = gridfile::circleOf(gridfile::GridUnitCode{header.valueKind}, header.zmin, header.zmax);
    if (!circle) return blend(points, members, members.size());
    gridfile::MeanOnCircle mean(*circle);
    // Gathered before blend() runs, because that overwrites the first member's value. The mean on
    // the circle then replaces blend's plain mean, while the mean place stays.
    for (const std::uint32_t member : members) mean.add(points.values[member]);
    const std::uint32_t first = blend(points, members, members.size());
    points.values[first] = static_cast<float>(mean.value());
    return first;
}

/// Returns the member that now stands for the group.
std::uint32_t combine(PointSet& points, Group& group, std::uint32_t method) {
    const auto value = [&](std::uint32_t point) { return points.values[point]; };
    const auto smallest = [&] { return *std::ranges::min_element(group, {}, value); };
    const auto largest = [&] { return *std::ranges::max_element(group, {}, value); };
    switch (method) {
        case AggregationMethod::Minimum: return smallest();
        case AggregationMethod::Maximum: return largest();
        case AggregationMethod::Median:
            std::ranges::stable_sort(group, {}, value);
            // Four members give the indices 1 and 2, five give 2 twice, which blends the middle
            // one with itself. The place, too, comes from these two alone.
            return blend(points, std::array{group[(group.size() - 1) / 2], group[group.size() / 2]}, 2);
        case AggregationMethod::MidRange: return blend(points, std::array{smallest(), largest()}, 2);
        case AggregationMethod::Sum: return blend(points, group, 1);
        default: return average(points, group);
    }
}

/// Within a strip from the south. The numbers decide only between points that are the same.
void sortByStrips(Group& group, const PointSet& points, const SnappedBox& strips) {
    struct Key {
        double strip;
        Point2 place;
        float value;
        std::uint32_t point;

        auto rank() const { return std::tie(strip, place.y, place.x, value, point); }
    };
    std::vector<Key> keys;
    keys.reserve(group.size());
    for (const std::uint32_t point : group) {
        const Point2 place = points.places[point];
        // With strips of 25 from x = 0, a point at 60 falls into strip 2. A step of 0 means a box
        // without width, whose points all share one strip.
        const double strip = strips.step > 0 ? std::floor((place.x - strips.box.low.x) / strips.step) : 0;
        keys.push_back({strip, place, points.values[point], point});
    }
    std::ranges::sort(keys, {}, &Key::rank);
    std::ranges::transform(keys, group.begin(), &Key::point);
}

void dropMerged(PointSet& points, const std::vector<Fate>& fates) {
    std::size_t kept = 0;
    for (std::size_t point = 0; point < points.size(); ++point) {
        if (fates[point] == Fate::Dropped) continue;
        // The write position never runs ahead of the read position, so no point is overwritten
        // before it was copied. Points still Open are kept like those that stay.
        points.places[kept] = points.places[point];
        points.values[kept++] = points.values[point];
    }
    points.places.resize(kept);
    points.values.resize(kept);
}

}  // namespace

std::optional<double> mergeCoincidentPoints(PointSet& points, const MergeSettings& settings,
                                            platform::Progress& progress) {
    if (!progress.report(0, 1)) return std::nullopt;
    if (points.size() == 0) return settings.distance;
    const auto extent = geometry::Box::around(points.places);
    gridfile::require(std::isfinite(extent.diagonal()), status::outOfRange, "the points lie too far apart");
    const SnappedBox strips(extent, settings.distance);
    // The window can be wider than the distance asked for: a share of 5e-8 and a side of 1000000
    // make it at least 0.05. At 0 no point can lie less than that away, so nothing is merged.
    const double reach = std::max(settings.distance, settings.leastShareOfExtent * strips.box.largerSide());
    if (reach == 0) return reach;

    const WindowSearch search(points.places, extent, reach);
    Group crowded = search.crowdedPoints();
    sortByStrips(crowded, points, strips);
    std::vector<Fate> fates(points.size(), Fate::Open);
    Group group;
    for (std::size_t i = 0; i < crowded.size(); ++i) {
        // A cancel here leaves some groups blended and nothing dropped, so the caller must discard
        // the points.
        if (i % pointsPerReport == 0 && !progress.report(i, crowded.size())) return std::nullopt;
        if (fates[crowded[i]] != Fate::Open) continue;
        group.clear();
        search.forEachNear(crowded[i], [&](std::uint32_t point) {
            if (fates[point] == Fate::Open) group.push_back(point);
        });
        if (group.size() == 1) continue;
        // Points are numbered from 1 in the status: index 4 is reported as 5.
        gridfile::require(settings.distance > 0, status::coincidentPoint(*std::ranges::min_element(group) + 1));
        sortByStrips(group, points, strips);
        for (const std::uint32_t member : group) fates[member] = Fate::Dropped;
        fates[combine(points, group, settings.method)] = Fate::Stays;
    }
    dropMerged(points, fates);
    return reach;
}

MethodNames namesOfMethod(std::uint32_t method) {
    switch (method) {
        case AggregationMethod::Minimum: return {"Minimum Value", "Minimum"};
        case AggregationMethod::Maximum: return {"Maximum Value", "Maximum"};
        case AggregationMethod::Median: return {"Median Value", "Median"};
        case AggregationMethod::MidRange: return {"Average of Min & Max Value", "Average of Min. & Max."};
        case AggregationMethod::Sum: return {"Sum of Values", "Sum"};
        default: return {"Average Value", "Average"};
    }
}

}  // namespace tin

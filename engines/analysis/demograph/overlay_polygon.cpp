/*
 * Groups a region's rings into polygons with shares of its value, and writes regions as table
 * rows. polygonsOf sorts the rings by falling area, so that a ring comes after those around it;
 * RingSearch then finds the innermost of these, which decides the ring's polygon and whether it is
 * a hole. The search refers to the sorted rings and reads their corners, so these are moved into
 * the result only after the last search.
 */
#include "engines/analysis/demograph/overlay_polygon.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>
#include <numeric>
#include <optional>

#include "engines/geometry/rings/indexed_ring.h"
#include "engines/geometry/search/box_tree.h"

namespace demograph {
namespace {

using geometry::Box;
using geometry::Point2;
using geometry::Ring;

struct PolygonRing {
    Ring corners;
    Box box;
    double area;
    std::size_t polygon = 0;
    bool isHole = false;
    /// Made when another ring first may lie inside.
    std::optional<geometry::IndexedRing> index{};
};

/// A point strictly inside a ring that has an area, so that rings which touch are judged rightly too.
Point2 pointInside(const PolygonRing& ring) {
    // The line runs halfway between the lowest corner and the next height, so that it meets no
    // corner: heights of 0, 0, 4 and 10 give y = 2.
    double secondLowest = ring.box.high.y;
    for (const Point2 corner : ring.corners)
        if (corner.y > ring.box.low.y) secondLowest = std::min(secondLowest, corner.y);
    const double y = std::midpoint(ring.box.low.y, secondLowest);

    std::vector<double> crossings;
    Point2 from = ring.corners.back();
    for (const Point2 to : ring.corners) {
        if ((from.y > y) != (to.y > y)) crossings.push_back(std::lerp(from.x, to.x, (y - from.y) / (to.y - from.y)));
        from = to;
    }
    // A flat ring has no corner above the line, hence no crossings.
    if (crossings.size() < 2) return ring.corners.front();
    std::ranges::sort(crossings);
    // Counted from the west, the first crossing enters the ring and the second leaves it.
    return {std::midpoint(crossings[0], crossings[1]), y};
}

/// For each of some rings, which of those before it lie around it.
class RingSearch {
public:
    explicit RingSearch(std::vector<PolygonRing>& rings) : rings_(rings), order_(inStrips(rings)), tree_(boxesIn()) {}

    /// The last ring before this one that holds it; nothing for an outer ring.
    PolygonRing* around(std::size_t ring) {
        const Box& box = rings_[ring].box;
        candidates_.clear();
        tree_.forEach([&](const Box& other) { return other.contains(box.low) && other.contains(box.high); },
                      [&](std::size_t place) {
                          // A place in the tree is one in order_, not the number of a ring. The
                          // comparison drops the ring itself and those after it.
                          if (order_[place] < ring) candidates_.push_back(order_[place]);
                      });
        if (candidates_.empty()) return nullptr;
        // Later rings are no larger, so trying them first makes the first hit the innermost ring
        // around.
        std::ranges::sort(candidates_, std::greater());
        const Point2 inside = pointInside(rings_[ring]);
        for (const std::size_t candidate : candidates_) {
            PolygonRing& larger = rings_[candidate];
            if (!larger.index) larger.index.emplace(larger.corners);
            if (larger.index->contains(inside)) return &larger;
        }
        return nullptr;
    }

private:
    /// The rings in upright strips from west to east, and in each from south to north.
    static std::vector<std::size_t> inStrips(const std::vector<PolygonRing>& rings) {
        std::vector<std::size_t> order(rings.size());
        std::iota(order.begin(), order.end(), std::size_t{0});
        std::ranges::sort(order, {}, [&](std::size_t ring) { return rings[ring].box.low.x; });
        // With 10 rings the strips hold 4, 4 and 2, and neighbours in the list lie near each other
        // on the map.
        const auto perStrip = std::size_t(std::ceil(std::sqrt(double(order.size()))));
        for (std::size_t first = 0; first < order.size(); first += perStrip)
            std::ranges::sort(std::span(order).subspan(first, std::min(perStrip, order.size() - first)), {},
                              [&](std::size_t ring) { return rings[ring].box.low.y; });
        return order;
    }

    std::vector<Box> boxesIn() const {
        std::vector<Box> boxes;
        for (const std::size_t ring : order_) boxes.push_back(rings_[ring].box);
        return boxes;
    }

    // The order of these members matters: tree_ is built by boxesIn, which reads rings_ and
    // order_.
    std::vector<PolygonRing>& rings_;
    std::vector<std::size_t> order_;
    geometry::BoxTree tree_;
    std::vector<std::size_t> candidates_;
};

// Starts from the last corner so that the closing edge counts. A square of side 1 gives 4π / 16,
// about 0.785, and a strip of 1 by 100 about 0.031; a ring without length gives 0.
double compactnessOf(const PolygonRing& ring) {
    double perimeter = 0;
    Point2 from = ring.corners.back();
    for (const Point2 to : ring.corners) {
        perimeter += std::hypot(to.x - from.x, to.y - from.y);
        from = to;
    }
    return perimeter > 0 ? 4 * std::numbers::pi * ring.area / (perimeter * perimeter) : 0;
}

}  // namespace

std::vector<OverlayPolygon> polygonsOf(std::vector<Ring> rings) {
    std::vector<PolygonRing> bySize;
    bySize.reserve(rings.size());
    for (Ring& ring : rings) {
        const Box box = Box::around(ring);
        const double area = std::abs(geometry::clockwiseArea(ring));
        bySize.push_back({std::move(ring), box, area});
    }
    std::ranges::stable_sort(bySize, std::greater(), &PolygonRing::area);

    std::optional<RingSearch> search;
    // The first ring is never looked up, so a single one needs no search, and search is set
    // wherever it is used.
    if (bySize.size() > 1) search.emplace(bySize);
    std::vector<OverlayPolygon> polygons;
    for (std::size_t number = 0; number < bySize.size(); ++number) {
        PolygonRing& ring = bySize[number];
        if (const PolygonRing* around = number > 0 ? search->around(number) : nullptr) {
            ring.polygon = around->polygon;
            // Holes and land alternate inwards: an outer ring of 100, a lake of 30 and an island
            // of 5 in the lake make one polygon with a net area of 75.
            ring.isHole = !around->isHole;
        } else {
            ring.polygon = polygons.size();
            polygons.push_back({.rings = {}, .compactness = compactnessOf(ring)});
        }
        polygons[ring.polygon].netArea += ring.isHole ? -ring.area : ring.area;
    }
    // Going by area again puts the outer ring first in each polygon.
    for (PolygonRing& ring : bySize) polygons[ring.polygon].rings.push_back(std::move(ring.corners));

    double total = 0;
    for (OverlayPolygon& polygon : polygons) {
        // Only holes that overlap each other can outweigh their outer ring.
        polygon.netArea = std::max(polygon.netArea, 0.0);
        total += polygon.netArea;
    }
    // Net areas of 75 and 25 give shares of 0.75 and 0.25; when there is no area at all, the
    // polygons share evenly.
    for (OverlayPolygon& polygon : polygons)
        polygon.share = total > 0 ? polygon.netArea / total : 1 / double(polygons.size());
    return polygons;
}

// The rings must have at least one corner between them, as the centre is divided by their count.
void addRegionRow(tabrix::RowWriter& table, std::initializer_list<tabrix::Cell> cells, std::span<const Ring> rings,
                  std::uint32_t fillColour) {
    std::vector<std::vector<tabrix::TbxlPoint>> points(rings.size());
    std::vector<tabrix::TbxlSection> sections;
    Point2 sum{};
    double count = 0;
    for (std::size_t ring = 0; ring < rings.size(); ++ring) {
        for (const Point2 corner : rings[ring]) {
            points[ring].push_back({corner.x, corner.y});
            sum = sum + corner;
            ++count;
        }
        // The pointer is taken once the ring's points are complete, since growth could move them.
        // Both vectors must live until table.add returns.
        sections.push_back({std::int32_t(points[ring].size()), points[ring].data()});
    }
    constexpr tabrix::TbxlPen thinBlackPen{1, 2, 0, 0};
    constexpr std::uint32_t solidPattern = 2;
    tabrix::TbxlObject object;
    object.type = tabrix::TbxlObjectType::Region;
    object.region = {std::int32_t(sections.size()),
                     thinBlackPen,
                     {solidPattern, fillColour, fillColour, 0},
                     {sum.x / count, sum.y / count},
                     sections.data()};
    table.add(cells, &object);
}

}  // namespace demograph

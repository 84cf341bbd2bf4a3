#include "engines/analysis/demograph/overlay_polygon.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>
#include <numeric>
#include <optional>

#include "engines/geometry/rings/indexed_ring.h"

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
    if (crossings.size() < 2) return ring.corners.front();
    std::ranges::sort(crossings);
    return {std::midpoint(crossings[0], crossings[1]), y};
}

bool liesIn(const PolygonRing& inner, PolygonRing& outer) {
    if (!outer.box.contains(inner.box.low) || !outer.box.contains(inner.box.high)) return false;
    if (!outer.index) outer.index.emplace(outer.corners);
    return outer.index->contains(pointInside(inner));
}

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

    std::vector<OverlayPolygon> polygons;
    for (auto ring = bySize.begin(); ring != bySize.end(); ++ring) {
        const auto around = std::find_if(std::make_reverse_iterator(ring), bySize.rend(),
                                         [&](PolygonRing& larger) { return liesIn(*ring, larger); });
        if (around != bySize.rend()) {
            ring->polygon = around->polygon;
            ring->isHole = !around->isHole;
        } else {
            ring->polygon = polygons.size();
            polygons.push_back({.rings = {}, .compactness = compactnessOf(*ring)});
        }
        polygons[ring->polygon].netArea += ring->isHole ? -ring->area : ring->area;
    }
    for (PolygonRing& ring : bySize) polygons[ring.polygon].rings.push_back(std::move(ring.corners));

    double total = 0;
    for (OverlayPolygon& polygon : polygons) {
        // Only holes that overlap each other can outweigh their outer ring.
        polygon.netArea = std::max(polygon.netArea, 0.0);
        total += polygon.netArea;
    }
    for (OverlayPolygon& polygon : polygons)
        polygon.share = total > 0 ? polygon.netArea / total : 1 / double(polygons.size());
    return polygons;
}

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

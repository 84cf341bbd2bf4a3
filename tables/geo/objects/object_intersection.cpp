#include "tables/geo/objects/object_intersection.h"

#include <algorithm>

#include "tables/geo/objects/object_shapes.h"
#include "tables/geo/objects/ring_probes.h"

namespace tabrix::geo {
namespace {

/// A single point is a segment, too.
struct Segment {
    IntPoint start;
    IntPoint end;
    IntRect box;
};

/// Positive when c lies to the left of the way from a to b.
int sideOf(IntPoint a, IntPoint b, IntPoint c) {
    const WideInt left = (WideInt{b.x} - a.x) * (WideInt{c.y} - a.y);
    const WideInt right = (WideInt{b.y} - a.y) * (WideInt{c.x} - a.x);
    return (left > right) - (left < right);
}

bool straddles(const Segment& segment, const Segment& line) {
    return sideOf(line.start, line.end, segment.start) * sideOf(line.start, line.end, segment.end) <= 0;
}

bool segmentsMeet(const Segment& a, const Segment& b) {
    return a.box.meets(b.box) && straddles(a, b) && straddles(b, a);
}

/// The same shape as a multipoint, polyline or region.
MapObject withSections(const MapObject& object) {
    MapObject shape;
    const bool open =
        object.type == ObjectType::Point || object.type == ObjectType::Line || object.type == ObjectType::Arc;
    InitObject(shape, open ? ObjectType::Polyline : ObjectType::Region);
    AppendObjectPoints(shape, 0, outlineOf(object));
    shape.bounds = boxOf(shape.points);
    return shape;
}

/// Those that meet a box, from west to east.
std::vector<Segment> segmentsOf(const MapObject& shape, const IntRect& within) {
    std::vector<Segment> segments;
    const auto add = [&](IntPoint start, IntPoint end) {
        if (const IntRect box = MakeIntRect(start, end); box.meets(within)) segments.push_back({start, end, box});
    };
    ForEachObjectSection(shape, [&](std::span<const IntPoint> points) {
        if (shape.type == ObjectType::Region) {
            forEachRingEdge(points, add);
        } else if (shape.type == ObjectType::Multipoint || points.size() == 1) {
            for (const IntPoint point : points) add(point, point);
        } else {
            for (std::size_t i = 1; i < points.size(); ++i) add(points[i - 1], points[i]);
        }
        return true;
    });
    std::ranges::sort(segments, {}, [](const Segment& segment) { return segment.box.xMin; });
    return segments;
}

/// Sweeps eastwards: the westernmost segment left meets those of the other side that begin before it ends, or none.
bool anySegmentsMeet(std::span<const Segment> a, std::span<const Segment> b) {
    while (!a.empty() && !b.empty()) {
        if (b.front().box.xMin < a.front().box.xMin) std::swap(a, b);
        for (const Segment& other : b) {
            if (other.box.xMin > a.front().box.xMax) break;
            if (segmentsMeet(a.front(), other)) return true;
        }
        a = a.subspan(1);
    }
    return false;
}

/// Where no borders meet, each connected piece lies wholly inside or outside, and one of its points tells which.
bool holdsPieceOf(const MapObject& area, const MapObject& shape) {
    if (area.type != ObjectType::Region) return false;
    std::vector<Probe> probes;
    ForEachObjectSection(shape, [&](std::span<const IntPoint> points) {
        for (const IntPoint point : shape.type == ObjectType::Multipoint ? points : points.first(1)) {
            if (area.bounds.contains(point)) probes.emplace_back(point);
        }
        return true;
    });
    if (probes.empty()) return false;
    probeRings(area, probes);
    return std::ranges::any_of(probes, &Probe::inside);
}

}  // namespace

bool TestObjectsIntersect(const MapObject& a, const MapObject& b) {
    if (!a.bounds.meets(b.bounds)) return false;
    if (a.type == ObjectType::Collection) {
        return std::ranges::any_of(a.parts, [&](const MapObject& part) { return TestObjectsIntersect(part, b); });
    }
    if (a.points.empty()) return TestObjectsIntersect(b, withSections(a));
    if (b.points.empty()) return TestObjectsIntersect(b, a);
    return anySegmentsMeet(segmentsOf(a, b.bounds), segmentsOf(b, a.bounds)) || holdsPieceOf(a, b) ||
           holdsPieceOf(b, a);
}

}  // namespace tabrix::geo

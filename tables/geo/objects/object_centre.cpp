/*
 * Picks one grid point to stand for a region or a polyline. A region tries its area centroid, with
 * holes taken off, and falls back to the widest inside stretch of a level line when that point
 * lies outside. A polyline is measured section by section, and the longest is then walked to half
 * its length. Sums run in doubles and are rounded to the grid only at the end.
 */
#include "tables/geo/objects/object_centre.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "tables/geo/objects/ring_probes.h"

namespace tabrix::geo {
namespace {

// Widens to double before subtracting, because the difference of two far apart grid values can
// exceed 32 bits.
TbxlPoint difference(IntPoint to, IntPoint from) {
    return {static_cast<double>(to.x) - from.x, static_cast<double>(to.y) - from.y};
}

std::int32_t nearest(double value) {
    return static_cast<std::int32_t>(std::llround(value));
}

/// Which rings lie within an odd number of others.
std::vector<bool> holesOf(const MapObject& region) {
    std::vector<bool> holes(region.sectionCount());
    if (holes.size() == 1) return holes;
    // Rings may touch at their corners, so each is judged by the middle of an edge.
    std::vector<Probe> probes;
    for (std::size_t ring = 0; ring < holes.size(); ++ring) {
        // Front and back span the closing edge, which the ring does not store. The ring itself is
        // ignored, so only the others decide whether it is a hole.
        probes.emplace_back(region.section(ring).front(), region.section(ring).back(), ring);
    }
    probeRings(region, probes);
    for (const Probe& probe : probes) holes[probe.ignoredRing] = probe.inside;
    return holes;
}

std::optional<IntPoint> centroidOf(const MapObject& region) {
    const std::vector<bool> holes = holesOf(region);
    // Measuring from the middle of the bounds keeps the products small; with raw coordinates near
    // a billion they would pass what a double holds exactly.
    const IntPoint origin = GetRectCenter(region.bounds);
    double twiceArea = 0;
    TbxlPoint moment{};
    for (std::size_t ring = 0; ring < holes.size(); ++ring) {
        double ringArea = 0;
        TbxlPoint ringMoment{};
        forEachRingEdge(region.section(ring), [&](IntPoint start, IntPoint end) {
            const TbxlPoint a = difference(start, origin);
            const TbxlPoint b = difference(end, origin);
            const double cross = a.x * b.y - b.x * a.y;
            ringArea += cross;
            ringMoment = {ringMoment.x + (a.x + b.x) * cross, ringMoment.y + (a.y + b.y) * cross};
        });
        // Makes outer rings add and holes subtract whichever way they run. An outer ring of -200
        // counts as 200 and a hole of 50 as -50, which leaves 150.
        const double sign = (ringArea < 0) == holes[ring] ? 1 : -1;
        twiceArea += sign * ringArea;
        moment = {moment.x + sign * ringMoment.x, moment.y + sign * ringMoment.y};
    }
    const TbxlPoint centroid{origin.x + moment.x / (3 * twiceArea), origin.y + moment.y / (3 * twiceArea)};
    const IntRect& box = region.bounds;
    // Written as a negation so that NaN, which a region without area gives by 0 / 0, is turned
    // away too. It also keeps the rounding below within 32 bits.
    if (!(box.xMin <= centroid.x && centroid.x <= box.xMax && box.yMin <= centroid.y && centroid.y <= box.yMax)) {
        return std::nullopt;
    }
    return IntPoint{nearest(centroid.x), nearest(centroid.y)};
}

bool liesInside(IntPoint point, const MapObject& region) {
    std::vector<Probe> probes{Probe(point)};
    probeRings(region, probes);
    return probes.front().inside;
}

std::optional<IntPoint> middleOfWidestSpan(const MapObject& region, std::int32_t y) {
    std::vector<double> crossings;
    for (std::size_t ring = 0; ring < region.sectionCount(); ++ring) {
        forEachRingEdge(region.section(ring), [&](IntPoint start, IntPoint end) {
            // A corner on the line counts as below it. Level edges are thus skipped, which keeps
            // edge.y from being zero, and each closed ring adds an even number of crossings.
            if ((start.y > y) == (end.y > y)) return;
            const TbxlPoint edge = difference(end, start);
            crossings.push_back(start.x + edge.x * (static_cast<double>(y) - start.y) / edge.y);
        });
    }
    std::ranges::sort(crossings);
    std::optional<IntPoint> middle;
    double widest = -1;
    // Sorted crossings pair up into inside spans: 0, 10, 14, 40 gives 0 to 10 and 14 to 40, and
    // the second wins with its middle at 27. The first of equal spans is kept.
    for (std::size_t i = 0; i + 1 < crossings.size(); i += 2) {
        if (crossings[i + 1] - crossings[i] <= widest) continue;
        widest = crossings[i + 1] - crossings[i];
        middle = IntPoint{nearest(crossings[i] + widest / 2), y};
    }
    return middle;
}

double lengthOf(TbxlPoint edge) {
    return std::sqrt(edge.x * edge.x + edge.y * edge.y);
}

}  // namespace

IntPoint regionCentre(const MapObject& region) {
    if (const auto centroid = centroidOf(region); centroid && liesInside(*centroid, region)) return *centroid;
    if (const auto middle = middleOfWidestSpan(region, GetRectCenter(region.bounds).y)) return *middle;
    // The line passes between islands: the first ring's own middle line cannot miss.
    const IntPoint firstRingMiddle = GetRectCenter(boxOf(region.section(0)));
    // Needs at least one ring. A ring without height has no crossings, and then the middle of its
    // box is the answer.
    return middleOfWidestSpan(region, firstRingMiddle.y).value_or(firstRingMiddle);
}

IntPoint polylineCentre(const MapObject& polyline) {
    std::span<const IntPoint> longest;
    // Below zero, so that even a section of no length is chosen and `longest` is not left empty.
    double longestLength = -1;
    ForEachObjectSection(polyline, [&](std::span<const IntPoint> section) {
        double length = 0;
        for (std::size_t i = 1; i < section.size(); ++i) length += lengthOf(difference(section[i], section[i - 1]));
        if (length > longestLength) {
            longest = section;
            longestLength = length;
        }
        return true;
    });

    // For (0,0), (10,0), (10,30) half the length is 20. The first edge uses up 10, and a third of
    // the second gives (10,10).
    double left = longestLength / 2;
    for (std::size_t i = 1; i < longest.size(); ++i) {
        const IntPoint start = longest[i - 1];
        const TbxlPoint edge = difference(longest[i], start);
        const double length = lengthOf(edge);
        // The strict comparison passes over edges of no length, so the division has a positive
        // divisor.
        if (left < length)
            return {nearest(start.x + edge.x * left / length), nearest(start.y + edge.y * left / length)};
        left -= length;
    }
    // Reached when the section has no length, as with a single point, or when rounding uses up the
    // last edge.
    return longest.back();
}

}  // namespace tabrix::geo

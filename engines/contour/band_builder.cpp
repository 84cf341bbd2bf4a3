#include "engines/contour/band_builder.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <tuple>

#include "engines/geometry/rings/ring_nesting.h"

namespace contour {
namespace {

using geometry::clockwiseArea;
using geometry::Point2;
using geometry::Ring;

/// Points, each with the index of the one that follows it round its ring.
struct Links {
    void add(const Ring& ring, bool backwards) {
        const std::size_t first = points.size();
        if (backwards)
            points.insert(points.end(), ring.rbegin(), ring.rend());
        else
            points.insert(points.end(), ring.begin(), ring.end());
        for (std::size_t i = first + 1; i < points.size(); ++i) next.push_back(i);
        next.push_back(first);
    }

    std::vector<Point2> points;
    std::vector<std::size_t> next;
};

/// The boundary of the band, with the band on its left: the lower level's rings, and the upper level's backwards.
/// At a point that both have, each goes on along the other. That parts the band there, and turns a shared edge into a
/// ring of two points, which is left out.
std::vector<Ring> boundaryBetween(const LevelRings& lower, const LevelRings& upper) {
    Links links;
    for (const Ring& ring : lower.rings()) links.add(ring, false);
    for (const Ring& ring : upper.rings()) links.add(ring, true);
    const std::vector<Point2>& points = links.points;

    std::vector<std::size_t> byPlace(points.size());
    std::iota(byPlace.begin(), byPlace.end(), 0);
    std::sort(byPlace.begin(), byPlace.end(), [&](std::size_t a, std::size_t b) {
        return std::tie(points[a].x, points[a].y, a) < std::tie(points[b].x, points[b].y, b);
    });
    for (std::size_t i = 1; i < byPlace.size(); ++i)
        if (points[byPlace[i - 1]] == points[byPlace[i]]) std::swap(links.next[byPlace[i - 1]], links.next[byPlace[i]]);

    // In the order of places every ring is met at its leftmost point.
    std::vector<Ring> rings;
    std::vector<bool> taken(points.size());
    Ring ring;
    for (const std::size_t first : byPlace) {
        ring.clear();
        for (std::size_t i = first; !taken[i]; i = links.next[i]) {
            taken[i] = true;
            ring.push_back(points[i]);
        }
        if (ring.size() >= 3) rings.push_back(ring);
    }
    return rings;
}

}  // namespace

LevelRings::LevelRings(std::vector<Ring> rings, double tolerance) : rings_(std::move(rings)) {
    for (Ring& ring : rings_) {
        ring.erase(std::unique(ring.begin(), ring.end()), ring.end());
        if (ring.size() > 1 && ring.back() == ring.front()) ring.pop_back();
    }
    std::erase_if(rings_,
                  [&](const Ring& ring) { return !(2 * std::abs(clockwiseArea(ring)) > tolerance * tolerance); });

    const std::vector<geometry::RingPlace> places = geometry::nestRings(rings_);
    for (std::size_t i = 0; i < rings_.size(); ++i) {
        const bool isHole = places[i].depth % 2 == 1;
        if (isHole != (clockwiseArea(rings_[i]) > 0)) std::reverse(rings_[i].begin(), rings_[i].end());
    }
}

std::vector<Region> buildBand(const LevelRings& lower, const LevelRings& upper) {
    std::vector<Ring> rings = boundaryBetween(lower, upper);
    const std::vector<geometry::RingPlace> places = geometry::nestRings(rings);

    std::vector<double> areas(rings.size());
    std::transform(rings.begin(), rings.end(), areas.begin(), [](const Ring& ring) { return clockwiseArea(ring); });
    std::vector<std::size_t> bySize(rings.size());
    std::iota(bySize.begin(), bySize.end(), 0);
    std::stable_sort(bySize.begin(), bySize.end(),
                     [&](std::size_t a, std::size_t b) { return std::abs(areas[a]) < std::abs(areas[b]); });

    // With the band on their left, outer rings run anticlockwise and holes clockwise. A hole is smaller than its
    // region, so it is there when the region is made.
    std::vector<std::vector<Ring>> holes(rings.size());
    std::vector<Region> regions;
    for (const std::size_t i : bySize) {
        if (areas[i] > 0 && places[i].parent != geometry::RingPlace::none) {
            holes[places[i].parent].push_back(std::move(rings[i]));
        } else if (areas[i] < 0) {
            std::reverse(rings[i].begin() + 1, rings[i].end());
            regions.push_back({std::move(rings[i]), std::move(holes[i])});
        }
    }
    return regions;
}

}  // namespace contour

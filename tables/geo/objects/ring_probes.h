#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "tables/geo/objects/map_object.h"

namespace tabrix::geo {

/// Wide enough for any product of two differences on the grid.
using WideInt = __int128;

/// Calls `visit(start, end)` for each edge of a ring, the closing one included.
template <class Visit>
void forEachRingEdge(std::span<const IntPoint> ring, Visit visit) {
    if (ring.empty()) return;
    IntPoint start = ring.back();
    for (const IntPoint end : ring) {
        visit(start, end);
        start = end;
    }
}

/// A place to be tested against rings, in half steps of the grid, so that the middle of an edge is one.
struct Probe {
    static constexpr std::size_t noRing = SIZE_MAX;

    Probe(IntPoint a, IntPoint b, std::size_t ignored)
        : twiceX(std::int64_t{a.x} + b.x), twiceY(std::int64_t{a.y} + b.y), ignoredRing(ignored) {}
    explicit Probe(IntPoint point) : Probe(point, point, noRing) {}

    std::int64_t twiceX;
    std::int64_t twiceY;
    std::size_t ignoredRing;
    bool inside = false;
};

/// Finds out, exactly and in one pass over the edges, which probes lie inside a region's rings by the even-odd rule.
/// A probe on a border may count either way. The probes change their order.
void probeRings(const MapObject& region, std::vector<Probe>& probes);

}  // namespace tabrix::geo

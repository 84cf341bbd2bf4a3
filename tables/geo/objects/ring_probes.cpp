/*
 * Counts, for each probe, the edges that pass to its right and flips `inside` at each crossing, so
 * probes must start with it false. Sorting by height lets each edge visit just the probes in its
 * span.
 */
#include "tables/geo/objects/ring_probes.h"

#include <algorithm>

namespace tabrix::geo {

void probeRings(const MapObject& region, std::vector<Probe>& probes) {
    std::ranges::sort(probes, {}, &Probe::twiceY);
    for (std::size_t ring = 0; ring < region.sectionCount(); ++ring) {
        forEachRingEdge(region.section(ring), [&](IntPoint low, IntPoint high) {
            if (low.y == high.y) return;
            if (low.y > high.y) std::swap(low, high);
            const Probe foot(low);
            const Probe head(high);
            auto probe = std::ranges::lower_bound(probes, foot.twiceY, {}, &Probe::twiceY);
            // The span holds the lower end but not the upper, so a vertex joining two rising edges
            // counts once.
            for (; probe != probes.end() && probe->twiceY < head.twiceY; ++probe) {
                const bool leftOfEdge = WideInt{head.twiceX - foot.twiceX} * (probe->twiceY - foot.twiceY) >
                                        WideInt{head.twiceY - foot.twiceY} * (probe->twiceX - foot.twiceX);
                if (leftOfEdge && probe->ignoredRing != ring) probe->inside = !probe->inside;
            }
        });
    }
}

}  // namespace tabrix::geo

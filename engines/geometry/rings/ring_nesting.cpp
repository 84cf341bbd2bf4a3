#include "engines/geometry/rings/ring_nesting.h"

#include <algorithm>

#include "engines/geometry/box.h"

namespace geometry {
namespace {

/// An edge that passes a line: its lower end lies on or below it, its upper end above.
struct Passage {
    Point2 low;
    Point2 high;
    std::size_t ring;
};

/// Edges that don't cross keep their order over all heights they share, so one end of either decides.
bool isLeftOf(const Passage& a, const Passage& b) {
    const auto sideOf = [](const Passage& later, const Passage& other) {
        const int side = orientation(other.low, other.high, later.low);
        return side != 0 ? side : orientation(other.low, other.high, later.high);
    };
    return a.low.y >= b.low.y ? sideOf(a, b) > 0 : sideOf(b, a) < 0;
}

/// The fewest heights, ascending, such that each ring has one at or above its bottom and below its top.
std::vector<double> linesThrough(std::span<const Ring> rings) {
    std::vector<std::pair<double, double>> spans;
    spans.reserve(rings.size());
    for (const Ring& ring : rings)
        if (const Box box = Box::around(ring); box.low.y < box.high.y) spans.emplace_back(box.low.y, box.high.y);
    std::sort(spans.begin(), spans.end(), std::greater());

    std::vector<double> lines;
    for (const auto& [bottom, top] : spans)
        if (lines.empty() || lines.back() >= top) lines.push_back(bottom);
    std::reverse(lines.begin(), lines.end());
    return lines;
}

}  // namespace

std::vector<RingPlace> nestRings(std::span<const Ring> rings) {
    const std::vector<double> lines = linesThrough(rings);
    std::vector<std::vector<Passage>> passages(lines.size());
    for (std::size_t index = 0; index < rings.size(); ++index) {
        const Ring& ring = rings[index];
        for (std::size_t corner = 0; corner < ring.size(); ++corner) {
            Passage edge{ring[corner], ring[corner + 1 < ring.size() ? corner + 1 : 0], index};
            if (edge.low.y > edge.high.y) std::swap(edge.low, edge.high);
            auto line = std::lower_bound(lines.begin(), lines.end(), edge.low.y);
            for (; line != lines.end() && *line < edge.high.y; ++line)
                passages[std::size_t(line - lines.begin())].push_back(edge);
        }
    }

    std::vector<RingPlace> places(rings.size());
    std::vector<std::size_t> entered;
    for (std::vector<Passage>& line : passages) {
        // Unlike std::sort this stays within its range even for rings that do cross and so have no order.
        std::stable_sort(line.begin(), line.end(), isLeftOf);
        entered.clear();
        for (const Passage& passage : line) {
            if (!entered.empty() && entered.back() == passage.ring) {
                entered.pop_back();
                continue;
            }
            places[passage.ring] = {entered.empty() ? RingPlace::none : entered.back(), entered.size()};
            entered.push_back(passage.ring);
        }
    }
    return places;
}

}  // namespace geometry

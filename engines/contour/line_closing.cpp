#include "engines/contour/line_closing.h"

#include <algorithm>
#include <array>
#include <bitset>
#include <cmath>
#include <cstdint>
#include <unordered_map>

#include "engines/geometry/box.h"

namespace contour {
namespace {

using geometry::orientation;
using geometry::Point2;

struct Stroke {
    Point2 from;
    Point2 to;

    geometry::Box box() const { return geometry::Box::around(std::array{from, to}); }
};

bool meet(Stroke a, Stroke b) {
    return a.box().meets(b.box()) && orientation(a.from, a.to, b.from) * orientation(a.from, a.to, b.to) <= 0 &&
           orientation(b.from, b.to, a.from) * orientation(b.from, b.to, a.to) <= 0;
}

bool isNearlyClosed(const Line& line) {
    const Point2 opening = line.back() - line.front();
    return line.size() >= 4 && line.back() != line.front() && std::abs(opening.x) < 0.5 && std::abs(opening.y) < 0.5;
}

/// Visits a key for each cell that the stroke's box reaches; strokes that meet share one.
template <class Visit>
void forCellsOf(Stroke stroke, Visit visit) {
    const geometry::Box box = stroke.box();
    for (auto row = std::uint64_t(box.low.y); row <= std::uint64_t(box.high.y); ++row)
        for (auto column = std::uint64_t(box.low.x); column <= std::uint64_t(box.high.x); ++column)
            visit(row << 32 | column);
}

struct Closing {
    Line* line;
    Stroke stroke;
    bool blocked = false;
};

/// The closings, found by the cells that their strokes reach.
class Closings {
public:
    void add(Line& line) {
        const Stroke stroke{line[line.size() - 2], line.front()};
        forCellsOf(stroke, [&](std::uint64_t cell) {
            byCell_.emplace(cell, all.size());
            mayHoldOne_[sieveIndex(cell)] = true;
        });
        all.push_back({&line, stroke});
    }

    /// Blocks those that the stroke meets, but for the closing of `spared`.
    void blockBy(Stroke stroke, const Line* spared) {
        forCellsOf(stroke, [&](std::uint64_t cell) {
            if (!mayHoldOne_[sieveIndex(cell)]) return;
            const auto [first, last] = byCell_.equal_range(cell);
            for (auto entry = first; entry != last; ++entry) {
                Closing& closing = all[entry->second];
                if (closing.line != spared && meet(closing.stroke, stroke)) closing.blocked = true;
            }
        });
    }

    std::vector<Closing> all;

private:
    static std::size_t sieveIndex(std::uint64_t cell) { return (cell * 0x9E3779B97F4A7C15) >> 48; }

    /// Nearly all strokes lie far from any closing; this sieve spares them the search.
    std::bitset<1 << 16> mayHoldOne_;
    std::unordered_multimap<std::uint64_t, std::size_t> byCell_;
};

}  // namespace

void closeNarrowOpenings(std::span<TracedLevel> levels) {
    Closings closings;
    for (TracedLevel& level : levels)
        for (Line& line : level.lines)
            if (isNearlyClosed(line)) closings.add(line);
    if (closings.all.empty()) return;

    for (const TracedLevel& level : levels) {
        for (const Line& line : level.lines) {
            for (std::size_t i = 0; i + 1 < line.size(); ++i) {
                const bool besideOwnClosing = i == 0 || i + 3 >= line.size();
                closings.blockBy({line[i], line[i + 1]}, besideOwnClosing ? &line : nullptr);
            }
        }
    }
    for (const Closing& closing : closings.all) closings.blockBy(closing.stroke, closing.line);

    for (const Closing& closing : closings.all)
        if (!closing.blocked) closing.line->back() = closing.line->front();
}

}  // namespace contour

#include "engines/contour/line_closing.h"

#include <algorithm>
#include <cmath>

namespace contour {
namespace {

using geometry::orientation;
using geometry::Point2;

bool meet(const Stroke& a, const Stroke& b) {
    return a.box().meets(b.box()) && orientation(a.from, a.to, b.from) * orientation(a.from, a.to, b.to) <= 0 &&
           orientation(b.from, b.to, a.from) * orientation(b.from, b.to, a.to) <= 0;
}

bool isNearlyClosed(const Line& line) {
    const Point2 opening = line.back() - line.front();
    return line.size() >= 4 && line.back() != line.front() && std::abs(opening.x) < 0.5 && std::abs(opening.y) < 0.5;
}

/// Visits a key for each cell that the stroke's box reaches; strokes that meet share one.
template <class Visit>
void forCellsOf(const Stroke& stroke, Visit visit) {
    const geometry::Box box = stroke.box();
    for (auto row = std::uint64_t(box.low.y); row <= std::uint64_t(box.high.y); ++row)
        for (auto column = std::uint64_t(box.low.x); column <= std::uint64_t(box.high.x); ++column)
            visit(row << 32 | column);
}

}  // namespace

void LineClosings::add(std::size_t level, std::span<const Line> lines) {
    for (std::size_t index = 0; index < lines.size(); ++index) {
        const Line& line = lines[index];
        if (!isNearlyClosed(line)) continue;
        const Point2 last = line[line.size() - 2];
        const Closing& closing = closings_.emplace_back(
            Closing{index, {last, line.front(), level}, {line.front(), line[line.size() - 3], last}});
        forCellsOf(closing.stroke, [&](std::uint64_t cell) { byCell_.emplace(cell, closings_.size() - 1); });
    }
}

std::vector<LineClosings::CellPlace> LineClosings::cells() const {
    std::vector<CellPlace> cells;
    for (const Closing& closing : closings_) {
        const geometry::Box box = closing.stroke.box();
        // A cell's strokes may also run along its far sides.
        for (int row = int(std::ceil(box.low.y)) - 1; row <= int(box.high.y); ++row)
            for (int column = int(std::ceil(box.low.x)) - 1; column <= int(box.high.x); ++column)
                cells.push_back({row, column});
    }
    std::sort(cells.begin(), cells.end());
    cells.erase(std::unique(cells.begin(), cells.end()), cells.end());
    return cells;
}

void LineClosings::keepOff(const Stroke& stroke) {
    forCellsOf(stroke, [&](std::uint64_t cell) {
        const auto [first, last] = byCell_.equal_range(cell);
        for (auto entry = first; entry != last; ++entry) {
            Closing& closing = closings_[entry->second];
            const bool isOwn =
                stroke.level == closing.stroke.level && std::ranges::count(closing.ownStrokes, stroke.from) > 0;
            if (!isOwn && meet(closing.stroke, stroke)) closing.meetsAnother = true;
        }
    });
}

void LineClosings::keepApart() {
    for (const Closing& closing : closings_) keepOff(closing.stroke);
}

void LineClosings::close(std::size_t level, std::span<Line> lines) const {
    const auto [first, last] =
        std::ranges::equal_range(closings_, level, {}, [](const Closing& closing) { return closing.stroke.level; });
    for (auto closing = first; closing != last; ++closing)
        if (!closing->meetsAnother) lines[closing->line].back() = lines[closing->line].front();
}

}  // namespace contour

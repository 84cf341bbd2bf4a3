#include "engines/contour/cell_segments.h"

#include <algorithm>

namespace contour {
namespace {

enum Side { Bottom, Right, Top, Left };

/// How far lines reach from a data node towards a null one, in cells.
constexpr double reachIntoNulls = 0.25;
/// Keeps the crossings round one node apart in double precision, also 65535 cells from the origin.
constexpr double leastFraction = 1e-9;

}  // namespace

Edge Cell::edge(int side) const {
    if (side == Bottom || side == Top) return Edge::eastOf(column, side == Top ? row + 1 : row);
    return Edge::northOf(side == Right ? column + 1 : column, row);
}

CellCutter::CellCutter(std::span<const Level> levels, GapRule rule, float zmin, float zmax)
    : levels_(levels), rule_(rule), depthOfNulls_(100.0 * zmin - 99.0 * zmax) {}

void CellCutter::findNarrowGaps(std::span<const Cell> shore, int widestGap) {
    // Along a row or column the edges into the data and out of it alternate, beginning and ending in the frame.
    std::vector<Edge> changes;
    for (const Cell& cell : shore)
        for (const Side side : {Bottom, Left})
            if (cell.isNull(side) != cell.isNull(side + 1)) changes.push_back(cell.edge(side));
    std::sort(changes.begin(), changes.end());
    for (std::size_t out = 1; out + 1 < changes.size(); out += 2)
        if (changes[out].stepsTo(changes[out + 1]) <= std::uint64_t(widestGap))
            edgesIntoNarrowGaps_.insert(edgesIntoNarrowGaps_.end(), {changes[out], changes[out + 1]});
}

void CellCutter::cut(const Cell& cell, LevelRange range, std::vector<Segment>& segments) const {
    const auto [lowest, highest] = cell.bands();
    for (int level = std::max(lowest, range.first); level < std::min(highest, range.end); ++level) {
        cut(cell, level, segments);
    }
}

void CellCutter::cut(const Cell& cell, int level, std::vector<Segment>& segments) const {
    const auto isHigh = [&](int corner) { return cell.corners[corner % 4].band > level; };
    const auto passable = [&](int side) { return isPassable(cell, side, level); };

    // A saddle either cuts off its south-eastern and north-western corners, or the other two. Going by the bottom edge
    // alone takes the same choice for all levels on one side of its middle, so their lines cannot cross.
    const bool isSaddle = isHigh(0) == isHigh(2) && isHigh(1) == isHigh(3);
    bool cutsOddCorners = isSaddle && crossing(cell, Bottom, level).fraction > 0.5;
    if (isSaddle && !(passable(Bottom) && passable(Right) && passable(Top) && passable(Left))) {
        // Beside a single null corner the line that stays within the data must survive.
        const bool oneNull = cell.isNull(0) != cell.isNull(2) || cell.isNull(1) != cell.isNull(3);
        if (oneNull) cutsOddCorners = isHigh(0);
    }

    for (int from = 0; from < 4; ++from) {
        if (!isHigh(from) || isHigh(from + 1)) continue;
        int to = from + 1;
        if (isSaddle && cutsOddCorners == (from % 2 == 1)) to = from + 3;
        while (!isHigh(to + 1)) ++to;
        to %= 4;
        if (passable(from) && passable(to))
            segments.push_back({crossing(cell, from, level), crossing(cell, to, level), std::uint32_t(level)});
    }
}

Crossing CellCutter::crossing(const Cell& cell, int side, int level) const {
    // From west to east and from south to north, so that both cells of an edge find the same point.
    const bool backwards = side == Top || side == Left;
    const int first = (side + (backwards ? 1 : 0)) % 4, second = (side + (backwards ? 0 : 1)) % 4;
    const double value = levels_[level].value;
    const auto fractionOf = [&](double from, double to) { return (value - from) / (to - from); };
    const auto reachFrom = [&](int corner) {
        return reachIntoNulls + (rule_ == GapRule::Lines ? fractionOf(cell.corners[corner].value, depthOfNulls_) : 0);
    };

    if (cell.isNull(second)) return {cell.edge(side), reachFrom(first)};
    if (cell.isNull(first)) return {cell.edge(side), 1 - reachFrom(second)};
    const double fraction = fractionOf(cell.corners[first].value, cell.corners[second].value);
    return {cell.edge(side), std::clamp(fraction, leastFraction, 1 - leastFraction)};
}

bool CellCutter::isPassable(const Cell& cell, int side, int level) const {
    if (rule_ == GapRule::Bands || !(cell.isNull(side) || cell.isNull(side + 1))) return true;
    const bool highestBelowData = std::max(cell.corners[side].band, cell.corners[(side + 1) % 4].band) == level + 1;
    return highestBelowData &&
           std::binary_search(edgesIntoNarrowGaps_.begin(), edgesIntoNarrowGaps_.end(), cell.edge(side));
}

}  // namespace contour

#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <utility>
#include <vector>

#include "engines/contour/level_set.h"
#include "engines/geometry/predicates.h"

namespace contour {

/// The edge that leaves a node of the framed grid to the east or to the north. Edges sort by direction, then by the
/// row or column that they lie in, then along it.
class Edge {
public:
    static Edge eastOf(int column, int row) { return Edge(false, row, column); }
    static Edge northOf(int column, int row) { return Edge(true, column, row); }

    /// The point that lies this fraction of the way along it.
    geometry::Point2 at(double fraction) const {
        const double across = double(key_ >> bits & mask), along = double(key_ & mask) + fraction;
        return key_ >> 2 * bits ? geometry::Point2{across, along} : geometry::Point2{along, across};
    }

    /// How many edges further on `later` lies; more than any grid has when it lies in another row or column.
    std::uint64_t stepsTo(Edge later) const { return later.key_ - key_; }

    /// A number of so many bits that spreads neighbouring edges.
    std::size_t hash(int hashBits) const { return key_ * 0x9E3779B97F4A7C15 >> (64 - hashBits); }

    friend auto operator<=>(const Edge&, const Edge&) = default;

private:
    static constexpr int bits = 24;
    static constexpr std::uint64_t mask = (1 << bits) - 1;

    Edge(bool northwards, std::uint64_t across, std::uint64_t along)
        : key_((std::uint64_t(northwards) << bits | across) << bits | along) {}

    std::uint64_t key_;
};

struct Crossing {
    Edge edge;
    double fraction;
};

/// A level's way through one cell, with the higher ground on its left.
struct Segment {
    Crossing from;
    Crossing to;
    std::uint32_t level;
};

struct Cell {
    int column;
    int row;
    /// Anticlockwise from the south-west. Side k leads from corner k to the next.
    std::array<LevelSet::Node, 4> corners;

    /// The lowest and the highest band of its corners; all levels between them pass it.
    std::pair<int, int> bands() const {
        return std::minmax({corners[0].band, corners[1].band, corners[2].band, corners[3].band});
    }
    bool isNull(int corner) const { return corners[corner % 4].band == LevelSet::Node::null; }
    bool hasNull() const { return bands().first == LevelSet::Node::null; }
    Edge edge(int side) const;
};

/// Some levels that follow each other.
struct LevelRange {
    int first;
    int end;
};

/// Finds the segments of levels in single cells.
class CellCutter {
public:
    CellCutter(std::span<const Level> levels, GapRule rule, float zmin, float zmax);

    /// Learns from the cells that have both data and null corners which gaps are narrow: no more than `widestGap` null
    /// nodes along a row or column. Comes before the cutting of those cells.
    void findNarrowGaps(std::span<const Cell> shore, int widestGap);

    void cut(const Cell& cell, LevelRange range, std::vector<Segment>& segments) const;

private:
    void cut(const Cell& cell, int level, std::vector<Segment>& segments) const;
    Crossing crossing(const Cell& cell, int side, int level) const;
    bool isPassable(const Cell& cell, int side, int level) const;

    std::span<const Level> levels_;
    GapRule rule_;
    /// What a null node counts as: far below all data.
    double depthOfNulls_;
    std::vector<Edge> edgesIntoNarrowGaps_;
};

}  // namespace contour

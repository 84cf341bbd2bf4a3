#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <limits>
#include <span>

#include "engines/tin/gridding/surface.h"
#include "gridfile/format/vectorised.h"
#include "platform/progress.h"

namespace tin {

/// The columns or rows from `first` up to `end`; rows count from the south here.
struct NodeRange {
    /// A node so many cells outside a triangle still belongs to it.
    static constexpr double tolerance = 1e-4;

    int first;
    int end;

    /// Those of these nodes that lie from `low` to `high`. Safe for any numbers.
    NodeRange within(double low, double high) const {
        const double from = std::max<double>(first, low - tolerance);
        const double to = std::min<double>(end - 1, high + tolerance);
        if (!(from <= to)) return {0, 0};
        const int whole = static_cast<int>(from);
        return {whole + (whole < from), static_cast<int>(to) + 1};
    }

    bool empty() const { return first >= end; }
    bool meets(NodeRange other) const { return first < other.end && other.first < end; }
};

/// Where a row enters and leaves a triangle, and the heights of the triangle's plane there.
struct RowCrossing {
    double left;
    double right;
    double leftValue;
    double rightValue;
};

/// So many rows or nodes are computed in one step, whether a triangle has them or not.
constexpr int laneCount = 4;
using Lanes [[gnu::vector_size(laneCount * sizeof(double))]] = double;
constexpr Lanes laneNumbers{0, 1, 2, 3};

/// Some whole rows of the grid, null at first.
class Band {
public:
    /// Behind their rows the nodes have `laneCount` spare ones.
    Band(const Surface& surface, NodeRange rows, std::span<float> nodes)
        : surface_(surface), rows_(rows), nodes_(nodes) {}

    /// Calls `fill(row, columns, crossing, nodes of that row)` for each row of the band that has nodes in a triangle.
    template <class Fill>
    LU_IN_LOOP void scan(const Corners& triangle, const Fill& fill) const {
        const auto corners = surface_.placesOf(triangle);
        const auto [south, north] = std::minmax({corners[0].y, corners[1].y, corners[2].y});
        const NodeRange rows = rows_.within(south, north);
        const std::array values = surface_.valuesOf(triangle);
        const std::array edges{edge(corners, values, 0, 1), edge(corners, values, 1, 2), edge(corners, values, 2, 0)};
        const int columnCount = surface_.lattice.ncols;
        for (int first = rows.first; first < rows.end; first += laneCount) {
            Crossings crossings;
            for (const Edge& edge : edges) {
                // A level edge adds nothing that the two others don't.
                if (edge.along.y != 0) crossings.add(edge, first + laneNumbers);
            }
            for (int row = first; row < std::min(first + laneCount, rows.end); ++row) {
                const int i = row - first;
                const RowCrossing crossing{crossings.left[i], crossings.right[i], crossings.leftValue[i],
                                           crossings.rightValue[i]};
                const NodeRange columns = NodeRange{0, columnCount}.within(crossing.left, crossing.right);
                float* nodes = &nodes_[static_cast<std::size_t>(rows_.end - 1 - row) * columnCount];
                if (!columns.empty()) fill(row, columns, crossing, nodes);
            }
        }
    }

private:
    /// A triangle's side, taken from its southern end, so that both triangles beside it compute the same crossings.
    struct Edge {
        geometry::Point2 start;
        geometry::Point2 along;
        double value;
        double rise;
    };

    LU_IN_LOOP static Edge edge(const std::array<geometry::Point2, 3>& corners, const std::array<double, 3>& values,
                                int from, int to) {
        if (corners[from].y > corners[to].y) std::swap(from, to);
        return {corners[from], corners[to] - corners[from], values[from], values[to] - values[from]};
    }

    /// Those of several rows at once, without branches that a processor could not predict.
    struct Crossings {
        Lanes left = Lanes{} + std::numeric_limits<double>::infinity();
        Lanes right = -left;
        Lanes leftValue{};
        Lanes rightValue{};

        LU_IN_LOOP void add(const Edge& edge, const Lanes& rows) {
            const Lanes up = rows - edge.start.y;
            Lanes share = up / edge.along.y;
            share = share < 0 ? 0 : share;
            share = share > 1 ? 1 : share;
            const Lanes x = edge.start.x + share * edge.along.x;
            const Lanes value = edge.value + share * edge.rise;
            const auto meets = (up >= -NodeRange::tolerance) & (up <= edge.along.y + NodeRange::tolerance);
            const auto isLeft = meets & (x < left);
            const auto isRight = meets & (x > right);
            left = isLeft ? x : left;
            leftValue = isLeft ? value : leftValue;
            right = isRight ? x : right;
            rightValue = isRight ? value : rightValue;
        }
    };

    const Surface& surface_;
    NodeRange rows_;
    std::span<float> nodes_;  ///< from the north, as grids hold them
};

/// Draws triangles into a band, in the given order.
using DrawTriangles = std::function<void(std::span<const Corners> triangles, const Band& band)>;
/// Takes whole rows, the first of them counted from the north, and may change them. Several threads call it at once.
using TakeRows = std::function<void(int firstRow, std::span<float> nodes)>;

/// Fills the grid band by band on all cores; at a node that triangles share, the later one wins. Bands without
/// triangles are left out. False after a cancel.
bool scanSurface(const Surface& surface, const DrawTriangles& draw, const TakeRows& take, platform::Progress& progress);

}  // namespace tin

/*
 * Cleans a ring into clockwise corners without repeated neighbours and lists each edge in every
 * horizontal row its box reaches. Queries turn heights into rows by the same `rowOf`, so they look
 * only at the lists concerned. The lists hold corner numbers, so the corners must be final before
 * the rows are filled.
 */
#include "engines/geometry/indexed_ring.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace geometry {
namespace {

constexpr double mostRows = 1024;
/// Long edges are listed in many rows; there are only so many rows that this is the average.
constexpr double rowsPerEdge = 8;

}  // namespace

IndexedRing::IndexedRing(Ring corners) : corners_(std::move(corners)), box_(Box::around(corners_)) {
    corners_.erase(std::unique(corners_.begin(), corners_.end()), corners_.end());
    if (corners_.size() > 1 && corners_.front() == corners_.back()) corners_.pop_back();
    if (clockwiseArea(corners_) < 0) std::ranges::reverse(corners_);

    double climb = 0;
    for (std::size_t edge = 0; edge < corners_.size(); ++edge) climb += edgeBox(edge).height();
    // A square with sides of 10 climbs 20 in all, and 8 * 4 * 10 / 20 gives 16 rows. A flat ring
    // gives 0 / 0, which fails the test below and leaves one row.
    const double rows = rowsPerEdge * static_cast<double>(corners_.size()) * (box_.height() / climb);
    rows_.resize(rows > 1 ? static_cast<std::size_t>(std::min(rows, mostRows)) : 1);

    for (std::size_t edge = 0; edge < corners_.size(); ++edge) {
        const Box reach = edgeBox(edge);
        for (std::size_t row = rowOf(reach.low.y); row <= rowOf(reach.high.y); ++row) rows_[row].push_back(edge);
    }
}

std::vector<std::size_t> IndexedRing::edgesNear(const Box& box) const {
    std::vector<std::size_t> edges;
    const std::size_t firstRow = rowOf(box.low.y);
    const std::size_t lastRow = rowOf(box.high.y);
    for (std::size_t row = firstRow; row <= lastRow; ++row) {
        for (const std::size_t edge : rows_[row]) {
            const Box reach = edgeBox(edge);
            // An edge listed in several of these rows is taken only in the first one searched, so
            // none comes twice.
            if (reach.meets(box) && row == std::max(firstRow, rowOf(reach.low.y))) edges.push_back(edge);
        }
    }
    std::ranges::sort(edges);
    return edges;
}

bool IndexedRing::contains(Point2 point) const {
    bool inside = false;
    for (const std::size_t edge : edgesAround(point.y)) {
        const Point2 from = corners_[edge];
        const Point2 to = corners_[after(edge)];
        const int side = orientation(from, to, point);
        if (side == 0 && edgeBox(edge).contains(point)) return true;
        const bool rises = to.y > point.y;
        // Counts the edges that a ray to the east crosses. A corner at exactly this height counts
        // as below it, so an outline passing through there is counted once.
        if ((from.y > point.y) != rises && (side > 0) == rises) inside = !inside;
    }
    return inside;
}

std::size_t IndexedRing::rowOf(double y) const {
    const auto rows = static_cast<double>(rows_.size());
    const double row = (y - box_.low.y) / box_.height() * rows;
    // Heights beyond the box fall into the nearest end row, and the top edge into the last.
    return row > 0 ? static_cast<std::size_t>(std::min(row, rows - 1)) : 0;
}

Box IndexedRing::edgeBox(std::size_t edge) const {
    Box box{corners_[edge], corners_[edge]};
    box.add(corners_[after(edge)]);
    return box;
}

}  // namespace geometry

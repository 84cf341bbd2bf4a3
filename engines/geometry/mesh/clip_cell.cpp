#include <algorithm>
#include <numeric>
#include <tuple>
#include <utility>

#include "engines/geometry/mesh/voronoi_cell.h"

// The walk of K. Weiler and P. Atherton (1977): along the outline while it is in the cell, along the cell while it is
// in the outline. Ties are settled as if the cell had shrunk by next to nothing.
namespace geometry {
namespace {

/// The convex hull of a ring that rounding may have dented: clockwise, and with a true turn at every corner.
Ring strictlyConvex(Ring corners) {
    std::ranges::sort(corners, [](Point2 a, Point2 b) { return std::tie(a.x, a.y) < std::tie(b.x, b.y); });
    Ring hull;
    for (int half = 0; half < 2; ++half) {
        const std::size_t start = hull.size();
        for (const Point2 corner : corners) {
            while (hull.size() >= start + 2 && orientation(hull[hull.size() - 2], hull.back(), corner) >= 0) {
                hull.pop_back();
            }
            hull.push_back(corner);
        }
        hull.pop_back();
        std::ranges::reverse(corners);
    }
    return hull;
}

/// A corner of the shrunk cell: it has moved towards the next corner, and by far less towards the one before.
struct ShrunkCorner {
    Point2 place;
    Point2 next;
    Point2 previous;

    bool isLeftOf(Point2 from, Point2 to) const {
        if (const int side = orientation(from, to, place)) return side > 0;
        if (const int side = orientation(from, to, next)) return side > 0;
        return orientation(from, to, previous) > 0;
    }

    bool isBelow(double y) const { return place.y != y ? place.y < y : next.y != y ? next.y < y : previous.y < y; }

    bool isInside(const IndexedRing& outline) const {
        bool inside = false;
        outline.forEachEdgeEastOf(place, [&](Point2 from, Point2 to) {
            const bool rises = isBelow(to.y);
            if (isBelow(from.y) != rises && isLeftOf(from, to) == rises) inside = !inside;
        });
        return inside;
    }
};

struct Crossing {
    Point2 place;
    std::size_t outlineEdge;
    std::size_t cellEdge;
    double share;  ///< How far along the cell's edge, from 0 to 1.

    bool comesBefore(const Crossing& other) const {
        return std::tie(cellEdge, share) < std::tie(other.cellEdge, other.share);
    }
};

class CellClipper {
public:
    CellClipper(Ring cell, const IndexedRing& outline) : cell_(std::move(cell)), outline_(outline) {}

    std::vector<Ring> clip() {
        const Box cellBox = Box::around(cell_);
        outline_.forEachEdge([&](const Box& box) { return box.meets(cellBox) && !isCutOff(box); },
                             [&](std::size_t edge) { findCrossings(edge); });
        if (!entries_.empty()) return walk();
        if (corner(0).isInside(outline_)) return {cell_};
        if (holds(outline_.corners().front())) return {outline_.corners()};
        return {};
    }

private:
    std::size_t after(std::size_t i) const { return i + 1 == cell_.size() ? 0 : i + 1; }

    ShrunkCorner corner(std::size_t i) const {
        return {cell_[i], cell_[after(i)], i == 0 ? cell_.back() : cell_[i - 1]};
    }

    bool isWithinEdge(std::size_t edge, Point2 point) const {
        return orientation(cell_[edge], cell_[after(edge)], point) < 0;
    }

    /// Whether a box lies wholly beyond one edge of the cell. It spares long slanting cells most of the outline.
    bool isCutOff(const Box& box) const {
        for (std::size_t edge = 0; edge < cell_.size(); ++edge) {
            const Point2 along = cell_[after(edge)] - cell_[edge];
            const Point2 innermost{along.y > 0 ? box.high.x : box.low.x, along.x > 0 ? box.low.y : box.high.y};
            if (!isWithinEdge(edge, innermost)) return true;
        }
        return false;
    }

    bool holds(Point2 point) const {
        for (std::size_t edge = 0; edge < cell_.size(); ++edge) {
            if (!isWithinEdge(edge, point)) return false;
        }
        return true;
    }

    void findCrossings(std::size_t outlineEdge) {
        const Point2 from = outline_.corners()[outlineEdge];
        const Point2 to = outline_.corners()[outline_.after(outlineEdge)];
        for (std::size_t edge = 0; edge < cell_.size(); ++edge) {
            const bool endsWithin = isWithinEdge(edge, to);
            if (isWithinEdge(edge, from) == endsWithin) continue;
            if (corner(edge).isLeftOf(from, to) == corner(after(edge)).isLeftOf(from, to)) continue;
            (endsWithin ? entries_ : exits_).push_back(crossing(outlineEdge, edge));
        }
    }

    Crossing crossing(std::size_t outlineEdge, std::size_t cellEdge) const {
        const Point2 from = outline_.corners()[outlineEdge];
        const Point2 to = outline_.corners()[outline_.after(outlineEdge)];
        const Point2 start = cell_[cellEdge];
        const Point2 along = cell_[after(cellEdge)] - start;
        // Measured along the outline's edge, so that the place stays on both edges even when they are nearly parallel.
        const double fromOff = std::abs(cross(along, from - start));
        const double toOff = std::abs(cross(along, to - start));
        const Point2 onOutline = fromOff == 0 ? from : to + toOff / (fromOff + toOff) * (from - to);
        const double share = dot(onOutline - start, along) / dot(along, along);
        if (!(share > 0)) return {start, outlineEdge, cellEdge, 0};
        if (share >= 1) return {cell_[after(cellEdge)], outlineEdge, cellEdge, 1};
        return {onOutline, outlineEdge, cellEdge, share};
    }

    static std::vector<std::size_t> orderAroundCell(const std::vector<Crossing>& crossings) {
        std::vector<std::size_t> order(crossings.size());
        std::iota(order.begin(), order.end(), 0);
        std::ranges::stable_sort(order, [&](auto a, auto b) { return crossings[a].comesBefore(crossings[b]); });
        return order;
    }

    /// Entries and exits take turns, along the outline as around the cell. They are paired by rank, so that two
    /// crossings in one place cannot upset the order.
    std::vector<Ring> walk() {
        if (holds(outline_.corners().front())) std::rotate(exits_.begin(), exits_.begin() + 1, exits_.end());
        const std::size_t count = entries_.size();
        const std::vector<std::size_t> exitOrder = orderAroundCell(exits_);
        const std::vector<std::size_t> entryOrder = orderAroundCell(entries_);
        const bool startsInside = corner(0).isInside(outline_);
        std::vector<std::size_t> nextEntry(count);
        for (std::size_t rank = 0; rank < count; ++rank) {
            nextEntry[exitOrder[rank]] = entryOrder[(rank + startsInside) % count];
        }

        std::vector<Ring> pieces;
        std::vector<bool> walked(count);
        for (std::size_t first = 0; first < count; ++first) {
            Ring piece;
            for (std::size_t run = first; !walked[run]; run = nextEntry[run]) {
                walked[run] = true;
                const bool passesStart = startsInside && run == exitOrder.back();
                followOutline(entries_[run], exits_[run], piece);
                followCell(exits_[run], entries_[nextEntry[run]], passesStart, piece);
            }
            piece.erase(std::unique(piece.begin(), piece.end()), piece.end());
            if (piece.size() > 1 && piece.front() == piece.back()) piece.pop_back();
            pieces.push_back(std::move(piece));
        }
        return pieces;
    }

    void followOutline(const Crossing& entry, const Crossing& exit, Ring& piece) const {
        piece.push_back(entry.place);
        for (std::size_t edge = entry.outlineEdge; edge != exit.outlineEdge;) {
            edge = outline_.after(edge);
            piece.push_back(outline_.corners()[edge]);
        }
        piece.push_back(exit.place);
    }

    void followCell(const Crossing& exit, const Crossing& entry, bool passesStart, Ring& piece) const {
        const std::size_t last = entry.cellEdge + (passesStart ? cell_.size() : 0);
        for (std::size_t i = exit.cellEdge + 1; i <= last; ++i) piece.push_back(cell_[i % cell_.size()]);
    }

    Ring cell_;
    const IndexedRing& outline_;
    std::vector<Crossing> entries_;  ///< Where the outline enters the cell, in the outline's order.
    std::vector<Crossing> exits_;
};

}  // namespace

std::vector<Ring> clipCell(Ring cell, const IndexedRing& outline) {
    std::vector<Ring> pieces;
    if (cell.size() < 3) return pieces;
    const Box cellBox = Box::around(cell);
    bool isNearOutline = false;
    outline.forEachEdge([&](const Box& box) { return !isNearOutline && box.meets(cellBox); },
                        [&](std::size_t) { isNearOutline = true; });
    if (!isNearOutline) {
        if (outline.contains(cell.front())) pieces.push_back(std::move(cell));
    } else if (Ring convex = strictlyConvex(std::move(cell)); convex.size() >= 3) {
        pieces = CellClipper(std::move(convex), outline).clip();
    }
    std::erase_if(pieces, [](const Ring& piece) { return !(clockwiseArea(piece) > 0); });
    return pieces;
}

}  // namespace geometry

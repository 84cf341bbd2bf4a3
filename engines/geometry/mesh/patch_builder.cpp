#include "engines/geometry/mesh/patch_builder.h"

#include <algorithm>
#include <utility>

#include "engines/geometry/box.h"

namespace geometry {

inline void PatchBuilder::link(Index edge, Index following) {
    edges_[edge].next = following;
    edges_[following].previous = edge;
}

inline Index PatchBuilder::newEdge(Index from, Index to) {
    const Index edge = std::exchange(unused_, next(unused_));
    edges_[edge] = {from, twin(edge), twin(edge)};
    edges_[twin(edge)] = {to, edge, edge};
    return edge;
}

/// A new edge from the end of `arriving` to the start of `leaving`, across the face that they share.
inline Index PatchBuilder::connect(Index arriving, Index leaving) {
    const Index edge = newEdge(target(arriving), origin(leaving));
    link(twin(edge), next(arriving));
    link(previous(leaving), twin(edge));
    link(arriving, edge);
    link(edge, leaving);
    return edge;
}

inline void PatchBuilder::release(Index edge) {
    edges_[edge].origin = noIndex;
    edges_[twin(edge)].origin = noIndex;
    edges_[edge].next = std::exchange(unused_, edge);
}

inline void PatchBuilder::remove(Index edge) {
    link(previous(edge), next(twin(edge)));
    link(previous(twin(edge)), next(edge));
    release(edge);
}

/// Whether d counts as inside the circle through the clockwise sites a, b and c.
inline bool PatchBuilder::encircles(Index a, Index b, Index c, Index d) const {
    if (d == a || d == b) return false;
    const int side = inCircle(place(a), place(b), place(c), place(d));
    return side != 0 ? side > 0 : encirclesOnTie(a, b, c, d);
}

/// Of four sites on one circle, the first from the west, then from the south, counts as lying just inside the circle of
/// the others.
bool PatchBuilder::encirclesOnTie(Index a, Index b, Index c, Index d) const {
    const auto rankOf = [this](Index site) { return std::pair(place(site).x, place(site).y); };
    const Index first = std::ranges::min({a, b, c, d}, {}, rankOf);
    if (first == a) return !turnsRight(d, b, c);
    if (first == b) return !turnsRight(a, d, c);
    if (first == c) return !turnsRight(a, b, d);
    return true;
}

Cut PatchBuilder::cut(Index begin, Index end) {
    Box box;
    for (Index site = begin; site < end; ++site) box.add(place(site));
    if (box.low == box.high) return {noIndex, true};

    const bool alongX = box.width() >= box.height();
    const double Point2::* const coordinate = alongX ? &Point2::x : &Point2::y;
    const double centre = box.centre().*coordinate;
    const bool centreSeparates = box.low.*coordinate < centre && centre < box.high.*coordinate;
    const double limit = centreSeparates ? centre : box.high.*coordinate;

    // Swapping every site is several times faster than a branch that goes wrong for half of them.
    Index middle = begin;
    for (Index site = begin; site < end; ++site) {
        const bool isLow = sites_[site].place.*coordinate < limit;
        std::swap(sites_[site], sites_[middle]);
        middle += isLow;
    }
    return {middle, alongX};
}

Patch PatchBuilder::build(Index begin, Index end) {
    for (Index edge = end * EdgeGraph::halfEdgesPerSite; edge > begin * EdgeGraph::halfEdgesPerSite; edge -= 2) {
        release(edge - 2);
    }
    return divide(begin, end);
}

void PatchBuilder::inherit(const PatchBuilder& other) {
    for (Index edge = other.unused_; edge != noIndex;) release(std::exchange(edge, next(edge)));
}

Patch PatchBuilder::divide(Index begin, Index end) {
    const Index count = end - begin;
    if (count == 1) return {noIndex, begin};
    if (count == 2 && place(begin) != place(begin + 1)) return {newEdge(begin, begin + 1), noIndex};
    if (count == 3) {
        const int turn = orientation(place(begin), place(begin + 1), place(begin + 2));
        const Index swap = turn > 0;
        if (turn != 0) return triangle(begin, begin + 1 + swap, begin + 2 - swap);
    }

    const Cut halves = cut(begin, end);
    if (halves.middle == noIndex) {
        const Site* first = std::ranges::min_element(sites_ + begin, sites_ + end, {}, &Site::number);
        return {noIndex, static_cast<Index>(first - sites_)};
    }
    const Patch low = divide(begin, halves.middle);
    const Patch high = divide(halves.middle, end);
    return merge(low, high, halves.alongX);
}

Patch PatchBuilder::triangle(Index a, Index b, Index c) {
    const Index ab = newEdge(a, b);
    const Index bc = newEdge(b, c);
    link(ab, bc);
    link(twin(bc), twin(ab));
    return {twin(connect(bc, ab)), noIndex};
}

Patch PatchBuilder::merge(Patch low, Patch high, bool alongX) {
    const Index tangent = bridge(low, high, alongX);
    zip(twin(tangent));
    return {tangent, noIndex};
}

/// The outer half-edge that leaves the site which comes last in an order. Along a convex outline such an order rises
/// and falls once.
template <class Order>
Index PatchBuilder::outerEdgeFromLast(Index edge, Order before) const {
    while (before(origin(edge), target(edge))) edge = next(edge);
    while (before(origin(edge), origin(previous(edge)))) edge = previous(edge);
    return edge;
}

/// Adds the common tangent that leads from the high patch to the low one with both on its left.
Index PatchBuilder::bridge(Patch low, Patch high, bool alongX) {
    const double Point2::* const major = alongX ? &Point2::x : &Point2::y;
    const double Point2::* const minor = alongX ? &Point2::y : &Point2::x;
    const auto before = [&](Index a, Index b) {
        const Point2& p = sites_[a].place;
        const Point2& q = sites_[b].place;
        return p.*major != q.*major ? p.*major < q.*major : p.*minor < q.*minor;
    };
    const auto after = [&](Index a, Index b) { return before(b, a); };

    Index leaving = low.outerEdge == noIndex ? noIndex : outerEdgeFromLast(low.outerEdge, before);
    Index arriving = high.outerEdge == noIndex ? noIndex : previous(outerEdgeFromLast(high.outerEdge, after));
    Index lowSite = leaving == noIndex ? low.site : origin(leaving);
    Index highSite = arriving == noIndex ? high.site : target(arriving);
    for (;;) {
        if (leaving != noIndex && turnsRight(lowSite, target(leaving), highSite)) {
            lowSite = target(leaving);
            leaving = next(leaving);
        } else if (arriving != noIndex && turnsRight(origin(arriving), highSite, lowSite)) {
            highSite = origin(arriving);
            arriving = previous(arriving);
        } else {
            break;
        }
    }

    const Index tangent = newEdge(highSite, lowSite);
    if (leaving != noIndex) {
        link(previous(leaving), twin(tangent));
        link(tangent, leaving);
    }
    if (arriving != noIndex) {
        link(twin(tangent), next(arriving));
        link(arriving, tangent);
    }
    return tangent;
}

/// Fills the gap on the right of `base` with triangles, one after the other, up to the opposite tangent. On each side
/// the edges that the next triangle's circle would contradict are removed first.
void PatchBuilder::zip(Index base) {
    for (;;) {
        const Index from = origin(base);
        const Index to = target(base);

        Index lowEdge = previous(base);
        const bool lowIsAhead = turnsRight(from, to, origin(lowEdge));
        while (lowIsAhead && encircles(from, to, origin(lowEdge), origin(previous(twin(lowEdge))))) {
            remove(lowEdge);
            lowEdge = previous(base);
        }

        Index highEdge = next(base);
        const bool highIsAhead = turnsRight(from, to, target(highEdge));
        while (highIsAhead && encircles(from, to, target(highEdge), target(next(twin(highEdge))))) {
            remove(highEdge);
            highEdge = next(base);
        }

        if (!lowIsAhead && !highIsAhead) return;
        const bool takeHigh = !lowIsAhead || (highIsAhead && encircles(from, to, origin(lowEdge), target(highEdge)));
        base = twin(takeHigh ? connect(highEdge, base) : connect(base, lowEdge));
    }
}

}  // namespace geometry

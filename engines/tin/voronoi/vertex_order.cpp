#include "engines/tin/voronoi/vertex_order.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <queue>
#include <utility>

#include "engines/geometry/box.h"

namespace tin {
namespace {

using geometry::Index;
using geometry::Point2;

/// The mesh of some places and of three more far around them, which give even places on a line their triangles.
geometry::DelaunayMesh framedMesh(std::vector<Point2> places) {
    const auto box = geometry::Box::around(places);
    const double far = 10 * (1 + box.largerSide());
    for (const Point2 direction : {Point2{-1, -1}, Point2{0, 1}, Point2{1, -1}}) {
        places.push_back(box.centre() + far * direction);
    }
    return geometry::DelaunayMesh(places);
}

/// Prim's algorithm. The shortest way from a set of points to the others is always an edge of their mesh.
void chain(std::span<Index> run, std::span<const Point2> allPlaces, Point2 corner) {
    const std::vector<Index> members(run.begin(), run.end());
    std::vector<Point2> places;
    for (const Index vertex : members) places.push_back(allPlaces[vertex]);
    const geometry::DelaunayMesh mesh = framedMesh(places);

    using Candidate = std::pair<double, Index>;
    std::priority_queue<Candidate, std::vector<Candidate>, std::greater<>> candidates;
    const auto start = std::ranges::min_element(places, {}, [&](Point2 p) { return squaredDistance(p, corner); });
    candidates.emplace(0, static_cast<Index>(start - places.begin()));
    std::vector<bool> placed(members.size());
    std::vector<Index> neighbours;
    auto next = run.begin();
    while (!candidates.empty()) {
        const Index member = candidates.top().second;
        candidates.pop();
        if (placed[member]) continue;
        placed[member] = true;
        *next++ = members[member];
        mesh.ring(member, neighbours);
        for (const Index other : neighbours) {
            if (other >= std::ssize(members) || placed[other]) continue;
            candidates.emplace(squaredDistance(places[member], places[other]), other);
        }
    }
    // What remains repeats the place of another and gets no region.
    for (std::size_t member = 0; member < members.size(); ++member) {
        if (!placed[member]) *next++ = members[member];
    }
}

}  // namespace

std::vector<Index> SortVerticesByValue(std::span<const float> values) {
    std::vector<Index> order(values.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, [&](Index vertex) { return values[vertex]; });
    return order;
}

void GroupEqualValues(std::span<Index> order, std::span<const float> values, std::span<const Point2> places,
                      Point2 corner) {
    for (auto first = order.begin(); first != order.end();) {
        const auto end =
            std::find_if(first, order.end(), [&](Index vertex) { return values[vertex] != values[*first]; });
        if (end - first > 1) chain({first, end}, places, corner);
        first = end;
    }
}

}  // namespace tin

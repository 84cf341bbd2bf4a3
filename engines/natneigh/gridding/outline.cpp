#include "engines/natneigh/gridding/outline.h"

#include <queue>
#include <vector>

#include "engines/geometry/box.h"
#include "engines/natneigh/status.h"

namespace natneigh {
namespace {

using geometry::Index;
using geometry::noIndex;
using geometry::Point2;
using geometry::Triangle;

/// A hull no wider than this share of its length is a line that rounding has bent.
constexpr double leastWidthShare = 1e-9;
/// Keeps the diagonal of the points when that is the limit.
constexpr double sideSlack = 1e-9;
/// A triangle is flat when its circle has a radius of so many longest sides.
constexpr double radiusOfFlatTriangle = 50;

/// A side of the outline, and the triangle inside it.
struct OuterSide {
    double squaredLength;
    Index triangle;
    int side;

    auto operator<=>(const OuterSide&) const = default;
};

class Peeler {
public:
    Peeler(const geometry::DelaunayMesh& mesh, double maxSide)
        : mesh_(mesh), maxSide_(maxSide * (1 + sideSlack)), next_(mesh.points().size(), noIndex) {
        for (const Index point : mesh.hull()) expose(mesh.triangleAt(point), point);
    }

    geometry::Ring peel() {
        while (!sides_.empty()) {
            const OuterSide outer = sides_.top();
            sides_.pop();
            const Triangle& triangle = mesh_.triangles()[outer.triangle];
            const int innerCorner = Triangle::before(outer.side);
            // Taking a triangle whose third corner is on the outline would cut the area in two.
            if (next_[triangle.corners[innerCorner]] != noIndex) continue;
            expose(triangle.neighbours[innerCorner], triangle.corners[outer.side]);
            expose(triangle.neighbours[Triangle::after(outer.side)], triangle.corners[innerCorner]);
        }
        const Index first = mesh_.hull().front();
        geometry::Ring ring{mesh_.points()[first]};
        for (Index point = next_[first]; point != first; point = next_[point]) ring.push_back(mesh_.points()[point]);
        return ring;
    }

private:
    /// Puts the side of a triangle that begins at a point on the outline.
    void expose(Index number, Index point) {
        const Triangle& triangle = mesh_.triangles()[number];
        const int side = triangle.cornerOf(point);
        next_[point] = triangle.corners[Triangle::after(side)];

        const Point2 a = mesh_.points()[point];
        const Point2 b = mesh_.points()[next_[point]];
        const Point2 c = mesh_.points()[triangle.corners[Triangle::before(side)]];
        const double longest =
            std::sqrt(std::max({squaredDistance(a, b), squaredDistance(b, c), squaredDistance(c, a)}));
        const double radius = std::sqrt(squaredDistance(a, circumcentre(a, b, c)));
        const bool stays = longest <= maxSide_ && radius < radiusOfFlatTriangle * maxSide_;
        if (!stays) sides_.push({squaredDistance(a, b), number, side});
    }

    const geometry::DelaunayMesh& mesh_;
    double maxSide_;
    std::vector<Index> next_;  ///< by point, along the outline
    std::priority_queue<OuterSide> sides_;
};

}  // namespace

geometry::Ring convexHull(const geometry::DelaunayMesh& mesh) {
    geometry::Ring hull;
    for (const Index point : mesh.hull()) hull.push_back(mesh.points()[point]);
    const double length = geometry::Box::around(hull).diagonal();
    gridfile::require(geometry::clockwiseArea(hull) > leastWidthShare * length * length, status::pointsOnOneLine);
    return hull;
}

geometry::Ring TraceBoundary(const geometry::DelaunayMesh& mesh, double maxSide) {
    return Peeler(mesh, maxSide).peel();
}

}  // namespace natneigh

#include "engines/geometry/mesh/voronoi_cell.h"

#include <algorithm>
#include <optional>

namespace geometry {
namespace {

/// Corners nearer to each other than this share of the distance to the nearest neighbour count as one.
constexpr double sameCornerShare = 1e-10;

/// The cell as the centres of the circles around its point, provided that it is closed and lies in the frame.
std::optional<Ring> ringOfCentres(const DelaunayMesh& mesh, Index point, const Box& frame) {
    if (mesh.isOnHull(point)) return std::nullopt;
    const auto points = mesh.points();
    Ring cell;
    mesh.forEachTriangleAround(point, [&](Index triangle, int) {
        const auto [a, b, c] = mesh.triangles()[triangle].corners;
        cell.push_back(circumcentre(points[a], points[b], points[c]));
    });
    if (!std::ranges::all_of(cell, [&](Point2 centre) { return frame.contains(centre); })) return std::nullopt;
    return cell;
}

/// What remains of a convex ring on the site's side of its bisector with a neighbour.
Ring nearerHalf(const Ring& ring, Point2 site, Point2 neighbour) {
    const Point2 middle = 0.5 * (site + neighbour);
    const Point2 away = neighbour - site;
    Ring half;
    for (std::size_t i = 0; i < ring.size(); ++i) {
        const Point2 from = ring[i];
        const Point2 to = ring[i + 1 == ring.size() ? 0 : i + 1];
        const double fromBeyond = dot(from - middle, away);
        const double toBeyond = dot(to - middle, away);
        if (fromBeyond <= 0) half.push_back(from);
        if ((fromBeyond < 0 && toBeyond > 0) || (fromBeyond > 0 && toBeyond < 0)) {
            half.push_back(from + fromBeyond / (fromBeyond - toBeyond) * (to - from));
        }
    }
    return half;
}

/// The cell as what the bisectors leave of the frame: slower, but untroubled by centres that are far away or nowhere.
Ring carvedFrame(const DelaunayMesh& mesh, Index point, const Box& frame) {
    std::vector<Index> neighbours;
    mesh.ring(point, neighbours);
    Ring cell{frame.low, {frame.low.x, frame.high.y}, frame.high, {frame.high.x, frame.low.y}};
    for (const Index neighbour : neighbours) cell = nearerHalf(cell, mesh.points()[point], mesh.points()[neighbour]);
    return cell;
}

double squaredSpacing(const DelaunayMesh& mesh, Index point) {
    double least = std::numeric_limits<double>::infinity();
    mesh.forEachTriangleAround(point, [&](Index triangle, int corner) {
        const Index neighbour = mesh.triangles()[triangle].corners[Triangle::after(corner)];
        least = std::min(least, squaredDistance(mesh.points()[point], mesh.points()[neighbour]));
    });
    return least;
}

}  // namespace

Ring voronoiCell(const DelaunayMesh& mesh, Index point, const Box& frame) {
    if (mesh.triangleAt(point) == noIndex) return {};
    std::optional<Ring> centres = ringOfCentres(mesh, point, frame);
    Ring cell = centres ? std::move(*centres) : carvedFrame(mesh, point, frame);

    const double limit = sameCornerShare * sameCornerShare * squaredSpacing(mesh, point);
    const auto same = [limit](Point2 a, Point2 b) { return squaredDistance(a, b) <= limit; };
    cell.erase(std::unique(cell.begin(), cell.end(), same), cell.end());
    if (cell.size() > 1 && same(cell.front(), cell.back())) cell.pop_back();
    return cell;
}

}  // namespace geometry

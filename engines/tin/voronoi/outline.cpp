/*
 * Makes the outline either from a polygon in a table or from the hull of the mesh. A polygon's
 * points are copied, reprojected in place to the network's coordinate system, normalised and rid
 * of close repeats, in that order. For a hull, `edgeWidths` first finds how far each edge moves
 * out, and `bufferHull` then builds the ring from the hull, these widths and an angle.
 */
#include "engines/tin/voronoi/outline.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engines/geometry/mesh/hull_buffer.h"
#include "engines/tin/status.h"
#include "spatial/vkSpatial.h"
#include "tables/open_table.h"

namespace tin {
namespace {

using geometry::Point2;
using geometry::Ring;
using gridfile::require;

constexpr std::int32_t mostBoundaryPoints = 30000;
// In normalised units.
constexpr double samePointTolerance = 1e-9;
constexpr double leastWidth = 1e-6;
/// Beyond this, areas could overflow.
constexpr double farthestOutline = 1e100;

/// The (x, y) pairs of the row's polygon.
std::vector<double> boundaryCoordinates(tabrix::Table& table, const VoronoiSettings& settings) {
    const std::int32_t row = settings.boundaryRow;
    const std::string& path = settings.boundaryTablePath;
    tabrix::TbxlObject object;
    // The row number is compared first, so a row past the end is never asked for.
    const bool isRead = row <= table.rowCount() && tabrix::TbxlReadRow(table.handle(), row, nullptr, &object) != 0;
    require(isRead, status::unreadableRow(row), path);
    const bool isOnePolygon = object.type == tabrix::TbxlObjectType::Region && object.region.sectionCount == 1;
    // `sections` is looked at only once the object is known to be a region with one section.
    require(isOnePolygon && object.region.sections->pointCount > 0, status::boundaryNotOnePolygon, path);
    require(object.region.sections->pointCount <= mostBoundaryPoints, status::boundaryTooLong, path);

    std::vector<double> coordinates;
    // Copied because the caller's reprojection overwrites the numbers. Three points give six
    // numbers, x before y.
    for (const auto [x, y] : object.region.sections->span()) coordinates.insert(coordinates.end(), {x, y});
    return coordinates;
}

std::vector<double> edgeWidths(const Ring& hull, std::size_t pointCount, const VoronoiSettings& settings,
                               const TinFileHeader& header) {
    // One width for each edge, edge i running from corner i to the next. This default is a real
    // distance brought to normalised units: 50 at a scale of 1000 gives 0.05.
    std::vector<double> widths(hull.size(), settings.width / header.scale);
    if (settings.widthMode == WidthMode::MeanSpacings) {
        const double area = std::abs(geometry::clockwiseArea(hull));
        // The root is the side of the square that each point would have to itself. An area of 4
        // with 100 points gives 0.2, so a setting of 0.5 widens by 0.1.
        std::ranges::fill(widths, settings.width * std::sqrt(area / static_cast<double>(pointCount)));
    } else if (settings.widthMode == WidthMode::EdgeLengths) {
        for (std::size_t i = 0; i < hull.size(); ++i) {
            // The remainder leads the last edge back to the first corner.
            const double length = std::sqrt(squaredDistance(hull[i], hull[(i + 1) % hull.size()]));
            widths[i] = std::min(settings.width * length, header.maxSide / header.scale);
        }
    }
    for (double& width : widths) {
        // NaN fails this comparison as well. Zero and negative widths pass and are raised to
        // `leastWidth` below.
        require(width < farthestOutline, status::outOfRange, "the hull width is too large");
        width = std::max(width, leastWidth);
    }
    return widths;
}

}  // namespace

Ring ReadBoundaryRegion(const VoronoiSettings& settings, const TinFileHeader& header) {
    tabrix::Table table = tabrix::Table::open(settings.boundaryTablePath);
    std::vector<double> coordinates = boundaryCoordinates(table, settings);
    const tabrix::TbxlCoordSys system = table.coordSys().value();
    const auto count = static_cast<std::int32_t>(coordinates.size() / 2);
    // Must come before `normalised`, whose centre and scale are in the network's own coordinates.
    gridfile::throwIfFailed(
        spatial::luReProjectPoints(&count, coordinates.data(), nullptr, header.coordSys.c_str(), &system, nullptr),
        settings.boundaryTablePath);

    Ring ring;
    for (std::size_t i = 0; i < coordinates.size(); i += 2) {
        const Point2 place = header.normalised({coordinates[i], coordinates[i + 1]});
        require(std::abs(place.x) + std::abs(place.y) < farthestOutline, status::outOfRange,
                settings.boundaryTablePath);
        // Compares with the last corner that was kept, so a run of points within the tolerance of
        // its first shrinks to that one.
        const bool repeats =
            !ring.empty() && geometry::Box{place, place}.grownBy(samePointTolerance).contains(ring.back());
        if (!repeats) ring.push_back(place);
    }
    return ring;
}

Ring BuildHullOutline(const geometry::DelaunayMesh& mesh, const VoronoiSettings& settings,
                      const TinFileHeader& header) {
    Ring hull;
    for (const geometry::Index point : mesh.hull()) hull.push_back(mesh.points()[point]);
    // The setting is in degrees and the step in radians: 15 becomes about 0.262.
    const double arcStep = settings.smoothness * std::numbers::pi / 180;
    return geometry::bufferHull(hull, edgeWidths(hull, mesh.points().size(), settings, header), arcStep);
}

}  // namespace tin

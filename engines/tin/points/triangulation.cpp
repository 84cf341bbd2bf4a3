/*
 * Builds a triangle network from a point file and writes it as a TIN file. triangulatePointFile
 * checks the settings, merges coincident points, has describe() derive the header from the real
 * coordinates, and then moves the points into a Tin in normalised ones. The mesh is built on
 * those, and keptTriangles filters out slivers and triangles with too long a side. The header must
 * be complete before normalising, as its scale and value range drive the conversion. The TIN file
 * is written last, after the final chance to cancel.
 */
#include "engines/tin/points/triangulation.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engines/geometry/clause_bounds.h"
#include "engines/geometry/mesh/delaunay.h"
#include "engines/tin/luTIN.h"
#include "engines/tin/points/merging.h"
#include "engines/tin/status.h"
#include "engines/tin/tin_file.h"
#include "gridfile/input_guard.h"
#include "platform/parallel.h"
#include "spatial/source_table.h"

namespace tin {
namespace {

using geometry::Box;
using geometry::Point2;
using gridfile::require;

/// Callers pass the diagonal itself as the longest side, however they rounded it.
constexpr double lengthSlack = 1 + 1e-9;
/// Points nearer than this share of the extent coincide, whatever the distance asked for.
constexpr double leastWindowShare = 5e-8;
constexpr double leastNormalisedDistance = 1e-7;
constexpr double marginShare = 0.01;
/// A triangle whose circle has a radius of so many diagonals of the box is a sliver along the hull.
constexpr double sliverRadiusInDiagonals = 100;
constexpr double percentForMerging = 50;
constexpr std::size_t trianglesPerShare = 1 << 14;

/// The settings are judged by the header's extent before anything else is asked of the file.
void checkSettings(const TriangulationSettings& settings) {
    spatial::PointFile3D::HeaderImage image;
    platform::File(settings.pointPath, platform::OpenMode::Read).readAt(0, image.data(), image.size());
    const spatial::PointFileHeader header = spatial::PointFile3D::decode(image);
    const double limit = lengthSlack * std::hypot(header.xmax - header.xmin, header.ymax - header.ymin);
    // An extent of 300 by 400 has a diagonal of 500, which is the limit for both lengths. The side
    // must be above 0, while a distance of 0 is allowed and makes the merge refuse coincident
    // points.
    const bool isOutOfRange = settings.maxSide <= 0 || settings.maxSide > limit || settings.coincidentDistance < 0 ||
                              settings.coincidentDistance > limit || settings.method > AggregationMethod::Sum;
    require(!isOutOfRange, status::outOfRange);
    gridfile::refuseToReplace(settings.tinPath, settings.pointPath);
    spatial::refuseToReplaceSource(settings.tinPath, header.sourceTable);
}

/// Values that are all but equal get a small range around them.
std::pair<float, float> valueRange(std::span<const float> values) {
    constexpr float flat = 1e-6F;
    constexpr float inwards = 0.99999F;
    constexpr float outwards = 1.00001F;
    const auto [low, high] = std::ranges::minmax(values);
    // The range is later a divisor, so it should not collapse to 0: values that are all 50 get
    // about 49.9995 to 50.0005. Below zero the two factors change places, because there the larger
    // factor moves a number down.
    if (low > 0 && high / low - 1 < flat) return {low * inwards, high * outwards};
    if (high < 0 && low / high - 1 < flat) return {low * outwards, high * inwards};
    if (low == 0 && high == 0) return {-flat, flat};
    return {low, high};
}

TinFileHeader describe(const PointSet& points, const TriangulationSettings& settings, double distanceUsed) {
    TinFileHeader header;
    header.extent = Box::around(points.places);
    // Points that all share one place have no extent to scale by.
    require(header.extent.largerSide() > 0, status::noTriangleFormed);
    std::tie(header.zmin, header.zmax) = valueRange(points.values);
    header.zRange = header.zmax - header.zmin;

    const Box box = SnappedBox(header.extent.grownBy(marginShare * header.extent.largerSide()), distanceUsed).box;
    // Half the larger side of the widened box is the unit of length from here on. With a box 200
    // wide the scale is 100, and a longest side of 50 becomes 0.5 in keptTriangles.
    header.scale = box.largerSide() / 2;
    header.centre = box.centre();
    header.box = {header.normalised(box.low), header.normalised(box.high)};
    // The value range overflows to infinity when the values span more than a float can hold. A
    // scale that is zero, subnormal or not finite could not be divided by.
    require(std::isfinite(header.zRange) && std::isnormal(header.scale), status::outOfRange, settings.pointPath);

    header.maxSide = settings.maxSide;
    // The recorded distance is at least a ten-millionth of the scale, even when 0 was asked for: a
    // scale of 1000 gives no less than 0.0001.
    header.coincidentDistance = std::max(distanceUsed, leastNormalisedDistance * header.scale);
    header.method = static_cast<std::uint16_t>(settings.method);
    header.sourceTable = points.header.sourceTable;
    header.valueColumn = points.header.valueColumn;
    header.description = points.header.description;
    header.valueUnits = points.header.valueUnits;
    header.valueKind = points.header.valueKind;
    header.coordSys = withBoundsAround(points.header.coordSys, box);
    return header;
}

Tin normalised(PointSet points, const TinFileHeader& header) {
    for (Point2& place : points.places) place = header.normalised(place);
    // Maps the values to 0 to 1: with a minimum of 10 and a range of 40, the value 20 becomes
    // 0.25. The range can still be 0 for tiny values, where widening is lost in rounding; the
    // smallest float then avoids a division by zero.
    const double range = std::max(header.zRange, std::numeric_limits<float>::denorm_min());
    for (float& value : points.values) value = static_cast<float>((static_cast<double>(value) - header.zmin) / range);
    return {header, std::move(points.places), std::move(points.values), {}};
}

enum class Verdict : std::uint8_t { Sliver, TooLong, Kept };

Verdict judge(Point2 a, Point2 b, Point2 c, double longestSide, double sliverRadius) {
    const double ab = squaredDistance(a, b);
    const double bc = squaredDistance(b, c);
    const double ca = squaredDistance(c, a);
    // The radius is the product of the sides over four times the area.
    const double limit = sliverRadius * 2 * cross(b - a, c - a);
    // Both sides of the comparison are squared, which spares the roots. For sides 3, 4 and 5 the
    // cross product is 12 and the radius 60 / 24 = 2.5: against a limit radius of 2.5, 9 * 16 * 25
    // = 3600 meets 60 * 60. Corners on one line make the limit 0 and so always count as a sliver.
    // This test comes first, so a long sliver is a Sliver and not TooLong.
    if (ab * bc * ca >= limit * limit) return Verdict::Sliver;
    return std::max({ab, bc, ca}) > longestSide * longestSide ? Verdict::TooLong : Verdict::Kept;
}

geometry::BulkVector<Corners> keptTriangles(const geometry::DelaunayMesh& mesh, const TinFileHeader& header) {
    const double longestSide = lengthSlack * header.maxSide / header.scale;
    const double sliverRadius = sliverRadiusInDiagonals * header.box.diagonal();
    const auto points = mesh.points();
    const auto triangles = mesh.triangles();
    geometry::BulkVector<Verdict> verdicts(triangles.size());
    platform::parallelFor(triangles.size(), trianglesPerShare, [&](platform::Share share) {
        for (std::size_t i = share.begin; i < share.end; ++i) {
            const auto [a, b, c] = triangles[i].corners;
            // Each share writes only the verdicts of its own triangles, so no lock is needed.
            // Collecting the kept ones afterwards in one thread preserves the order of the mesh.
            verdicts[i] = judge(points[a], points[b], points[c], longestSide, sliverRadius);
        }
    });
    const auto isFormed = [](Verdict verdict) { return verdict != Verdict::Sliver; };
    // Fails only when there is nothing but slivers. If the other triangles are all too long, the
    // result is an empty network and no error.
    require(std::ranges::any_of(verdicts, isFormed), status::noTriangleFormed);

    geometry::BulkVector<Corners> kept;
    kept.reserve(triangles.size());
    for (std::size_t i = 0; i < triangles.size(); ++i) {
        if (verdicts[i] == Verdict::Kept) kept.push_back(triangles[i].corners);
    }
    return kept;
}

bool addTriangles(Tin& tin, platform::Progress& progress) {
    const auto mesh = geometry::DelaunayMesh::build(tin.places, progress);
    if (mesh) tin.triangles = keptTriangles(*mesh, tin.header);
    // The answer comes from this report and not from the mesh. Without a mesh the triangles stay
    // empty, so a cancelled build relies on progress still answering false here.
    return progress.reportPercent(100);
}

}  // namespace

LuErrorCode triangulatePointFile(const TriangulationSettings& settings, platform::Progress& progress) {
    checkSettings(settings);
    PointSet points = PointSet::read(settings.pointPath);

    progress.setStage(0, percentForMerging);
    const std::optional<double> distanceUsed = failingAs<std::bad_alloc>(status::noMemoryToMerge, [&] {
        return mergeCoincidentPoints(points, {settings.coincidentDistance, settings.method, leastWindowShare},
                                     progress);
    });
    if (!distanceUsed) return status::cancelled;
    // Counted after the merge, which may leave two points of five.
    require(points.size() >= 3, status::tooFewPoints);

    const TinFileHeader header = describe(points, settings, *distanceUsed);
    Tin tin = normalised(std::move(points), header);
    progress.setStage(percentForMerging, 100);
    if (!failingAs<std::bad_alloc>(status::noMemoryToTriangulate, [&] { return addTriangles(tin, progress); })) {
        return status::cancelled;
    }
    writeTin(settings.tinPath, tin);
    return status::ok;
}

}  // namespace tin

/*
 * Builds the Voronoi regions of a network file and writes them, or only their areas, to a table.
 * `RunVoronoi` reads the network, and `BuildAllRegions` gets an outline and a new mesh, from which
 * a `Diagram` computes regions batch by batch for the chosen output. The diagram only refers to
 * the network and the mesh, so both must outlive it. A result of false means a cancel all the way
 * up, and failures travel as exceptions.
 */
#include "engines/tin/voronoi/voronoi.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "engines/geometry/mesh/voronoi_cell.h"
#include "engines/tin/status.h"
#include "engines/tin/tin_file.h"
#include "engines/tin/voronoi/outline.h"
#include "engines/tin/voronoi/region_tables.h"
#include "engines/tin/voronoi/vertex_order.h"
#include "platform/parallel.h"

namespace tin {
namespace {

using geometry::Index;

// The last value turns off the check of the byte after the magic.
constexpr TinReader voronoiReader{status::regions::cannotOpenTin, status::regions::damagedTin,
                                  status::regions::noMemoryForVertices, status::regions::noMemoryForTriangles, false};

constexpr std::int16_t regionMode = 0;
constexpr std::int16_t areaMode = 1;
constexpr double percentAfterMesh = 20;
constexpr double percentBeforeRegions = 25;
// Limits how many finished regions are in memory at a time. A full batch makes 64 shares of 32.
constexpr std::size_t regionsPerBatch = 2048;
constexpr std::size_t regionsPerShare = 32;
/// Cells are first cut at a box so much larger than the outline, in shares of its size.
constexpr double frameMargin = 0.01;

/// The regions of a network's vertices within an outline. Only the vertices of the file count: their mesh is built
/// anew, so triangles that were left out of it leave no holes.
class Diagram {
public:
    // `outline_` must be declared before `frame_`, which is computed from it. An outline whose
    // larger side is 2 gets a frame 0.02 farther out. Grouping needs the sorted order, as it finds
    // equal values only where they are neighbours.
    Diagram(const Tin& tin, const geometry::DelaunayMesh& mesh, geometry::Ring outline, const VoronoiSettings& settings)
        : tin_(tin),
          mesh_(mesh),
          outline_(std::move(outline)),
          frame_(outline_.box().grownBy(frameMargin * outline_.box().largerSide())),
          order_(SortVerticesByValue(tin.values)) {
        if (settings.groupEqualValues) GroupEqualValues(order_, tin.values, mesh.points(), tin.header.box.low);
    }

    const geometry::Box& frame() const { return frame_; }

    /// Whether any vertex has a region at all.
    bool hasRegions() const {
        return std::ranges::any_of(mesh_.points(), [this](geometry::Point2 site) { return outline_.contains(site); });
    }

    /// Builds the regions on all cores and hands them to `output.add` on this one, in order. False after a cancel.
    template <class Output>
    bool writeTo(Output& output, platform::Progress& progress) const {
        std::vector<Region> batch;
        for (std::size_t first = 0; first < order_.size(); first += regionsPerBatch) {
            // A cancel is noticed only here, between batches, and after the last one.
            if (!progress.report(first, order_.size())) return false;
            batch.resize(std::min(regionsPerBatch, order_.size() - first));
            platform::parallelFor(batch.size(), regionsPerShare, [&](platform::Share share) {
                // Each index has its own slot in `batch`, so the threads need no lock and the
                // order doesn't depend on which finishes first.
                for (std::size_t i = share.begin; i < share.end; ++i) batch[i] = regionOf(order_[first + i]);
            });
            for (const Region& region : batch) output.add(region);
        }
        return progress.report(1, 1);
    }

private:
    Region regionOf(Index vertex) const {
        using Rows = std::numeric_limits<int>;
        // The value of a vertex is the row number of its point, stored as a normalised float.
        // Adding a half before the cut to an integer mends small errors: 6.9998 becomes 7.4998 and
        // then 7. The clamp is needed because converting a double outside the range of int is
        // undefined.
        const double row =
            std::clamp<double>(tin_.header.realValue(tin_.values[vertex]) + 0.5, Rows::min(), Rows::max());
        Region region{static_cast<int>(row), mesh_.points()[vertex], {}};
        // Cells at the rim of the mesh have no end of their own, so the frame bounds them first.
        // As it lies outside the outline, the second cut removes its edges again. A site outside
        // the outline keeps an empty list of pieces.
        if (outline_.contains(region.site)) region.pieces = clipCell(voronoiCell(mesh_, vertex, frame_), outline_);
        return region;
    }

    const Tin& tin_;
    const geometry::DelaunayMesh& mesh_;
    geometry::IndexedRing outline_;
    geometry::Box frame_;
    std::vector<Index> order_;
};

bool writeAreas(const Diagram& diagram, const VoronoiSettings& settings, const TinFileHeader& header,
                platform::Progress& progress) {
    AreaColumn column(settings, header);
    progress.setStage(percentBeforeRegions, 100);
    // Returning before `finish` leaves the column as it was.
    if (!diagram.writeTo(column, progress)) return false;
    column.finish();
    return true;
}

bool writeRegions(const Diagram& diagram, const VoronoiSettings& settings, const TinFileHeader& header,
                  platform::Progress& progress) {
    // The frame serves as the reach, since every cell is cut at it.
    RegionTable table(settings, header, diagram.frame());
    progress.setStage(percentBeforeRegions, 100);
    // A mode that is neither of the two also comes here and gets a finished table without rows.
    if (settings.areaMode == regionMode && !diagram.writeTo(table, progress)) return false;
    table.finish();
    return true;
}

bool BuildAllRegions(const Tin& tin, const VoronoiSettings& settings, platform::Progress& progress) {
    geometry::Ring outline;
    // Read ahead of the mesh, so a bad boundary fails before the long work. The hull outline has
    // to wait for the mesh.
    if (settings.hasBoundary()) outline = ReadBoundaryRegion(settings, tin.header);

    progress.setStage(0, percentAfterMesh);
    const auto mesh = geometry::DelaunayMesh::build(tin.places, progress);
    if (!mesh) return false;
    // Must precede `BuildHullOutline`, which needs a mesh with triangles.
    gridfile::require(!mesh->triangles().empty(), status::noTriangleFormed, settings.tinPath);
    if (!settings.hasBoundary()) outline = BuildHullOutline(*mesh, settings, tin.header);

    const Diagram diagram(tin, *mesh, std::move(outline), settings);
    // Tested only for a given boundary, which may lie away from all points. An outline from the
    // hull surrounds them.
    gridfile::require(!settings.hasBoundary() || diagram.hasRegions(), status::boundaryWithoutPoints);
    if (settings.areaMode == areaMode) return writeAreas(diagram, settings, tin.header, progress);
    return writeRegions(diagram, settings, tin.header, progress);
}

}  // namespace

LuErrorCode RunVoronoi(const VoronoiSettings& settings, platform::Progress& progress) {
    // Reading is part of the wrapped call, but `readTin` gives its own codes when vertices or
    // triangles don't fit in memory.
    const auto build = [&] { return BuildAllRegions(readTin(settings.tinPath, voronoiReader), settings, progress); };
    return failingAs<std::bad_alloc>(status::noMemoryForRegions, build) ? status::ok : status::cancelled;
}

}  // namespace tin

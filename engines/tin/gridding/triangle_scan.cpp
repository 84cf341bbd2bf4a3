#include "engines/tin/gridding/triangle_scan.h"

#include <vector>

#include "engines/geometry/bulk_vector.h"
#include "gridfile/format/cell_coding.h"
#include "platform/parallel.h"

namespace tin {
namespace {

constexpr int nodesPerBand = 1 << 16;
constexpr std::size_t trianglesPerBatch = 1024;

/// The rows of nodes in every triangle's box, and those of every batch of triangles. Triangles with near numbers lie
/// near each other, so a band passes over most batches at a glance.
class RowIndex {
public:
    explicit RowIndex(const Surface& surface)
        : surface_(surface),
          ofTriangle_(surface.triangles.size()),
          ofBatch_((surface.triangles.size() + trianglesPerBatch - 1) / trianglesPerBatch) {
        platform::parallelFor(ofTriangle_.size(), trianglesPerBatch, [&](platform::Share share) {
            NodeRange all{surface.lattice.nrows, 0};
            for (std::size_t i = share.begin; i < share.end; ++i) {
                const NodeRange rows = ofTriangle_[i] = rowsOf(surface.triangles[i]);
                if (!rows.empty()) all = {std::min(all.first, rows.first), std::max(all.end, rows.end)};
            }
            ofBatch_[share.begin / trianglesPerBatch] = all;
        });
    }

    /// Replaces the contents of `found` by the triangles that reach into some rows, in their order.
    void find(NodeRange rows, std::vector<Corners>& found) const {
        found.clear();
        for (std::size_t batch = 0; batch < ofBatch_.size(); ++batch) {
            if (!ofBatch_[batch].meets(rows)) continue;
            const std::size_t end = std::min(ofTriangle_.size(), (batch + 1) * trianglesPerBatch);
            for (std::size_t i = batch * trianglesPerBatch; i < end; ++i) {
                if (ofTriangle_[i].meets(rows)) found.push_back(surface_.triangles[i]);
            }
        }
    }

private:
    NodeRange rowsOf(const Corners& triangle) const {
        const auto [a, b, c] = surface_.placesOf(triangle);
        const auto [west, east] = std::minmax({a.x, b.x, c.x});
        const auto [south, north] = std::minmax({a.y, b.y, c.y});
        const NodeRange columns = NodeRange{0, surface_.lattice.ncols}.within(west, east);
        const NodeRange rows = NodeRange{0, surface_.lattice.nrows}.within(south, north);
        return columns.empty() || rows.empty() ? NodeRange{0, 0} : rows;
    }

    const Surface& surface_;
    geometry::BulkVector<NodeRange> ofTriangle_;
    std::vector<NodeRange> ofBatch_;
};

struct alignas(64) Scratch {
    std::vector<Corners> triangles;
    std::vector<float> nodes;
};

}  // namespace

bool scanSurface(const Surface& surface, const DrawTriangles& draw, const TakeRows& take,
                 platform::Progress& progress) {
    const RowIndex index(surface);
    const gridfile::Lattice& lattice = surface.lattice;
    std::vector<Scratch> scratch(platform::workerCount());
    return platform::parallelFor(lattice.nrows, nodesPerBand / lattice.ncols, progress, [&](platform::Share share) {
        auto& [triangles, nodes] = scratch[share.worker];
        const auto firstRow = static_cast<int>(share.begin);
        const NodeRange rows{lattice.nrows - static_cast<int>(share.end), lattice.nrows - firstRow};
        index.find(rows, triangles);
        if (triangles.empty()) return;
        const std::size_t count = (share.end - share.begin) * lattice.ncols;
        nodes.assign(count + laneCount, gridfile::nullValue);
        draw(triangles, Band(surface, rows, nodes));
        take(firstRow, std::span(nodes).first(count));
    });
}

}  // namespace tin

// The values of SIZE regions of 32 corners moved to as many others, at 40 x 40 cells a region; from table to table.
#include <cmath>

#include "engines/analysis/demograph/luDemograph.h"
#include "harness/workload.h"
#include "tables/tests/sample_tables.h"

namespace demograph {
namespace {

using namespace tabrix::samples;

// Four edges of 8 pieces make the 32 corners of a region.
constexpr int piecesPerEdge = 8;

/// Side x side regions with ragged edges that cover the square without gap or overlap.
std::string writeMosaic(const std::string& path, int side, double phase) {
    const int last = side * piecesPerEdge;
    // A corner depends on its indices and the phase alone, so neighbouring regions get exactly the
    // same points along their common edge.
    const auto corner = [&](int i, int j) {
        const auto along = [&](int own, int other) {
            // Corners on the outer border keep their own coordinate across it. The others move by
            // up to 0.4 of a piece, plus a constant that is 0 for phase 0 and about 2.5 pieces for
            // phase 1.
            const double shift = own % last == 0 ? 0 : 0.4 * std::sin(1.7 * other + phase) + 3 * std::sin(phase);
            return (own + shift) * harness::benchExtent / last;
        };
        return tabrix::TbxlPoint{along(i, j), along(j, i)};
    };
    std::vector<ShapeRow> rows;
    for (int south = 0; south < last; south += piecesPerEdge) {
        for (int west = 0; west < last; west += piecesPerEdge) {
            Path ring;
            int i = west, j = south;
            // Each step is taken before its corner is added, so the ring runs east, north, west
            // and south and ends on the corner it set out from, with none listed twice.
            for (const auto& [eastward, northward] : {std::pair(1, 0), {0, 1}, {-1, 0}, {0, -1}})
                for (int piece = 0; piece < piecesPerEdge; ++piece)
                    ring.push_back(corner(i += eastward, j += northward));
            rows.push_back({Shape::region({ring}), 100});
        }
    }
    return writeShapeTable(path, rows);
}

const harness::Workload overlay("overlay", {"10k", "100k"}, "100", [](harness::Run& run) {
    // A size that is no square is rounded to one: 100000 gives a side of 316 and so 99856 regions.
    const int side = int(std::lround(std::sqrt(run.size())));
    const std::string data = writeMosaic(run.folder().path("data.tab"), side, 0);
    const std::string update = writeMosaic(run.folder().path("update.tab"), side, 1);
    run.measure([&] {
        gridfile::throwIfFailed(luPolygonOverlay(update.c_str(), data.c_str(), 1, 1, 0, 0, harness::benchExtent,
                                                 harness::benchExtent, harness::benchExtent / side / 40, nullptr));
        tabrix::Table table = tabrix::Table::open(update);
        double total = 0;
        // Reading the results back is part of what is measured; a missing value counts as 0.
        for (int row = 1; row <= table.rowCount() && table.fetch(row); ++row) total += table.number(1).value_or(0);
        return total;
    });
});

}  // namespace
}  // namespace demograph

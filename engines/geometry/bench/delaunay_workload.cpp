/*
 * Measures building a Delaunay mesh and counting its triangles, over the run's points and over a
 * regular lattice, with the points prepared before `measure` starts.
 */
#include <vector>

#include "engines/geometry/mesh/delaunay.h"
#include "harness/workload.h"

namespace {

const harness::Workload delaunay("delaunay", {"100k", "1m", "5m"}, "10k", [](harness::Run& run) {
    std::vector<geometry::Point2> points;
    for (const harness::BenchPoint& point : run.points()) points.push_back({point.x, point.y});
    run.measure([&] { return static_cast<double>(geometry::DelaunayMesh(points).triangles().size()); });
});

/// Every cell of a lattice is a tie of four points on one circle.
const harness::Workload lattice("delaunay-lattice", {"1000"}, "100", [](harness::Run& run) {
    // The size is the side of the square, so 1000 means a million points.
    std::vector<geometry::Point2> points;
    for (std::size_t row = 0; row < run.size(); ++row) {
        for (std::size_t column = 0; column < run.size(); ++column) {
            // Multiples of 0.1 are rounded at these offsets, so ties may be only nearly exact.
            points.push_back({512'000 + 0.1 * static_cast<double>(column), 5'123'000 + 0.1 * static_cast<double>(row)});
        }
    }
    run.measure([&] { return static_cast<double>(geometry::DelaunayMesh(points).triangles().size()); });
});

}  // namespace

// Every workload but slope-aspect runs from file to file. That one is the arithmetic alone, on heights in memory as
// its peers have them; slope-files is the whole operation.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "gridfile/tests/test_grids.h"
#include "harness/workload.h"
#include "platform/parallel.h"
#include "spatial/terrain/slope_kernel.h"
#include "spatial/vkSpatial.h"
#include "tables/tests/sample_tables.h"

namespace spatial {
namespace {

using gridfile::throwIfFailed;
using harness::benchExtent;
using harness::Run;
using harness::Workload;

constexpr const char* projected = R"(CoordSys Earth Projection 8, 104, "m", 9, 0, 0.9996, 500000, 0)";
/// The same on another datum.
constexpr const char* projectedElsewhere = R"(CoordSys Earth Projection 8, 112, "m", 9, 0, 0.9996, 500000, 0)";
constexpr double west = 600'000;
constexpr double south = 5'000'000;

double cellSizeOf(const Run& run) {
    return benchExtent / static_cast<double>(run.size());
}

gridfile::OpenGrid terrain(const Run& run, const std::string& name = "terrain.tab") {
    const int side = static_cast<int>(run.size());
    const auto lattice = gridfile::Lattice::fromCorner(west, south, cellSizeOf(run), side, side);
    return gridfile::OpenGrid(
        testgrids::makeGrid(run.folder().path(name), lattice, run.heights(), {.coordSys = projected}));
}

/// `perSide` x `perSide` wavy discs of 200 corners that fill the terrain.
std::string discs(const Run& run, int perSide) {
    constexpr int corners = 200;
    const double spacing = benchExtent / perSide;
    std::vector<tabrix::samples::ShapeRow> rows;
    for (int disc = 0; disc < perSide * perSide; ++disc) {
        tabrix::samples::Path ring;
        for (int corner = 0; corner < corners; ++corner) {
            const double angle = 2 * std::numbers::pi * corner / corners;
            const double radius = 0.5 + 0.05 * std::sin(12 * angle);
            ring.push_back({west + spacing * (disc % perSide + 0.5 + radius * std::cos(angle)),
                            south + spacing * (disc / perSide + 0.5 + radius * std::sin(angle))});
        }
        rows.push_back({tabrix::samples::Shape::region({ring}), 1.0 * disc});
    }
    return tabrix::samples::writeShapeTable(run.folder().path("discs.tab"), rows, projected);
}

/// Times an operation that makes a grid, each time where there was none.
void measureGrid(const Run& run, const std::function<LuErrorCode(const char* output)>& operation) {
    const std::string output = run.folder().path("result.tab");
    const auto work = [&] {
        throwIfFailed(operation(output.c_str()));
        return static_cast<double>(
            platform::File(gridfile::GridPathFromRasterTable(output), platform::OpenMode::Read).size());
    };
    run.measure(work, [&] {
        for (const std::string& name : run.folder().names()) {
            if (name.starts_with("result")) platform::removeFile(run.folder().path(name));
        }
    });
}

const Workload slopeAspect("slope-aspect", {"4000"}, "100", [](Run& run) {
    const std::size_t side = run.size();
    const std::vector<float> heights = run.heights();
    const auto scale = static_cast<float>(1 / cellSizeOf(run));
    std::vector<float> slopes(heights.size());
    std::vector<float> aspects(heights.size());
    const std::vector<float> beyond(side, NAN);
    run.measure([&] {
        platform::parallelFor(side, 32, [&](platform::Share share) {
            std::vector<float> east(side);
            std::vector<float> north(side);
            for (std::size_t row = share.begin; row < share.end; ++row) {
                const float* middle = &heights[row * side];
                hornGradients({row + 1 < side ? middle + side : beyond.data(), middle,
                               row > 0 ? middle - side : beyond.data(), static_cast<int>(side), scale, scale},
                              east.data(), north.data());
                slopeInDegrees(east, north.data(), &slopes[row * side]);
                aspectInDegrees(east, north.data(), &aspects[row * side]);
            }
        });
        const std::size_t probe = side * (side / 2) + 1234 % side;
        return double{slopes[probe]} + aspects[probe];
    });
});

const Workload slopeFiles("slope-files", {"4000"}, "100", [](Run& run) {
    const gridfile::OpenGrid ground = terrain(run);
    const std::string aspects = run.folder().path("result-aspect.tab");
    measureGrid(run, [&](const char* output) {
        return luCalcSlopeAspectVarA(ground.get(), output, aspects.c_str(), "", "", 0, 0, OutputSlope | OutputAspect,
                                     nullptr);
    });
});

const Workload viewshed("viewshed", {"4000"}, "100", [](Run& run) {
    const gridfile::OpenGrid ground = terrain(run);
    const int middle = ground.ncols() / 2;
    ViewPoint point{ViewshedSimple, 0, ground.lattice().x(middle), ground.lattice().y(middle), 50, 0.1, 0};
    ViewPoint* const address = &point;
    measureGrid(run, [&](const char* output) {
        return luViewShed(1, &address, ground.get(), output, "", CurvatureNone, nullptr);
    });
});

// The square root of (a * a + b) * 2.
const Workload calculator("calculator", {"4000"}, "100", [](Run& run) {
    const gridfile::OpenGrid a = terrain(run);
    const gridfile::OpenGrid b = terrain(run, "second.tab");
    double cells[] = {0, 0, 2, 0, 0, 0, 0};
    GridCalcStep root{&cells[5], nullptr, &cells[6], 0, 0, CalcSquareRoot, nullptr};
    GridCalcStep twice{&cells[4], &cells[2], &cells[5], 0, 0, CalcMultiply, &root};
    GridCalcStep sum{&cells[3], &cells[1], &cells[4], 0, b->gridId, CalcAdd, &twice};
    GridCalcStep square{&cells[0], &cells[0], &cells[3], a->gridId, a->gridId, CalcMultiply, &sum};
    measureGrid(run, [&](const char* output) { return luGridCalculator(&square, output, "", "", 65, nullptr); });
});

const Workload reprojection("reproject", {"4000"}, "100", [](Run& run) {
    const gridfile::OpenGrid ground = terrain(run);
    const double degrees = 1.1 / static_cast<double>(run.size());
    measureGrid(run, [&](const char* output) {
        return luReprojectGrid(ground.get(), output, tabrix::samples::longLatClause, degrees, nullptr);
    });
});

const Workload splice("splice", {"4000"}, "100", [](Run& run) {
    const gridfile::OpenGrid a = terrain(run);
    const gridfile::OpenGrid b = terrain(run, "second.tab");
    GridHeader* const grids[] = {a.get(), b.get()};
    measureGrid(run, [&](const char* output) { return luSpliceGrids(grids, 2, SpliceMean, output, nullptr); });
});

const Workload regionToGrid("region-to-grid", {"4000"}, "100", [](Run& run) {
    const std::string table = discs(run, static_cast<int>(run.size() / 50));
    measureGrid(run, [&](const char* output) {
        return luRegionToGridVarA({table.c_str(), 1, output, cellSizeOf(run), "", 1, 65, "", nullptr});
    });
});

const Workload regionStatistics("region-statistics", {"4000"}, "100", [](Run& run) {
    const gridfile::OpenGrid ground = terrain(run);
    const std::string table = discs(run, 1);
    run.measure([&] {
        RegionStatsRecord record{};
        throwIfFailed(luRegionStats(table.c_str(), 1, ground.get(), &record, nullptr));
        return record.median;
    });
});

const Workload regionInspection("region-inspection", {"4000"}, "100", [](Run& run) {
    const gridfile::OpenGrid ground = terrain(run);
    const std::string table = discs(run, static_cast<int>(run.size() / 50));
    GridHeader* const grid = ground.get();
    const std::int32_t column = 1;
    const std::uint16_t statistic = RegionMedian;
    run.measure([&] { return 1.0 * luRegionInspection(table.c_str(), &column, 1, &grid, 1, &statistic, nullptr); });
});

/// SIZE square parcels, three cells wide, on 4000 x 4000 cells of another datum.
const Workload parcelInspection("parcel-inspection", {"100k"}, "100", [](Run& run) {
    constexpr int side = 4000;
    constexpr double cell = benchExtent / side;
    const auto lattice = gridfile::Lattice::fromCorner(west, south, cell, side, side);
    const gridfile::OpenGrid grid(testgrids::makeGrid(run.folder().path("plane.tab"), lattice,
                                                      [](double x, double y) { return (x + y) / 1000; },
                                                      {.coordSys = projected}));
    std::vector<tabrix::samples::ShapeRow> rows;
    for (const harness::BenchPoint& point : run.points()) {
        const double x = west + point.x;
        const double y = south + point.y;
        rows.push_back(
            {tabrix::samples::Shape::region({tabrix::samples::rectangleRing(x, y, x + 3 * cell, y + 3 * cell)}), 0});
    }
    const std::string table =
        tabrix::samples::writeShapeTable(run.folder().path("parcels.tab"), rows, projectedElsewhere);
    GridHeader* const inspected = grid.get();
    const std::int32_t column = 1;
    const std::uint16_t statistic = RegionMean;
    run.measure([&] {
        throwIfFailed(luRegionInspection(table.c_str(), &column, 1, &inspected, 1, &statistic, nullptr));
        return static_cast<double>(rows.size());
    });
});

/// SIZE points, in no order, on 4000 x 4000 cells of another datum.
const Workload pointInspection("point-inspection", {"1m"}, "1k", [](Run& run) {
    constexpr int side = 4000;
    const auto lattice = gridfile::Lattice::fromCorner(west, south, benchExtent / side, side, side);
    const gridfile::OpenGrid grid(testgrids::makeGrid(run.folder().path("plane.tab"), lattice,
                                                      [](double x, double y) { return (x + y) / 1000; },
                                                      {.coordSys = projected}));
    std::vector<tabrix::samples::PointRow> rows;
    for (const harness::BenchPoint& point : run.points()) rows.push_back({west + point.x, south + point.y, 0});
    const std::string table =
        tabrix::samples::writePointTable(run.folder().path("points.tab"), rows, projectedElsewhere);
    run.measure([&] {
        const std::int32_t column = 1;
        GridHeader* const inspected = grid.get();
        throwIfFailed(luPointInspectionVarA(table.c_str(), &column, 1, &inspected, -9999, nullptr));
        return static_cast<double>(rows.size());
    });
});

}  // namespace
}  // namespace spatial

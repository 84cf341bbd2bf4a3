/*
 * Registers three benchmark workloads that turn a point file into a TIN file and then into a
 * linear grid, an Akima grid or a Voronoi table. They share one routine, which writes the points
 * before measuring and passes on two functions: the work itself and a clean-up of its results.
 * Only the finishing step differs, and it comes in as a callback that gets the TIN path and the
 * output path.
 */
#include <functional>
#include <string>

#include "engines/tin/luTIN.h"
#include "engines/tin/tin_file.h"
#include "harness/workload.h"
#include "platform/file.h"
#include "spatial/point_file.h"

// Each workload is the whole road that a user waits for, files included: point file, TIN file, grid or table.
namespace {

using gridfile::throwIfFailed;
using Finish = std::function<tin::LuErrorCode(const char* tinPath, const char* outputPath)>;

// Points that span the whole extent give a grid about 2000 cells wide, before any margin.
constexpr double cellSize = harness::benchExtent / 2000;

void measureRoad(harness::Run& run, const Finish& finish) {
    const std::string pointPath = run.folder().path("points.pnt");
    const std::string tinPath = run.folder().path("points.tri");
    const std::string outputPath = run.folder().path("output.tab");
    spatial::PointFileWriter writer(pointPath, {.coordSys = R"(CoordSys NonEarth Units "m")"});
    for (const auto [x, y, z] : run.points()) writer.add({x, y, static_cast<float>(z)});
    writer.finish();

    const auto work = [&] {
        constexpr double coincidentDistance = 0.01;
        throwIfFailed(tin::luGetTriangles(pointPath.c_str(), tinPath.c_str(), harness::benchExtent, coincidentDistance,
                                          tin::AggregationMethod::Average, nullptr));
        throwIfFailed(finish(tinPath.c_str(), outputPath.c_str()));
        // The result is the count in the finished TIN file's header, not the number of points
        // written.
        return static_cast<double>(tin::readTinHeader(tinPath).vertexCount);
    };
    run.measure(work, [&] {
        for (const std::string& name : run.folder().names()) {
            // The point file must stay, because the work reads it again but does not write it.
            // Going through the folder's names also catches files that the engine puts beside the
            // output under names not known here.
            if (run.folder().path(name) != pointPath) platform::removeFile(run.folder().path(name));
        }
    });
}

const harness::Workload linear("linear", {"100k", "1m"}, "2k", [](harness::Run& run) {
    measureRoad(run, [](const char* tinPath, const char* gridPath) {
        return tin::luCellTriLinearRun(tinPath, gridPath, cellSize, 0, "", nullptr);
    });
});

const harness::Workload cubic("cubic", {"100k"}, "2k", [](harness::Run& run) {
    measureRoad(run, [](const char* tinPath, const char* gridPath) {
        // With factor 2 and exponent 2 the farthest triangle of a vertex still counts (1 - 1/2)^2
        // = 1/4, before its area is taken into account.
        return tin::luCellTriAkimaRun(tinPath, gridPath, cellSize, 2, 2, 0, "", nullptr);
    });
});

const harness::Workload voronoi("voronoi", {"100k"}, "2k", [](harness::Run& run) {
    measureRoad(run, [](const char* tinPath, const char* tablePath) {
        const tin::RegionStyle style{};
        return tin::luVoronoi(tinPath, tablePath, "", tin::WidthMode::MeanSpacings, 1, 0, 0, 8, &style, "", 0, nullptr);
    });
});

}  // namespace

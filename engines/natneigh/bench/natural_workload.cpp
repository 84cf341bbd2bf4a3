#include <string>

#include "engines/natneigh/agg_point_file.h"
#include "engines/natneigh/luNatNeigh.h"
#include "harness/workload.h"
#include "platform/module.h"
#include "spatial/point_file.h"

// Each workload is the whole road that a user waits for, files included.
namespace {

using gridfile::throwIfFailed;
using namespace natneigh;

constexpr double cellSize = harness::benchExtent / 500;

std::string writePoints(const harness::Run& run) {
    const std::string path = run.folder().path("points.pnt");
    spatial::PointFileWriter writer(path, {.coordSys = R"(CoordSys NonEarth Units "m")"});
    for (const auto [x, y, z] : run.points()) writer.add({x, y, static_cast<float>(z)});
    writer.finish();
    return path;
}

double meanSpacing(const harness::Run& run) {
    return harness::benchExtent / std::sqrt(static_cast<double>(run.size()));
}

/// Aggregates within so many mean spacings, calls `finish` with the aggregated file, and keeps the input only.
void measureRoad(harness::Run& run, std::int16_t technique, double spacings, auto finish) {
    const std::string pointPath = writePoints(run);
    const std::string projectPath = run.folder().path("points.BAG");
    const auto work = [&] {
        throwIfFailed(luComplexAggregationVarA({.pointFile = pointPath.c_str(),
                                                .outputName = projectPath.c_str(),
                                                .technique = technique,
                                                .aggregationDistance = spacings * meanSpacing(run)}));
        const double pointCount = readAggHeader(projectPath).pointCount;
        finish(projectPath);
        return pointCount;
    };
    run.measure(work, [&] {
        for (const std::string& name : run.folder().names()) {
            if (run.folder().path(name) != pointPath) platform::removeFile(run.folder().path(name));
        }
    });
}

const harness::Workload natural("natural", {"100k", "1m"}, "2k", [](harness::Run& run) {
    const platform::Module api = platform::loadModule("luApi");
    const std::string gridPath = run.folder().path("grid.tab");
    measureRoad(run, Technique::ForwardStepping, 0, [&](const std::string& projectPath) {
        throwIfFailed(luNatNeigh({.projectFile = projectPath.c_str(),
                                  .gridFile = gridPath.c_str(),
                                  .hullMargin = meanSpacing(run) / 2,
                                  .cellSize = cellSize}));
    });
});

const harness::Workload stepping("aggregate-stepping", {"1m"}, "2k", [](harness::Run& run) {
    measureRoad(run, Technique::ForwardStepping, 1, [](const std::string&) {});
});

const harness::Workload clusters("aggregate-clusters", {"100k"}, "2k", [](harness::Run& run) {
    measureRoad(run, Technique::ClusterDensity, 1, [](const std::string&) {});
});

}  // namespace

#pragma once

#include <string>

#include "gridfile/VKGridApi.h"
#include "gridfile/open_grid.h"
#include "harness/workload.h"
#include "platform/file.h"
#include "platform/path.h"
#include "spatial/point_file.h"

/// What the benchmarks of the estimators and of kriging share.
namespace estimators {

/// Writes the run's points as a point file, and returns its path.
inline std::string writeBenchPoints(const harness::Run& run) {
    const std::string path = run.folder().path("points.tmp");
    spatial::PointFileWriter writer(path, {.coordSys = "CoordSys NonEarth Units \"m\" Bounds (-1e6, -1e6) (1e6, 1e6)"});
    for (const harness::BenchPoint& point : run.points()) writer.add({point.x, point.y, static_cast<float>(point.z)});
    writer.finish();
    return path;
}

/// Replacing a grid would wait for the disk.
inline void removeGrid(const std::string& tablePath) {
    platform::removeFile(tablePath);
    platform::removeFile(platform::replaceExtension(tablePath, ".grd"));
}

inline double middleValueOf(const std::string& tablePath) {
    const gridfile::OpenGrid grid(tablePath);
    float value = 0;
    gridfile::luReadGRDRow(grid.get(), grid->nrows / 2, grid->ncols / 2, 1, &value);
    return value;
}

}  // namespace estimators

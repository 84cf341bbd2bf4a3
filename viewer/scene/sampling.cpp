#include "viewer/scene/sampling.h"

#include <algorithm>
#include <cmath>

#include "viewer/scene/camera.h"

namespace viewer {
namespace {

/// So many columns and rows that even where the grid comes closest to the eye each pixel gets two nodes.
int stepOfScreen(const Scene& scene, const CTsGrid& grid) {
    constexpr double nodesPerPixel = 2;
    const double pixel = distanceToGrids(scene) * slopePerPixel(scene.Properties, scene.Properties.BitmapHeight);
    const double step = pixel / std::sqrt(nodesPerPixel) / grid.GetCellSize().dx;
    return static_cast<int>(std::clamp<double>(step, 1, std::max(grid.Columns, grid.Rows)));
}

}  // namespace

Sampling samplingOf(const Scene& scene, const CTsGrid& grid, Detail detail) {
    constexpr double draftNodes = 256 * 256;
    if (detail == Detail::Preview) {
        const auto step = [](int count, int wanted) { return std::max(count / std::max(wanted, 1), 1); };
        return {step(grid.Rows, grid.PreviewRows), step(grid.Columns, grid.PreviewColumns)};
    }
    if (detail == Detail::Screen) {
        const int step = stepOfScreen(scene, grid);
        return {step, step};
    }
    const double nodes = static_cast<double>(grid.clipColumns()) * grid.clipRows();
    if (detail == Detail::Full || nodes <= draftNodes) return {};
    const int step = static_cast<int>(std::ceil(std::sqrt(nodes / draftNodes)));
    return {step, step};
}

bool lacksNodes(const Scene& scene, Detail detail, Detail other) {
    return std::ranges::any_of(scene.Grids, [&](const auto& grid) {
        const Sampling drawn = samplingOf(scene, *grid, detail);
        const Sampling wanted = samplingOf(scene, *grid, other);
        return grid->Visible && (drawn.rowStep > wanted.rowStep || drawn.columnStep > wanted.columnStep);
    });
}

std::vector<int> sampled(int start, int end, int step) {
    std::vector<int> indexes;
    for (int index = start; index < end - 1; index += step) indexes.push_back(index);
    if (start < end) indexes.push_back(end - 1);
    return indexes;
}

}  // namespace viewer

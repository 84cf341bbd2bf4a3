#include "viewer/scene/scene.h"

#include <algorithm>
#include <numeric>

namespace viewer {

std::vector<int> Scene::ComputeDrawOrder() const {
    // Levels that are nearly equal keep their order. That is no ordering which a sort could be given.
    constexpr double tolerance = 1e-7;
    const auto level = [this](int index) { return Grids[index]->Height + Grids[index]->SkirtHeight; };
    std::vector<int> order(Grids.size());
    std::iota(order.begin(), order.end(), 0);
    for (auto next = order.begin(); next != order.end(); ++next) {
        auto lowest = next;
        for (auto other = next + 1; other != order.end(); ++other) {
            if (level(*other) + tolerance < level(*lowest)) lowest = other;
        }
        std::rotate(next, lowest, lowest + 1);
    }
    return order;
}

bool Scene::IsNearMasterGrid(const CTsGrid& grid) const {
    const CTsGrid* first = master();
    if (!first) return false;
    const double width = first->MaxX - first->MinX;
    const double height = first->MaxY - first->MinY;
    return grid.MaxX >= first->MinX - width && grid.MinX <= first->MaxX + width && grid.MaxY >= first->MinY - height &&
           grid.MinY <= first->MaxY + height;
}

void Scene::place(CTsGrid& grid) const {
    constexpr double masterSize = 3;
    if (const CTsGrid* first = master()) {
        const double scaleX = (first->ModelMaxX - first->ModelMinX) / (first->MaxX - first->MinX);
        const double scaleY = (first->ModelMaxY - first->ModelMinY) / (first->MaxY - first->MinY);
        const Vec3 offset = grid.WorldCentre() - first->WorldCentre();
        grid.SetModelExtents(scaleX * (grid.MaxX - grid.MinX), scaleX * offset.x, scaleY * offset.y);
    } else {
        grid.SetModelExtents(masterSize, 0, 0);
    }
    grid.UpdateScales();
}

void Scene::ClearBackdrop() {
    Properties.BackdropImage = false;
    Properties.BackdropImageFileName.clear();
    BackdropPixels = {};
}

}  // namespace viewer

#pragma once

#include <memory>
#include <vector>

#include "viewer/scene/grid_layer.h"
#include "viewer/scene/rgba_image.h"
#include "viewer/scene/scene_properties.h"

namespace viewer {

/// All that a picture is made from. It knows nothing of windows or OpenGL.
struct Scene {
    /// The grid of that index; null when there is none.
    CTsGrid* GetGrid(int index) { return hasGrid(index) ? Grids[index].get() : nullptr; }
    const CTsGrid* GetGrid(int index) const { return hasGrid(index) ? Grids[index].get() : nullptr; }
    bool hasGrid(int index) const { return index >= 0 && index < std::ssize(Grids); }

    /// The first grid, which fixes model space and the coordinate system; null in an empty scene.
    const CTsGrid* master() const { return GetGrid(0); }

    /// The indexes of all grids, the lowest first, so that a transparent grid shows what lies below it.
    std::vector<int> ComputeDrawOrder() const;

    /// Whether the grid reaches into the master's extent grown by its own width and height on every side.
    bool IsNearMasterGrid(const CTsGrid& grid) const;

    /// Gives a grid its place in model space: that of the master in an empty scene, else one beside the master.
    void place(CTsGrid& grid) const;

    void ClearBackdrop();

    std::vector<std::unique_ptr<CTsGrid>> Grids;
    CTsProperties Properties;
    RgbaImage BackdropPixels;  ///< its sides are powers of two
};

}  // namespace viewer

#pragma once

#include <vector>

#include "viewer/scene/scene.h"

namespace viewer {

/// A grid of the scene, or one of its drapes.
struct Layer {
    int grid = -1;
    int drape = -1;  ///< negative for the grid itself

    bool isGrid() const { return grid >= 0 && drape < 0; }
    bool isDrape() const { return drape >= 0; }
    bool operator==(const Layer&) const = default;
};

/// All that the user can set in a scene, to be put back later. Layers that were loaded meanwhile stay.
class SceneSnapshot {
public:
    explicit SceneSnapshot(const Scene& scene);

    /// To be called for each layer that is taken out of the scene, so that no other gets its settings.
    void forget(Layer layer);

    void restore(Scene& scene) const;

private:
    struct Grid {
        GridSettings settings;
        std::vector<DrapeSettings> drapes;
    };

    CTsProperties properties_;
    RgbaImage backdrop_;
    std::vector<Grid> grids_;
};

}  // namespace viewer

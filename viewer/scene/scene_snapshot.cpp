/*
 * Copies a scene's properties, its backdrop and the settings part of its grids and drapes, and
 * writes them back later. Layers are matched by position alone, so forget has to mirror each
 * removal from the scene before restore runs; otherwise at() throws or settings reach the wrong
 * layer.
 */
#include "viewer/scene/scene_snapshot.h"

namespace viewer {

SceneSnapshot::SceneSnapshot(const Scene& scene) : properties_(scene.Properties), backdrop_(scene.BackdropPixels) {
    for (const auto& grid : scene.Grids) grids_.push_back({*grid, {grid->Drapes.begin(), grid->Drapes.end()}});
}

void SceneSnapshot::forget(Layer layer) {
    if (layer.grid < 0 || layer.grid >= std::ssize(grids_)) return;
    Grid& grid = grids_[layer.grid];
    if (layer.isGrid()) {
        grids_.erase(grids_.begin() + layer.grid);
    } else if (layer.drape < std::ssize(grid.drapes)) {
        grid.drapes.erase(grid.drapes.begin() + layer.drape);
        grid.settings.closeGapOfDrape(layer.drape);
    }
}

void SceneSnapshot::restore(Scene& scene) const {
    scene.Properties = properties_;
    scene.BackdropPixels = backdrop_;
    for (std::size_t index = 0; index < grids_.size(); ++index) {
        const Grid& saved = grids_[index];
        CTsGrid& grid = *scene.Grids.at(index);
        static_cast<GridSettings&>(grid) = saved.settings;
        // Drapes beyond the saved ones stay hidden; the loop below overwrites the settings of the
        // others.
        for (CTsDrape& drape : grid.Drapes) drape.Visible = false;
        for (std::size_t drape = 0; drape < saved.drapes.size(); ++drape) {
            static_cast<DrapeSettings&>(grid.Drapes.at(drape)) = saved.drapes[drape];
        }
    }
}

}  // namespace viewer

#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "viewer/rendering/colour_ramp.h"
#include "viewer/rendering/drape_tiles.h"
#include "viewer/rendering/surface_mesh.h"
#include "viewer/scene/scene.h"

namespace viewer {

/// Draws a scene into the current OpenGL context, which SetupScene has prepared: at once, or in pieces of some
/// milliseconds between which a window can see to its user.
///
///     renderer.begin(scene, Detail::Full);
///     while (renderer.drawNextBand()) showProgress(renderer.shareDone());
///
/// A rendering may be dropped at any point, and must be when the scene changes. Grids without colour stops get their
/// default ones.
class SceneRenderer {
public:
    void RenderScene(Scene& scene, Detail detail);

    /// Clears the picture and draws the backdrop.
    void begin(Scene& scene, Detail detail);
    /// Draws the next piece; false when nothing was left to draw.
    bool drawNextBand();
    /// How much has been drawn, from 0 to 1.
    double shareDone() const;

private:
    bool beginNextMesh();
    void beginGrid(CTsGrid& grid);
    std::size_t meshCount() const { return drape_ ? drape_->tiles().size() : 1; }

    const Scene* scene_ = nullptr;
    Detail detail_ = Detail::Full;
    RgbaColour noDataColour_;
    std::vector<CTsGrid*> waiting_;  ///< the next is the last
    double totalRows_ = 0;
    double rowsBegun_ = 0;

    const CTsGrid* grid_ = nullptr;
    std::optional<DrapeTiles> drape_;
    std::size_t meshesBegun_ = 0;
    std::optional<SurfaceMesh> mesh_;

    ColourTable colours_;
    MeshBand band_;
};

}  // namespace viewer

#include "viewer/rendering/scene_renderer.h"

#include <GL/gl.h>

#include <algorithm>

#include "viewer/rendering/backdrop.h"

namespace viewer {
namespace {

void loadTile(const RgbaImage& texture, Detail detail) {
    const GLint filter = detail == Detail::Preview ? GL_NEAREST : GL_LINEAR;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, GL_MODULATE);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, texture.width, texture.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 texture.pixels.data());
}

/// The rim is part of the texture, since not every OpenGL keeps a texture's border: 0 to 1 must lie inside it.
void textureInsideRim(const MeshVertex& first) {
    constexpr double rim = 1.0 / tileTextureSide;
    glEnable(GL_TEXTURE_2D);
    glEnableClientState(GL_TEXTURE_COORD_ARRAY);
    glTexCoordPointer(2, GL_FLOAT, sizeof first, &first.texture);
    glTranslated(rim, rim, 0);
    glScaled(tileSide * rim, tileSide * rim, 1);
}

/// Leaves the context's state as it found it.
void DrawMesh(const MeshBand& band, const CTsGrid& grid) {
    glPushAttrib(GL_ENABLE_BIT | GL_LIGHTING_BIT | GL_COLOR_BUFFER_BIT | GL_TRANSFORM_BIT);
    glPushClientAttrib(GL_CLIENT_VERTEX_ARRAY_BIT);
    glMatrixMode(GL_TEXTURE);

    if (!grid.DrawUnderside) glEnable(GL_CULL_FACE);
    if (grid.Alpha < 1 || grid.shownDrape()) {
        glEnable(GL_BLEND);
        glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_FALSE);  // the picture itself stays opaque
    }
    glColorMaterial(GL_FRONT, GL_AMBIENT_AND_DIFFUSE);
    glEnable(GL_COLOR_MATERIAL);

    const MeshVertex& first = band.vertices.front();
    for (const GLenum array : {GL_VERTEX_ARRAY, GL_NORMAL_ARRAY, GL_COLOR_ARRAY}) glEnableClientState(array);
    glVertexPointer(3, GL_FLOAT, sizeof first, &first.position);
    glNormalPointer(GL_FLOAT, sizeof first, &first.normal);
    glColorPointer(4, GL_FLOAT, sizeof first, &first.colour);
    if (grid.shownDrape()) textureInsideRim(first);
    const auto draw = [&band](const MeshBand::Run& run) {
        glDrawElements(GL_TRIANGLE_STRIP, static_cast<GLsizei>(run.count), GL_UNSIGNED_INT, &band.indexes[run.first]);
    };
    std::ranges::for_each(band.runs, draw);
    glShadeModel(GL_SMOOTH);
    std::ranges::for_each(band.walls, draw);

    glLoadIdentity();
    glPopClientAttrib();
    glPopAttrib();
}

}  // namespace

void SceneRenderer::RenderScene(Scene& scene, Detail detail) {
    begin(scene, detail);
    while (drawNextBand()) continue;
}

void SceneRenderer::begin(Scene& scene, Detail detail) {
    scene_ = &scene;
    detail_ = detail;
    noDataColour_ = scene.Properties.NoDataColor;
    grid_ = nullptr;
    mesh_.reset();
    waiting_.clear();
    totalRows_ = rowsBegun_ = 0;
    for (const int index : scene.ComputeDrawOrder()) {
        CTsGrid* grid = scene.GetGrid(index);
        if (!grid->Visible) continue;
        waiting_.insert(waiting_.begin(), grid);
        totalRows_ += grid->clipRows();
    }

    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    if (scene.Properties.BackdropImage) DrawBackdrop(scene, detail == Detail::Preview);
}

bool SceneRenderer::drawNextBand() {
    while (!mesh_ || mesh_->atEnd()) {
        if (!beginNextMesh()) return false;
    }
    mesh_->buildNextBand(band_);
    DrawMesh(band_, *grid_);
    return true;
}

double SceneRenderer::shareDone() const {
    if (!mesh_ || totalRows_ == 0) return 0;
    const double ofGrid =
        (static_cast<double>(meshesBegun_ - 1) + mesh_->shareDone()) / static_cast<double>(meshCount());
    return (rowsBegun_ - (1 - ofGrid) * grid_->clipRows()) / totalRows_;
}

bool SceneRenderer::beginNextMesh() {
    while (!grid_ || meshesBegun_ == meshCount()) {
        if (waiting_.empty()) return false;
        beginGrid(*waiting_.back());
        waiting_.pop_back();
    }
    MeshPatch patch = clipWindowOf(*grid_);
    if (drape_) {
        const DrapeTiles::Tile& tile = drape_->tiles()[meshesBegun_];
        loadTile(drape_->textureOf(tile), detail_);
        patch = tile.patch;
    }
    mesh_.emplace(*grid_, patch, samplingOf(*scene_, *grid_, detail_), colours_, noDataColour_);
    ++meshesBegun_;
    return true;
}

void SceneRenderer::beginGrid(CTsGrid& grid) {
    BuildDefaultColourStops(grid);
    colours_.BuildColourTable(grid);
    grid_ = &grid;
    rowsBegun_ += grid.clipRows();
    meshesBegun_ = 0;
    mesh_.reset();
    drape_.reset();
    if (const CTsDrape* drape = grid.shownDrape()) {
        drape_.emplace(grid, detail_ == Detail::Preview ? drape->previewPixels() : drape->Pixels);
    }
}

}  // namespace viewer

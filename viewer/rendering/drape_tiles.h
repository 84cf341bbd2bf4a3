// A drape cut into textures that every OpenGL can hold, each with the piece of the grid that it covers.
#pragma once

#include <vector>

#include "viewer/rendering/surface_mesh.h"
#include "viewer/scene/grid_layer.h"
#include "viewer/scene/rgba_image.h"

namespace viewer {

constexpr int tileSide = 512;
/// A texture's side: a tile with a rim of the neighbouring pixels, so that filtering shows no seam between tiles.
constexpr int tileTextureSide = tileSide + 2;

/// Pixels of a picture, ends not included; y counts from the bottom.
struct PixelWindow {
    int x0 = 0;
    int y0 = 0;
    int x1 = 0;
    int y1 = 0;

    bool operator==(const PixelWindow&) const = default;
};

/// Cuts out a texture: the window's northern row becomes row 1, its western column column 1. All around lie the
/// picture's further pixels, or those of its edge once more.
RgbaImage ExtractTile(const RgbaImage& picture, const PixelWindow& window);

/// The tiles of one drape over one grid. It borrows the picture.
class DrapeTiles {
public:
    struct Tile {
        MeshPatch patch;
        PixelWindow pixels;
    };

    DrapeTiles(const CTsGrid& grid, const RgbaImage& picture);

    /// The tiles within the grid's clip window. Neighbours share a row or column of nodes.
    const std::vector<Tile>& tiles() const { return tiles_; }
    RgbaImage textureOf(const Tile& tile) const { return ExtractTile(picture(), tile.pixels); }

private:
    const RgbaImage& picture() const { return reduced_.empty() ? original_ : reduced_; }

    const RgbaImage& original_;
    RgbaImage reduced_;  ///< of a picture so fine that a tile would not reach from one node to the next
    std::vector<Tile> tiles_;
};

}  // namespace viewer

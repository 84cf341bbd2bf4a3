/*
 * Divides a drape's picture into tiles and finds the nodes of the grid under each. The constructor
 * first halves a picture that is too fine, then lets stretchesOf() work out columns and rows
 * separately and combines the two lists. ExtractTile() later cuts the pixels of a tile, with a
 * rim, from the same picture, which must outlive the DrapeTiles.
 */
#include "viewer/rendering/drape_tiles.h"

#include <algorithm>
#include <cmath>

namespace viewer {
namespace {

// With at most 256 pixels to a cell, a full tile of 512 spans two cells or more.
constexpr int mostPixelsPerCell = tileSide / 2;

/// What a tile covers along the columns, or along the rows from the north.
struct Stretch {
    int firstNode;
    int endNode;
    int firstPixel;
    int endPixel;
    double shareOfTile;
};

std::vector<Stretch> stretchesOf(int nodes, int pixels, int clipStart, int clipEnd) {
    // For 100 nodes and 1000 pixels, the first tile reaches to 51.2 and takes nodes 0 to 51. The
    // second begins at node 51 too, so that the surfaces meet.
    const auto nodeAt = [&](int pixel) { return static_cast<double>(pixel) * nodes / pixels; };
    const auto pixelAt = [&](double node) { return static_cast<int>(std::lround(node / nodes * pixels)); };
    std::vector<Stretch> stretches;
    for (int pixel = 0; pixel < pixels; pixel += tileSide) {
        const double from = std::max<double>(nodeAt(pixel), clipStart);
        const double to = std::min<double>(nodeAt(pixel + tileSide), clipEnd);
        const Stretch stretch{static_cast<int>(from), std::min(static_cast<int>(to) + 1, clipEnd), pixelAt(from),
                              pixelAt(to), (to - from) / nodeAt(tileSide)};
        // A surface needs two nodes in each direction, so a narrower strip left by the clip window
        // gets no tile.
        if (from < to && stretch.endNode - stretch.firstNode >= 2) stretches.push_back(stretch);
    }
    return stretches;
}

}  // namespace

RgbaImage ExtractTile(const RgbaImage& picture, const PixelWindow& window) {
    RgbaImage texture(tileTextureSide, tileTextureSide);
    for (int row = 0; row < tileTextureSide; ++row) {
        // y1 is not part of the window, so row 0 is the rim above it and row 1 its northern row.
        // The clamp repeats the edge of the picture.
        const int y = std::clamp(window.y1 - row, 0, picture.height - 1);
        for (int column = 0; column < tileTextureSide; ++column) {
            texture.at(column, row) = picture.at(std::clamp(window.x0 - 1 + column, 0, picture.width - 1), y);
        }
    }
    return texture;
}

DrapeTiles::DrapeTiles(const CTsGrid& grid, const RgbaImage& drapePicture) : original_(drapePicture) {
    // picture() turns to the reduced copy once there is one, so the tests look at the newest size.
    // Over 2 columns, a width of 2048 is halved twice, to 512.
    const auto isTooWide = [&] { return picture().width > mostPixelsPerCell * grid.Columns; };
    const auto isTooHigh = [&] { return picture().height > mostPixelsPerCell * grid.Rows; };
    while (isTooWide() || isTooHigh()) reduced_ = halved(picture(), isTooWide(), isTooHigh());

    const int height = picture().height;
    const std::vector<Stretch> columns =
        stretchesOf(grid.Columns, picture().width, grid.MinClipExtentX, grid.MaxClipExtentX);
    for (const Stretch& down : stretchesOf(grid.Rows, height, grid.MinClipExtentY, grid.MaxClipExtentY)) {
        for (const Stretch& across : columns) {
            // Rows count from the north but pixel windows from the bottom, so the ends change
            // places: in a height of 1000, rows 0 to 512 become y 488 to 1000.
            tiles_.push_back(
                {{down.firstNode, across.firstNode, down.endNode, across.endNode, across.shareOfTile, down.shareOfTile},
                 {across.firstPixel, height - down.endPixel, across.endPixel, height - down.firstPixel}});
        }
    }
}

}  // namespace viewer

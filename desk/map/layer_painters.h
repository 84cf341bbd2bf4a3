// The three kinds of thing on a map, each drawn over what a 32-bit picture of the viewport's size holds already.
// `selected` has a flag for each row number, or is empty.
#pragma once

#include <QImage>
#include <optional>
#include <vector>

#include "desk/map/scene.h"
#include "desk/map/viewport.h"

namespace desk {

/// The colour of selected objects, one that colour ramps hardly ever have.
constexpr std::uint32_t selectionColour = 0xF012BE;

/// Draws a raster, reading no more cells than the picture has pixels. Throws HostError when they cannot be read.
void paintRaster(QImage& picture, const Viewport& view, const CoordSys& system, Raster& raster);
/// The colour of a raster at a place of the map, be it the transparent one; none beside the raster, and where its cells
/// cannot be read.
std::optional<QRgb> colourAt(Point place, const CoordSys& system, Raster& raster);

/// What is drawn of a layer's figures beside their lines.
struct FigureDress {
    bool hasFills = true;
    bool hasArrows = false;
    bool hasCasing = false;  ///< a thin dark edge, without which contours vanish in the colours of their own grid
};

void paintFigures(QImage& picture, const Viewport& view, const Scene& scene, const std::vector<bool>& selected,
                  FigureDress dress);

/// Draws the point symbols. Where they would crowd each other out they get smaller, down to single pixels, which
/// keeps the pattern of the points to be seen, and the work in proportion to the picture.
void paintMarks(QImage& picture, const Viewport& view, const Scene& scene, const std::vector<bool>& selected);

}  // namespace desk

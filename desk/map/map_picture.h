#pragma once

#include <QImage>
#include <string>
#include <vector>

#include "desk/map/map.h"

namespace desk {

struct MapPicture {
    QImage image;
    /// Why layers are missing from it.
    std::vector<std::string> faults;
    /// Which layers show something else than their legends tell.
    std::vector<std::string> notices;
};

/// For the start of a program that draws many maps: has the process keep the memory of freed pictures. Taking it anew
/// from the system for each picture costs more than all the drawing.
void keepPictureMemory();

/// Draws the visible layers on white. `selection` may be null.
MapPicture drawMap(const Map& map, const Viewport& view, const TableRef& selection = nullptr);

/// The map's page as a picture of exactly `size`. Throws when a layer cannot be drawn.
QImage drawPage(const Map& map, QSize size);

/// Writes a picture in a format such as "PNG" or "BMP"; by default in that of the path's extension. Throws, and leaves
/// no file, when it cannot be written.
void savePictureFile(const QImage& picture, const std::string& path, std::string format = {});

}  // namespace desk

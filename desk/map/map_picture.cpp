#include "desk/map/map_picture.h"

#include <malloc.h>

#include <QBuffer>

#include "desk/data/host_error.h"
#include "desk/map/layer_painters.h"
#include "platform/file.h"
#include "platform/path.h"

namespace desk {
namespace {

void drawLayer(QImage& image, const Layer& layer, const CoordSys& system, const Viewport& view,
               const TableRef& selection, bool isOverRaster) {
    if (Raster* raster = layer.table()->raster()) return paintRaster(image, view, system, *raster);
    const Scene& scene = layer.sceneIn(system);
    const std::vector<bool> selected = selectedRowsOf(layer.table(), selection);
    paintFigures(image, view, scene, selected, {.hasArrows = layer.showsArrows, .hasCasing = isOverRaster});
    paintMarks(image, view, scene, selected);
}

}  // namespace

void keepPictureMemory() {
    constexpr int largestReusedBlock = 32 << 20;  // the most that the allocator allows
    mallopt(M_MMAP_THRESHOLD, largestReusedBlock);
    mallopt(M_TRIM_THRESHOLD, 4 * largestReusedBlock);
}

MapPicture drawMap(const Map& map, const Viewport& view, const TableRef& selection) {
    MapPicture picture{QImage(view.size, QImage::Format_RGB32), {}};
    if (picture.image.isNull()) return {{}, {"There is not enough memory for a picture of that size."}};
    picture.image.fill(Qt::white);
    bool isOverRaster = false;
    for (auto layer = map.layers.rbegin(); layer != map.layers.rend(); ++layer) {
        if (!layer->isVisible) continue;
        try {
            drawLayer(picture.image, *layer, map.system(), view, selection, isOverRaster);
            isOverRaster = isOverRaster || layer->table()->raster();
        } catch (const HostError& error) {
            picture.faults.emplace_back(error.what());
        }
    }
    return picture;
}

QImage drawPage(const Map& map, QSize size) {
    if (size.isEmpty()) throw HostError("A picture needs a width and a height above zero.");
    Viewport view = map.page();
    view = view.refined(double(size.width()) / view.size.width());
    view.size = size;
    MapPicture picture = drawMap(map, view);
    if (!picture.faults.empty()) throw HostError(picture.faults.front());
    return std::move(picture.image);
}

void savePictureFile(const QImage& picture, const std::string& path, std::string format) {
    if (format.empty()) format = platform::splitPath(path).extension.erase(0, 1);
    QBuffer bytes;
    if (format.empty() || !picture.save(&bytes, format.c_str())) {
        throw HostError("Pictures cannot be saved as " + inQuotes(format) + ". Use PNG, BMP or JPEG.");
    }
    platform::writeWholeFile(path, {bytes.data().constData(), static_cast<std::size_t>(bytes.size())});
}

}  // namespace desk

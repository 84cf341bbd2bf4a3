#include "platform/text.h"
#include "rasterhandler/classified_layer.h"
#include "rasterhandler/continuous_layer.h"
#include "rasterhandler/luGrid.h"
#include "rasterhandler/open_layers.h"

namespace rasterhandler {
namespace {

/// Runs a step for the host, which returns the layer's new status; a failure becomes the status and the result 0.
template <class Step>
int withStatus(RhlHostLayer& host, Step step) noexcept {
    try {
        host.status = step();
        return 1;
    } catch (const LayerError& error) {
        host.status = error.status();
    } catch (const std::bad_alloc&) {
        host.status = LayerStatus::NoMemory;
    } catch (...) {
        host.status = LayerStatus::CannotRead;
    }
    return 0;
}

gridfile::DisplayHandle handleOf(const RhlHostLayer& host) {
    return reinterpret_cast<gridfile::DisplayHandle>(host.handlerLayer);
}

std::unique_ptr<RhlLayer> makeLayer(const LayerFile& grid) {
    if (grid.header.type == gridfile::GridType::Classified) return std::make_unique<ClassifiedLayer>(grid);
    return std::make_unique<ContinuousLayer>(grid);
}

void dropLayer(RhlHostLayer& host) {
    removeLayer(handleOf(host));
    host.handlerLayer = nullptr;
    host.palette = host.furtherBlock = nullptr;
}

void openLayer(RhlHostLayer& host, const std::string& path) {
    if (path.size() >= sizeof host.path) throw LayerError(LayerStatus::CannotOpen);
    const LayerFile grid = LayerFile::open(path);

    // The host's record is complete before the grid file library hears of the layer and asks for a redraw.
    host.handlerLayer = &addLayer(makeLayer(grid));
    platform::copyText(host.path, path);
    host.width = grid.header.lattice.ncols;
    host.height = grid.header.lattice.nrows;
    host.pixelFormat = rgbPixels;
    host.palette = host.furtherBlock = nullptr;
    try {
        linkGrid(handleOf(host));
        // That library gives a grid without stops its own defaults; only without it are the cells counted here.
        auto* continuous = findLayerOf<ContinuousLayer>(handleOf(host));
        if (continuous && !continuous->hasInflections()) continuous->setInflections(defaultInflections(grid));
    } catch (...) {
        dropLayer(host);
        throw;
    }
}

/// Empty for a sound grid.
std::optional<std::string> refusalOf(const char* path) noexcept {
    try {
        LayerFile::open(path ? path : "").readClasses();
        return std::nullopt;
    } catch (const LayerError& error) {
        return error.what();
    } catch (...) {
        return "";
    }
}

}  // namespace

int RhlGetHandlerInfo(RhlHandlerInfo* info) {
    static constexpr RhlHandlerInfo own{1, "lugrid.RHL", "Kestova Lumatra Grid", 2, {"grd", "grc", "", ""}};
    if (!info) return 0;
    *info = own;
    return 1;
}

int RhlCanOpenFile(const char* path) {
    return !refusalOf(path);
}

std::string gridFaultText(const char* path) {
    return refusalOf(path).value_or("");
}

int RhlOpenLayer(RhlHostLayer* layer, const char* path, int /*mode*/) {
    if (!layer) return 0;
    layer->hostWord = 0;
    return withStatus(*layer, [&] {
        openLayer(*layer, path ? path : "");
        return LayerStatus::Ok;
    });
}

int RhlBeginRead(RhlHostLayer* layer, const RhlRect* destination, const RhlRect* source, double rowStep,
                 std::int32_t* pixelsPerRow) {
    if (!layer || !destination || !source || !pixelsPerRow) return 0;
    *pixelsPerRow = ReadGeometry::pixelsPerRow(*destination, *source);
    return withStatus(*layer, [&] {
        RhlLayer* open = findLayer(handleOf(*layer));
        if (!open) throw LayerError(LayerStatus::CannotOpen);
        return open->beginRead(*destination, *source, rowStep) ? LayerStatus::Ok : LayerStatus::CannotRead;
    });
}

int RhlReadRow(RhlHostLayer* layer, std::int32_t sourceRow, const std::uint8_t** pixels, std::uint16_t* flag) {
    static_assert(sizeof(gridfile::Rgb) == rgbPixels);
    RhlLayer* open = layer && pixels ? findLayer(handleOf(*layer)) : nullptr;
    if (!open) return 0;
    *pixels = reinterpret_cast<const std::uint8_t*>(open->readRow(sourceRow));
    if (flag) *flag = 0;
    return *pixels != nullptr;
}

int RhlEndRead(RhlHostLayer* layer) {
    if (!layer) return 0;
    if (RhlLayer* open = findLayer(handleOf(*layer))) open->endRead();
    layer->status = LayerStatus::Ok;
    return 1;
}

int RhlCloseLayer(RhlHostLayer* layer) {
    if (!layer || !layer->handlerLayer) return 1;
    return withStatus(*layer, [&] {
        dropLayer(*layer);
        return LayerStatus::Ok;
    });
}

LayerStatus RhlGetLayerStatus(const RhlHostLayer* layer) {
    return layer ? layer->status : LayerStatus::CannotOpen;
}

}  // namespace rasterhandler

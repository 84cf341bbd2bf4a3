// A layer as a host holds it: luGrid loaded by name and called by ordinal.
#pragma once

#include <cstring>
#include <string>
#include <vector>

#include "gridfile/format/colour.h"
#include "platform/module.h"
#include "rasterhandler/luGrid.h"

namespace rasterhandler {

class ShownLayer {
public:
    explicit ShownLayer(const std::string& path)
        : opened(handler.proc<decltype(RhlOpenLayer)>(hostEntry::openLayer)(&host, path.c_str(), 0) == 1) {}
    ShownLayer(const ShownLayer&) = delete;
    ShownLayer& operator=(const ShownLayer&) = delete;
    ~ShownLayer() { handler.proc<decltype(RhlCloseLayer)>(hostEntry::closeLayer)(&host); }

    gridfile::DisplayHandle handle() const { return reinterpret_cast<gridfile::DisplayHandle>(host.handlerLayer); }
    LayerStatus status() const { return handler.proc<decltype(RhlGetLayerStatus)>(hostEntry::getLayerStatus)(&host); }

    /// The pixels row after row; none when the read fails. `statusOfRead` is the status just before it was ended.
    std::vector<gridfile::Rgb> draw(int width, int height, const RhlRect& source) {
        const RhlRect destination{0, 0, width, height};
        const int rows = std::min(height, source.y1 - source.y0);
        const double step = rows > 0 ? double(source.y1 - source.y0) / rows : 0;
        std::int32_t columns = 0;
        const auto readRow = handler.proc<decltype(RhlReadRow)>(hostEntry::readRow);
        const int begun =
            handler.proc<decltype(RhlBeginRead)>(hostEntry::beginRead)(&host, &destination, &source, step, &columns);

        std::vector<gridfile::Rgb> picture(begun && columns > 0 ? std::size_t(rows) * columns : 0);
        for (int row = 0; row < rows && !picture.empty(); ++row) {
            const std::uint8_t* pixels = nullptr;
            std::uint16_t flag = 1;
            if (readRow(&host, source.y0 + int(row * step), &pixels, &flag) != 1 || flag != 0) return {};
            std::memcpy(static_cast<void*>(&picture[std::size_t(row) * columns]), pixels,
                        std::size_t(columns) * rgbPixels);
        }
        statusOfRead = status();
        handler.proc<decltype(RhlEndRead)>(hostEntry::endRead)(&host);
        return picture;
    }

    std::vector<gridfile::Rgb> draw() { return draw(host.width, host.height, {0, 0, host.width, host.height}); }

    platform::Module handler = platform::loadModule("luGrid.rhl");
    RhlHostLayer host{};
    bool opened;
    LayerStatus statusOfRead = LayerStatus::Ok;
};

}  // namespace rasterhandler

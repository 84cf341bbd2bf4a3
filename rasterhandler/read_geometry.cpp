#include "rasterhandler/read_geometry.h"

#include <algorithm>
#include <cmath>
#include <new>

#include "platform/system.h"

namespace rasterhandler {
namespace {

/// Pictures below this many pixels are made without asking how much memory is left.
constexpr double ordinaryPixels = 1e8;
constexpr double mostBytesPerPixel = 6;

std::int64_t widthOf(const RhlRect& rect) {
    return std::int64_t(rect.x1) - rect.x0;
}
std::int64_t heightOf(const RhlRect& rect) {
    return std::int64_t(rect.y1) - rect.y0;
}

}  // namespace

std::int32_t ReadGeometry::pixelsPerRow(const RhlRect& destination, const RhlRect& source) {
    if (heightOf(destination) <= 0 || heightOf(source) <= 0) return 0;
    return std::int32_t(std::clamp<std::int64_t>(std::min(widthOf(destination), widthOf(source)), 0, INT32_MAX));
}

ReadGeometry::ReadGeometry(const RhlRect& destination, const RhlRect& source, double rowStep,
                           const gridfile::Lattice& grid)
    : source_(source),
      gridRows_(grid.nrows),
      columns_(std::size_t(pixelsPerRow(destination, source))),
      rows_(columns_ == 0 ? 0 : std::size_t(std::min(heightOf(destination), heightOf(source)))) {
    if (columns_ == 0) return;
    const double pixels = double(columns_) * double(rows_);
    if (pixels > ordinaryPixels && pixels * mostBytesPerPixel > double(platform::availableMemory()))
        throw std::bad_alloc();

    if (heightOf(destination) < heightOf(source))
        rowStep_ = rowStep > 0 && std::isfinite(rowStep) ? rowStep : double(heightOf(source)) / double(rows_);

    const double columnStep = double(widthOf(source)) / double(columns_);
    for (std::size_t pixel = 0; pixel < columns_; ++pixel) {
        const std::int64_t column = source.x0 + std::int64_t(double(pixel) * columnStep);
        if (column < 0) continue;
        if (column >= grid.ncols) break;
        if (cellsOfPixels_.empty()) {
            firstPixel_ = pixel;
            firstColumn_ = int(column);
        }
        cellsOfPixels_.push_back(std::uint16_t(column - firstColumn_));
    }
}

std::optional<int> ReadGeometry::gridRow(std::size_t pixelRow) const {
    const double row = source_.y0 + std::floor(double(pixelRow) * rowStep_);
    if (row < 0 || row >= std::min(gridRows_, source_.y1) || cellsOfPixels_.empty()) return std::nullopt;
    return int(row);
}

std::size_t ReadGeometry::pixelRow(std::int32_t sourceRow) const {
    const double offset = double(sourceRow) - source_.y0;
    double row = std::floor((offset + 1) / rowStep_);
    if (std::floor(row * rowStep_) != offset) row -= 1;
    return std::size_t(std::clamp(row, 0.0, double(rows_ - 1)));
}

}  // namespace rasterhandler

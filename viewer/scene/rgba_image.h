#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace viewer {

struct RgbaPixel {
    std::uint8_t red = 0;
    std::uint8_t green = 0;
    std::uint8_t blue = 0;
    std::uint8_t alpha = 0;

    bool operator==(const RgbaPixel&) const = default;
};

/// A picture as OpenGL and bitmap files have it: the bottom row first.
struct RgbaImage {
    RgbaImage() = default;
    RgbaImage(int columns, int rows, RgbaPixel fill = {})
        : width(columns), height(rows), pixels(static_cast<std::size_t>(columns) * rows, fill) {}

    bool empty() const { return pixels.empty(); }
    RgbaPixel& at(int x, int y) { return pixels[static_cast<std::size_t>(y) * width + x]; }
    const RgbaPixel& at(int x, int y) const { return pixels[static_cast<std::size_t>(y) * width + x]; }

    bool operator==(const RgbaImage&) const = default;

    int width = 0;
    int height = 0;
    std::vector<RgbaPixel> pixels;
};

/// The picture at half its width, height or both; each pixel is the mean of those that it replaces.
RgbaImage halved(const RgbaImage& picture, bool inWidth, bool inHeight);

}  // namespace viewer

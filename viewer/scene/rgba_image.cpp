#include "viewer/scene/rgba_image.h"

namespace viewer {

RgbaImage halved(const RgbaImage& picture, bool inWidth, bool inHeight) {
    const int stepX = inWidth ? 2 : 1;
    const int stepY = inHeight ? 2 : 1;
    RgbaImage half(picture.width / stepX, picture.height / stepY);
    for (int y = 0; y < half.height; ++y) {
        for (int x = 0; x < half.width; ++x) {
            const int left = x * stepX;
            const int right = left + stepX - 1;
            const int bottom = y * stepY;
            const int top = bottom + stepY - 1;
            const auto mean = [&](std::uint8_t RgbaPixel::* channel) {
                const int sum = picture.at(left, bottom).*channel + picture.at(right, bottom).*channel +
                                picture.at(left, top).*channel + picture.at(right, top).*channel;
                return static_cast<std::uint8_t>((sum + 2) / 4);
            };
            half.at(x, y) = {mean(&RgbaPixel::red), mean(&RgbaPixel::green), mean(&RgbaPixel::blue),
                             mean(&RgbaPixel::alpha)};
        }
    }
    return half;
}

}  // namespace viewer

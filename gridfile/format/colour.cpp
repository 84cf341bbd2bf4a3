#include "gridfile/format/colour.h"

#include <algorithm>
#include <cmath>

#include "gridfile/format/vectorised.h"

namespace gridfile {
namespace {

/// Cut toward zero.
template <class Real>
std::uint8_t toByte(Real channel) {
    return static_cast<std::uint8_t>(channel > 0 ? std::min<Real>(channel, 255) : 0);
}

/// The colour whose channels are `mix` of the same channels of two others.
template <class Mix>
Rgb mixed(Rgb from, Rgb to, Mix mix) {
    return {toByte(mix(from.red, to.red)), toByte(mix(from.green, to.green)), toByte(mix(from.blue, to.blue))};
}

/// Lowering a colour's saturation moves each channel toward the largest one, lowering its value toward 0. Done so in
/// whole numbers, no rounding on the way through hue and back can cost a step.
LU_IN_LOOP std::uint32_t shaded(std::uint32_t colour, std::int8_t shade, ShadeLook look) {
    constexpr int neutral = ShadeLook{}.brightness;
    constexpr int plainContrast = ShadeLook{}.contrast;
    constexpr std::uint32_t fullLight = neutral * plainContrast;
    const int light = (look.brightness - neutral) * plainContrast + shade * look.contrast;

    const std::uint32_t red = colour & 0xFF;
    const std::uint32_t green = (colour >> 8) & 0xFF;
    const std::uint32_t blue = (colour >> 16) & 0xFF;
    const std::uint32_t share = std::min<std::uint32_t>(std::abs(light), fullLight);
    const std::uint32_t kept = fullLight - share;
    const std::uint32_t gained = light > 0 ? std::max(std::max(red, green), blue) * share : 0;
    return (red * kept + gained) / fullLight | (green * kept + gained) / fullLight << 8 |
           (blue * kept + gained) / fullLight << 16;
}

LU_VECTORISED void shadeRun(std::span<std::uint32_t> colours, const std::int8_t* __restrict shades, ShadeLook look) {
    for (std::size_t i = 0; i < colours.size(); ++i) colours[i] = shaded(colours[i], shades[i], look);
}

}  // namespace

Rgb linearColour(std::span<const ColourInflection> stops, double z) {
    if (stops.empty()) return {};
    if (!(z > stops.front().value)) return stops.front().colour();
    if (!(z < stops.back().value)) return stops.back().colour();

    const auto above = std::find_if(stops.begin() + 1, stops.end(), [z](const auto& stop) { return stop.value >= z; });
    if (above->value == z) return above->colour();
    const auto below = above - 1;
    const float distance = above->value - below->value;
    return mixed(below->colour(), above->colour(), [&](int from, int to) {
        const float slope = static_cast<float>(to - from) / distance;
        return from + slope * (z - below->value);
    });
}

Rgb displayColour(std::span<const ColourInflection> stops, float z) {
    if (stops.empty()) return {};
    const ColourInflection* below = nullptr;
    const ColourInflection* above = nullptr;
    float down = 0;
    float up = 0;
    for (const ColourInflection& stop : stops) {
        const float offset = stop.value - z;
        if (offset <= 0 && (below == nullptr || -offset <= down)) {
            below = &stop;
            down = -offset;
        }
        if (offset >= 0 && (above == nullptr || offset <= up)) {
            above = &stop;
            up = offset;
        }
    }
    if (above == nullptr) return stops.back().colour();
    if (below == nullptr) return above->colour();
    if (down == 0) return below->colour();

    const float swing = up > down ? down / up - 1 : 1 - up / down;
    const float weight = (swing + 1) / 2;
    return mixed(below->colour(), above->colour(),
                 [weight](float from, float to) { return from + weight * (to - from); });
}

Hsv rgbToHsv(Rgb colour) {
    const float red = colour.red;
    const float green = colour.green;
    const float blue = colour.blue;
    const float largest = std::max({red, green, blue});
    const float spread = largest - std::min({red, green, blue});
    if (spread == 0) return {0, 0, largest / 255};

    float sector = 4 + (red - green) / spread;
    if (red == largest) {
        sector = (green - blue) / spread;
    } else if (green == largest) {
        sector = 2 + (blue - red) / spread;
    }
    return {60 * (sector < 0 ? sector + 6 : sector), spread / largest, largest / 255};
}

UnitRgb hsvToRgb(Hsv colour) {
    const float top = colour.value;
    const float sectors = colour.hue > 0 && colour.hue < 360 ? colour.hue / 60 : 0;
    const int sector = static_cast<int>(sectors);
    const float change = (sectors - static_cast<float>(sector)) * colour.saturation * top;
    const float bottom = top - colour.saturation * top;
    const float falling = top - change;
    const float rising = bottom + change;
    switch (sector) {
        case 0: return {top, rising, bottom};
        case 1: return {falling, top, bottom};
        case 2: return {bottom, top, rising};
        case 3: return {bottom, falling, top};
        case 4: return {rising, bottom, top};
        default: return {top, bottom, falling};
    }
}

Rgb shadedColour(Rgb colour, std::int8_t shade, ShadeLook look) {
    return unpackColour(shaded(packColour(colour), shade, look));
}

void shadeColours(std::span<std::uint32_t> colours, const std::int8_t* shades, ShadeLook look) {
    shadeRun(colours, shades, look);
}

}  // namespace gridfile

#pragma once

#include <cstdint>
#include <span>

#include "platform/door.h"

namespace gridfile LU_DOOR {

struct Rgb {
    std::uint8_t red = 0;
    std::uint8_t green = 0;
    std::uint8_t blue = 0;

    bool operator==(const Rgb&) const = default;
};

/// A colour as one number, 0x00BBGGRR: the form of display rows, class colours and profiles.
constexpr std::uint32_t packColour(Rgb colour) {
    return static_cast<std::uint32_t>(colour.red | colour.green << 8 | colour.blue << 16);
}

constexpr Rgb unpackColour(std::uint32_t packed) {
    return {static_cast<std::uint8_t>(packed), static_cast<std::uint8_t>(packed >> 8),
            static_cast<std::uint8_t>(packed >> 16)};
}

/// A colour as the host's language has it, 0x00RRGGBB.
constexpr std::uint32_t packHostColour(Rgb colour) {
    return packColour({colour.blue, colour.green, colour.red});
}

constexpr Rgb unpackHostColour(std::uint32_t packed) {
    const Rgb mirrored = unpackColour(packed);
    return {mirrored.blue, mirrored.green, mirrored.red};
}

/// One stop of a continuous grid's colour ramp. Packed, because callers exchange arrays of 7-byte
/// records.
struct [[gnu::packed]] ColourInflection {
    float value;
    std::uint8_t red;
    std::uint8_t green;
    std::uint8_t blue;

    constexpr Rgb colour() const { return {red, green, blue}; }
    bool operator==(const ColourInflection&) const = default;
};

constexpr ColourInflection makeInflection(float value, Rgb colour) {
    return {value, colour.red, colour.green, colour.blue};
}

constexpr int maxInflections = 64;

/// The colour of legends and queries: linear between ascending stops, that of the first or last
/// stop beyond them; black without stops.
Rgb linearColour(std::span<const ColourInflection> stops, double z);

/// The colour of pictures: as linearColour at the stops, but flatter near them and steepest halfway.
Rgb displayColour(std::span<const ColourInflection> stops, float z);

/// Hue in degrees from 0 to below 360 (0 for greys), saturation and value from 0 to 1.
struct Hsv {
    float hue = 0;
    float saturation = 0;
    float value = 0;
};

/// Components from 0 to 1.
struct UnitRgb {
    float red = 0;
    float green = 0;
    float blue = 0;
};

Hsv rgbToHsv(Rgb colour);
UnitRgb hsvToRgb(Hsv colour);

/// How strongly a shade layer shows. The defaults hold for a grid that stores none.
struct ShadeLook {
    std::uint8_t brightness = 127;
    std::uint8_t contrast = 30;
};

/// The byte of a shade layer that stands for a null cell; others run from -127 to 127, 0 on flat ground.
constexpr std::int8_t nullShade = -128;

/// The colour paled where the ground faces the light and darkened where it faces away.
Rgb shadedColour(Rgb colour, std::int8_t shade, ShadeLook look);
/// The same for a run of packed colours, vectorised.
void shadeColours(std::span<std::uint32_t> colours, const std::int8_t* shades, ShadeLook look);

}  // namespace gridfile

#pragma once

#include <cstdint>

#include "gridfile/format/display_links.h"
#include "platform/door.h"

/// Lets the user edit the colour gradient and the relief shading of one continuous grid. The library holds one gradient
/// at a time: hand it in, have it edited, ask for its size, fetch it. All on the thread of the windows; 1 is success.
namespace colourpicker LU_DOOR {

using gridfile::tagLU_COLOURIP;

/// Replaces the gradient. `histogram` has a count for each of the 65536 value codes and must outlast the editing. A
/// refusal (no items, no histogram, a negative count, a range that is upside down) leaves the library without one.
/// Without `takeBackShading` the shading comes back as it went in. So does `mode`, of which more than 2 counts as 0.
int InputInitialColourGradientC(int count, const tagLU_COLOURIP* items, double zmin, double zmax,
                                const std::uint32_t* histogram, int takeBackShading, int reliefShading, double azimuth,
                                double inclination, std::uint8_t brightness, std::uint8_t contrast, int takeBackMode,
                                unsigned mode, const char* gridPath) noexcept;

/// Shows the "Grid Colour Tool". 0, and the gradient is as it was, when the user cancels.
int EditColourGradient() noexcept;

int GetColourGradientSize() noexcept;

/// `items` needs room for `GetColourGradientSize` stops. The other outputs may be null; those of the light are only
/// written while the shading is on.
int GetColourGradientC(tagLU_COLOURIP* items, int* reliefShading, double* azimuth, double* inclination,
                       std::uint8_t* brightness, std::uint8_t* contrast, unsigned* mode) noexcept;

struct EditIpsRecord {
    static constexpr std::uint32_t reliefShading = 0x1;
    static constexpr std::uint32_t takeBackShading = 0x2;
    static constexpr std::uint32_t takeBackMode = 0x4;

    std::uint16_t count;
    const gridfile::ColourInflection* inflections;
    double zmin;
    double zmax;
    std::uint8_t untouched[16];
    const std::uint32_t* histogram;
    std::uint32_t flags;
    double azimuth;
    double inclination;
    std::uint8_t brightness;
    std::uint8_t contrast;
    std::uint32_t mode;
    const char* gridPath;
};

/// All four steps in one call. After OK `inflections` points at stops of the library, which last until the next call.
int luEditIps(EditIpsRecord* record) noexcept;

}  // namespace colourpicker

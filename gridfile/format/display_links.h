#pragma once

#include <cstdint>

#include "gridfile/format/colour.h"
#include "platform/door.h"

// What lower libraries find at run time in higher ones: the modules' names, the entries' numbers or
// names, and their types. A caller does without when module or entry is not there.

namespace gridfile LU_DOOR {

struct GridHeader;

/// The raster handler's layer that shows a grid; 0 when none does.
using DisplayHandle = std::uintptr_t;

/// Bits of a layer's display mode: 0 plain colours, 2 shaded colours, 3 grey shade.
namespace layerMode {
constexpr std::uint32_t colourOff = 0x1;
constexpr std::uint32_t hillShade = 0x2;
}  // namespace layerMode

struct RhlDisplaySettings {
    static constexpr std::uint32_t applyInflections = 0x1;
    static constexpr std::uint32_t applyDisplayMode = 0x2;
    static constexpr std::uint32_t applyShadeParameters = 0x4;

    std::uint32_t apply;  ///< Which of the following count.
    std::uint8_t brightness;
    std::uint8_t contrast;
    std::uint16_t inflectionCount;
    const ColourInflection* inflections;
    std::uint32_t displayMode;  ///< Bits of layerMode
};

/// A colour stop as the colour picker exchanges it.
struct tagLU_COLOURIP {
    float value;           ///< A z value or a percentile
    std::uint32_t colour;  ///< 0x00BBGGRR
};

/// The raster handler's private entries, by ordinal. It is never loaded for them. 1 is success.
namespace handlerLink {

constexpr const char* module = "luGrid.rhl";

constexpr int setInflections = 120;
constexpr int setDisplayMode = 121;
constexpr int relinkLayers = 122;
constexpr int unlinkLayers = 123;
constexpr int setClassColor = 124;
constexpr int applyDisplaySettings = 125;
constexpr int setLayerOption = 126;

using SetInflections = int(DisplayHandle layer, std::uint16_t count, const ColourInflection* stops);
using SetDisplayMode = int(DisplayHandle layer, std::uint32_t mode);
using RelinkLayers = int();
using UnlinkLayers = int();
using SetClassColor = int(DisplayHandle layer, std::uint16_t classNumber, std::uint32_t colour);
using ApplyDisplaySettings = int(DisplayHandle layer, const RhlDisplaySettings* settings);
using SetLayerOption = int(DisplayHandle layer, std::uint32_t* words);

}  // namespace handlerLink

/// The colour picker's entries, exported under the names of these types. 1 is success.
namespace pickerLink {

constexpr const char* module = "luClrPick.dll";

/// Hands the picker a gradient. `histogram` has a count for each of the 65536 codes, and must outlast the editing.
using InputInitialColourGradientC = int(int count, const tagLU_COLOURIP* items, double zmin, double zmax,
                                        const std::uint32_t* histogram, int takeBackShading, int reliefShading,
                                        double azimuth, double inclination, std::uint8_t brightness,
                                        std::uint8_t contrast, int takeBackMode, unsigned mode, const char* gridPath);
using EditColourGradient = int();
using GetColourGradientSize = int();
using GetColourGradientC = int(tagLU_COLOURIP* items, int* reliefShading, double* azimuth, double* inclination,
                               std::uint8_t* brightness, std::uint8_t* contrast, unsigned* mode);

}  // namespace pickerLink

/// The user interface's entries, exported under the names of these types. It is never loaded for them.
namespace managerLink {

constexpr const char* module = "luGridMan.dll";

using luRefreshKv = int();
using luInitProgress = int(const char* text, int kind);
using luUpdateProgress = int(int percent);  ///< 0 when the user cancelled
using luUpdateProgressText = int(const char* text);
using luDestroyProgress = int();
using addGrid = int(GridHeader* grid);
using removeGrid = int(GridHeader* grid);
using luGetCurrentGrid = GridHeader*();
using LuDrawLegend = int();

}  // namespace managerLink

}  // namespace gridfile

/*
 * Gives callers from outside the module plain functions for the colour picker, along with the
 * class name of its control. Each function hands its arguments unchanged to its namesake in the
 * namespace colourpicker and returns that one's result, so behaviour is changed there and not
 * here.
 */
#include <type_traits>

#include "colourpicker/gradient_editor.h"
#include "colourpicker/luClrPick.h"
#include "platform/module.h"

using gridfile::tagLU_COLOURIP;

LU_MODULE{};

LU_EXPORT const char* const szColourControlClassName = colourpicker::SColourControl::className;

LU_EXPORT int InputInitialColourGradientC(int count, const tagLU_COLOURIP* items, double zmin, double zmax,
                                          const std::uint32_t* histogram, int takeBackShading, int reliefShading,
                                          double azimuth, double inclination, std::uint8_t brightness,
                                          std::uint8_t contrast, int takeBackMode, unsigned mode,
                                          const char* gridPath) {
    return colourpicker::InputInitialColourGradientC(count, items, zmin, zmax, histogram, takeBackShading,
                                                     reliefShading, azimuth, inclination, brightness, contrast,
                                                     takeBackMode, mode, gridPath);
}

LU_EXPORT int EditColourGradient() {
    return colourpicker::EditColourGradient();
}

LU_EXPORT int GetColourGradientSize() {
    return colourpicker::GetColourGradientSize();
}

LU_EXPORT int GetColourGradientC(tagLU_COLOURIP* items, int* reliefShading, double* azimuth, double* inclination,
                                 std::uint8_t* brightness, std::uint8_t* contrast, unsigned* mode) {
    return colourpicker::GetColourGradientC(items, reliefShading, azimuth, inclination, brightness, contrast, mode);
}

LU_EXPORT int luEditIps(colourpicker::EditIpsRecord* record) {
    return colourpicker::luEditIps(record);
}

// Callers that look these functions up by name get no type check of their own. Comparing the
// signatures with the types in pickerLink turns a parameter changed on one side into a build
// error.
static_assert(std::is_same_v<decltype(InputInitialColourGradientC), gridfile::pickerLink::InputInitialColourGradientC>);
static_assert(std::is_same_v<decltype(GetColourGradientC), gridfile::pickerLink::GetColourGradientC>);

// Stands in for the Grid Manager, the raster handler or the colour picker, by the name that a test copies it to.
#include <array>
#include <cstring>
#include <string>
#include <utility>

#include "gridfile/format/grid_header.h"
#include "platform/module.h"

using gridfile::DisplayHandle;
using gridfile::GridHeader;
using gridfile::tagLU_COLOURIP;
using std::to_string;

namespace {

std::string calls;
int answer = 1;
GridHeader* current = nullptr;

int note(const std::string& call) {
    calls += call + ';';
    return answer;
}

constexpr std::array<platform::Ordinal, 4> ordinals{
    {{121, "setMode"}, {122, "relink"}, {123, "unlink_"}, {125, "applySettings"}}};

}  // namespace

LU_MODULE{.ordinals = ordinals};

LU_EXPORT void takeCalls(std::string* taken) {
    *taken = std::exchange(calls, {});
}
LU_EXPORT void setAnswer(int value) {
    answer = value;
}

LU_EXPORT int setMode(DisplayHandle layer, std::uint32_t mode) {
    return note("mode " + to_string(layer) + ' ' + to_string(mode));
}
LU_EXPORT int relink() {
    return note("relink");
}
LU_EXPORT int unlink_() {
    return note("unlink");
}
LU_EXPORT int applySettings(DisplayHandle, const gridfile::RhlDisplaySettings* settings) {
    return note("apply " + to_string(settings->inflectionCount) + ' ' + to_string(settings->displayMode) + ' ' +
                to_string(settings->brightness));
}

LU_EXPORT int addGrid(GridHeader* grid) {
    current = grid;
    return note(std::string("add ") + grid->coordSysName);
}
LU_EXPORT int removeGrid(GridHeader*) {
    current = nullptr;
    return note("remove");
}
LU_EXPORT GridHeader* luGetCurrentGrid() {
    return current;
}
LU_EXPORT int luRefreshKv() {
    return note("refresh");
}
LU_EXPORT int luInitProgress(const char* text, int kind) {
    return note(std::string(text) + ' ' + to_string(kind));
}
LU_EXPORT int luUpdateProgress(int percent) {
    return note(to_string(percent));
}
LU_EXPORT int luGetCoordinateSystemName(const char*, char* name, int) {
    std::strcpy(name, "Site plan");
    return 1;
}

LU_EXPORT int InputInitialColourGradientC(int count, const tagLU_COLOURIP*, double, double, const std::uint32_t* counts,
                                          int writable, int shaded, double, double, std::uint8_t brightness,
                                          std::uint8_t contrast, int, unsigned, const char*) {
    note("input " + to_string(count) + ' ' + to_string(counts[65535]) + ' ' + to_string(writable) + ' ' +
         to_string(shaded) + ' ' + to_string(brightness) + ' ' + to_string(contrast));
    return 1;
}
LU_EXPORT int EditColourGradient() {
    return answer;
}
LU_EXPORT int GetColourGradientSize() {
    return 2;
}
LU_EXPORT int GetColourGradientC(tagLU_COLOURIP* items, int* shaded, double* azimuth, double* inclination,
                                 std::uint8_t* brightness, std::uint8_t*, unsigned*) {
    items[0] = {9, 0x0000FF};
    items[1] = {1, 0xFF0000};
    *shaded = 1;
    *azimuth = 315;
    *inclination = 45;
    *brightness = static_cast<std::uint8_t>(100 + answer);
    return 1;
}

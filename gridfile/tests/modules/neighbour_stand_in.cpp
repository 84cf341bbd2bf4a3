// Plays every library that the grid file library finds at run time, and notes the calls that it gets.
#include <cstring>
#include <string>
#include <utility>

#include "gridfile/format/display_links.h"
#include "platform/module.h"
#include "platform/text.h"

namespace {

std::string calls;
int percentToCancelAt = 101;

int note(const std::string& call) {
    calls += call + ';';
    return 1;
}

constexpr platform::Ordinal ordinals[] = {{120, "setInflections"}, {124, "setClassColour"}};

}  // namespace

LU_MODULE{.ordinals = ordinals};

LU_EXPORT void takeCalls(std::string* taken) {
    *taken = std::exchange(calls, {});
}

LU_EXPORT void cancelAt(int percent) {
    percentToCancelAt = percent;
}

LU_EXPORT int setInflections(gridfile::DisplayHandle layer, std::uint16_t count,
                             const gridfile::ColourInflection* stops) {
    return note(platform::formatted("stops %zu %u %g", layer, count, stops[count - 1].value));
}

LU_EXPORT int setClassColour(gridfile::DisplayHandle layer, std::uint16_t number, std::uint32_t colour) {
    return note(platform::formatted("colour %zu %u %06X", layer, number, colour));
}

LU_EXPORT int luRefreshKv() {
    return note("refresh");
}

LU_EXPORT int luInitProgress(const char* text, int kind) {
    return note(platform::formatted("%s %d", text, kind));
}

LU_EXPORT int luUpdateProgress(int percent) {
    return percent < percentToCancelAt ? 1 : 0;
}

LU_EXPORT int luDestroyProgress() {
    return note("hide");
}

LU_EXPORT void luShowErrorBox(const char* text) {
    note(text);
}

LU_EXPORT std::uint32_t luGetUnitsFromCoordSys(const char* coordSys, char* name) {
    note("units");
    std::strcpy(name, std::strstr(coordSys, "\"m\"") != nullptr ? "m" : "degree");
    return 0;
}

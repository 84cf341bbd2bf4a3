// How the map shows an open grid.
#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

#include "spatial/operation.h"
#include "spatial/system/loaded_modules.h"

namespace spatial {
namespace {

namespace gridFlag = gridfile::gridFlag;
namespace handlerLink = gridfile::handlerLink;
using gridfile::Rgb;

constexpr std::uint32_t plainColours = 0;
constexpr std::uint32_t shadedColours = gridfile::layerMode::hillShade;
constexpr std::uint32_t greyShade = gridfile::layerMode::hillShade | gridfile::layerMode::colourOff;

void switchDisplay(GridHeader& grid, std::uint8_t flag, bool on, std::uint32_t mode) {
    grid.dirty = 1;
    if (grid.hasFlag(flag) == on) return;
    const auto answer =
        callRasterHandler<handlerLink::SetDisplayMode>(handlerLink::setDisplayMode, grid.displayHandle, mode);
    if (answer.value_or(0) != 0) grid.flags ^= flag;
}

Rgb blend(Rgb from, Rgb to, double share) {
    const auto channel = [&](double a, double b) {
        return static_cast<std::uint8_t>(std::lround(a + share * (b - a)));
    };
    return {channel(from.red, to.red), channel(from.green, to.green), channel(from.blue, to.blue)};
}

std::vector<Rgb> spreadStops(std::span<const gridfile::ColourInflection> stops, int count) {
    std::vector<Rgb> colours(count, stops.front().colour());
    const double first = stops.front().value;
    const double range = stops.back().value - first;
    if (count == 0 || !(range > 0) || !std::isfinite(range)) return colours;
    const auto indexOf = [&](double value) {
        return static_cast<int>(std::fmin(std::fmax((count - 1) * ((value - first) / range), 0), count - 1));
    };
    for (std::size_t k = 1; k < stops.size(); ++k) {
        const int from = indexOf(stops[k - 1].value);
        const int to = indexOf(stops[k].value);
        for (int i = from; i <= to; ++i) {
            const double share = to > from ? static_cast<double>(i - from) / (to - from) : 1;
            colours[i] = blend(stops[k - 1].colour(), stops[k].colour(), share);
        }
    }
    return colours;
}

}  // namespace

LuErrorCode luSetColorDisplay(GridHeader* grid, std::int32_t on) {
    return runOperation([&] {
        const std::uint32_t coloured = validGrid(grid).hasFlag(gridFlag::shadeDisplay) ? shadedColours : plainColours;
        switchDisplay(*grid, gridFlag::colourDisplay, on != 0, on != 0 ? coloured : greyShade);
    });
}

LuErrorCode luSetHillShadeDisplay(GridHeader* grid, std::int32_t on) {
    return runOperation([&] {
        const std::uint32_t shaded = validGrid(grid).hasFlag(gridFlag::colourDisplay) ? shadedColours : greyShade;
        switchDisplay(*grid, gridFlag::shadeDisplay, on != 0, on != 0 ? shaded : plainColours);
    });
}

LuErrorCode GetLinearSpacedColorsFromGradient(GridHeader* grid, std::uint16_t count, std::uint8_t* colours) {
    return runOperation([&] {
        requireContinuous(grid, status::invalidGrid);
        if (grid->surface->stops().empty()) gridfile::SetDefaultInflections(grid);
        require(!grid->surface->stops().empty(), status::noHistogram, grid->gridPath);
        std::uint8_t* next = &given(colours);
        for (const Rgb colour : spreadStops(grid->surface->stops(), count)) {
            next = std::ranges::copy(std::array{colour.red, colour.green, colour.blue}, next).out;
        }
    });
}

LuErrorCode luUpdateGrid(GridHeader* grid) {
    return runOperation([&] {
        const LuErrorCode result = gridfile::UpdateGridFile(&validGrid(grid));
        if (grid->displayHandle != 0) redrawMaps();
        return result;
    });
}

}  // namespace spatial

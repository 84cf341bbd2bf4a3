#include "gridfile/operations/inflections.h"

#include <algorithm>
#include <array>

#include "gridfile/VKGridApi.h"
#include "gridfile/format/circle.h"
#include "gridfile/format/code_percentiles.h"
#include "gridfile/format/colour_profile.h"
#include "gridfile/operations/grid_record.h"
#include "gridfile/operations/histograms.h"

namespace gridfile {
namespace {

constexpr int percentileBits = 16;

/// From a cold north to a warm south and back. On a ramp, a slope that faces a little west of north would stand out
/// against one that faces a little east of it.
constexpr std::array directionColours{makeInflection(0, {0x2a, 0x5d, 0x9f}), makeInflection(90, {0x6f, 0xbf, 0x8f}),
                                      makeInflection(180, {0xf2, 0xd2, 0x5c}), makeInflection(270, {0xc8, 0x60, 0x7a}),
                                      makeInflection(fullCircle, {0x2a, 0x5d, 0x9f})};

const ValueHistogram* histogramOf(GridHeader& grid) {
    bool cancelled = false;
    try {
        cancelled = !attachHistogram(grid, percentileBits);
    } catch (const std::exception& error) {
        throw StatusError(status::noHistogram, error.what());
    }
    require(!cancelled, status::cancelled);
    return grid.surface->histogram;
}

/// Whether a grid holds directions from all round the compass. Its range doesn't tell: that of directions is always the
/// full circle.
bool goesRound(GridHeader& grid) {
    const GridSurfaceInfo& surface = *grid.surface;
    if (!holdsDirections(surface.valueKind, surface.zmin, surface.zmax)) return false;
    const CodePercentiles percentiles(grid.coding(), histogramOf(grid)->counts);
    constexpr double strayPercent = 0.1;
    return circleOf(surface.valueKind, percentiles.valueOf(strayPercent), percentiles.valueOf(100 - strayPercent))
        .has_value();
}

ColourProfile firstColoursOf(GridHeader& grid) {
    if (goesRound(grid)) return {.stops = {directionColours.begin(), directionColours.end()}};
    try {
        return defaultProfile();
    } catch (const StatusError&) {
        return {.byPercentile = true,
                .stops = {{0, 0, 0, 255}, {25, 0, 255, 255}, {50, 255, 255, 0}, {75, 255, 124, 0}, {100, 255, 0, 0}}};
    }
}

void setStops(GridSurfaceInfo& surface, const std::vector<ColourInflection>& stops) {
    std::fill(std::ranges::copy(stops, surface.inflections).out, std::end(surface.inflections), ColourInflection{});
    surface.inflectionCount = static_cast<std::uint16_t>(stops.size());
}

void applyProfile(GridHeader& grid, ColourProfile profile) {
    if (profile.byPercentile) {
        // Where cells crowd, a stop must have their very value: on a neighbouring one, another colour would count.
        const CodePercentiles percentiles(grid.coding(), histogramOf(grid)->counts);
        for (ColourInflection& stop : profile.stops) stop.value = static_cast<float>(percentiles.valueOf(stop.value));
    }
    setStops(*grid.surface, profile.stops);
}

/// To these callers a cancelled histogram is one that could not be loaded.
LuErrorCode applyAtDoor(GridHeader* grid, ColourProfile (*profileOf)(GridHeader& grid)) {
    const LuErrorCode result = guarded([&] {
        recordOf(grid);
        require(grid->isContinuous(), status::wrongGridType, grid->gridPath);
        applyProfile(*grid, profileOf(*grid));
    });
    return result == status::cancelled ? reported(status::noHistogram) : result;
}

}  // namespace

void giveDefaultInflections(GridHeader& grid) {
    applyProfile(grid, firstColoursOf(grid));
}

LuErrorCode LoadColourProfile(GridHeader* grid) {
    return applyAtDoor(grid, [](GridHeader&) { return defaultProfile(); });
}

LuErrorCode SetDefaultInflections(GridHeader* grid) {
    return applyAtDoor(grid, firstColoursOf);
}

LuErrorCode luSetInflections(GridHeader* grid, int count, const ColourInflection* stops) {
    guarded([&] {
        const bool taken =
            grid != nullptr && grid->isContinuous() && stops != nullptr && count >= 1 && count <= maxInflections;
        require(taken, status::invalidGrid);
        setStops(*grid->surface, {stops, stops + count});
        grid->dirty = 1;
    });
    return status::ok;
}

LuErrorCode luGetRGBColorForValue(const GridSurfaceInfo* surface, double z, std::uint8_t rgb[3]) {
    return guarded([&] {
        require(surface != nullptr && !surface->stops().empty(), status::invalidGrid);
        requireArguments(rgb);
        const Rgb colour = linearColour(surface->stops(), z);
        rgb[0] = colour.red;
        rgb[1] = colour.green;
        rgb[2] = colour.blue;
    });
}

}  // namespace gridfile

#include "gridfile/operations/inflections.h"

#include <algorithm>

#include "gridfile/VKGridApi.h"
#include "gridfile/format/code_percentiles.h"
#include "gridfile/format/colour_profile.h"
#include "gridfile/operations/grid_record.h"
#include "gridfile/operations/histograms.h"

namespace gridfile {
namespace {

constexpr int percentileBits = 16;

ColourProfile defaultProfileOrRamp() {
    try {
        return defaultProfile();
    } catch (const StatusError&) {
        return {.byPercentile = true,
                .stops = {{0, 0, 0, 255}, {25, 0, 255, 255}, {50, 255, 255, 0}, {75, 255, 124, 0}, {100, 255, 0, 0}}};
    }
}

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
LuErrorCode applyAtDoor(GridHeader* grid, ColourProfile (*profile)()) {
    const LuErrorCode result = guarded([&] {
        recordOf(grid);
        require(grid->isContinuous(), status::wrongGridType, grid->gridPath);
        applyProfile(*grid, profile());
    });
    return result == status::cancelled ? reported(status::noHistogram) : result;
}

}  // namespace

void giveDefaultInflections(GridHeader& grid) {
    applyProfile(grid, defaultProfileOrRamp());
}

LuErrorCode LoadColourProfile(GridHeader* grid) {
    return applyAtDoor(grid, defaultProfile);
}

LuErrorCode SetDefaultInflections(GridHeader* grid) {
    return applyAtDoor(grid, defaultProfileOrRamp);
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

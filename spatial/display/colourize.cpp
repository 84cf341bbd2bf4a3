// The user's edit of a grid's gradient and shading, through the colour picker.
#include <algorithm>
#include <optional>
#include <vector>

#include "spatial/operation.h"
#include "spatial/system/loaded_modules.h"

namespace spatial {
namespace {

namespace gridFlag = gridfile::gridFlag;
namespace handlerLink = gridfile::handlerLink;
namespace pickerLink = gridfile::pickerLink;
using gridfile::RhlDisplaySettings;
using gridfile::tagLU_COLOURIP;

constexpr int histogramBits = 16;
/// The light of most shaded maps: from the north-west, half way up the sky.
constexpr double usualAzimuth = 315;
constexpr double usualElevation = 45;

struct Colouring {
    std::vector<tagLU_COLOURIP> stops;
    int isShaded;
    double azimuth;
    double elevation;
    gridfile::ShadeLook look;
};

Colouring colouringOf(const GridHeader& grid) {
    const gridfile::GridSurfaceInfo& surface = *grid.surface;
    Colouring colouring{{},
                        grid.hasFlag(gridFlag::shadeDisplay) ? 1 : 0,
                        surface.lightAzimuth,
                        surface.lightElevation,
                        surface.shadeLook()};
    // The zeros of a grid that was never shaded would be a light on the horizon.
    if (!grid.hasFlag(gridFlag::shadeLayer) && colouring.azimuth == 0 && colouring.elevation == 0) {
        colouring.azimuth = usualAzimuth;
        colouring.elevation = usualElevation;
    }
    // The picker refuses a null array, also an empty one.
    colouring.stops.reserve(gridfile::maxInflections);
    for (const gridfile::ColourInflection& stop : surface.stops()) {
        colouring.stops.push_back({stop.value, gridfile::packColour(stop.colour())});
    }
    return colouring;
}

/// Nothing when the user cancels.
std::optional<Colouring> askUser(const GridHeader& grid, bool writable) {
    const platform::Module picker = platform::loadModule(pickerLink::module);
    auto* input = picker.proc<pickerLink::InputInitialColourGradientC>("InputInitialColourGradientC");
    auto* edit = picker.proc<pickerLink::EditColourGradient>("EditColourGradient");
    auto* size = picker.proc<pickerLink::GetColourGradientSize>("GetColourGradientSize");
    auto* fetch = picker.proc<pickerLink::GetColourGradientC>("GetColourGradientC");
    if (!input || !edit || !size || !fetch) throw StatusError(status::cannotOpen, pickerLink::module);

    const gridfile::GridSurfaceInfo& surface = *grid.surface;
    Colouring colouring = colouringOf(grid);
    auto& [stops, isShaded, azimuth, elevation, look] = colouring;
    require(
        input(static_cast<int>(stops.size()), stops.data(), surface.zmin, surface.zmax, surface.histogram->counts,
              writable ? 1 : 0, isShaded, azimuth, elevation, look.brightness, look.contrast, 0, 0, grid.gridPath) != 0,
        status::stepFailed, "the colour picker refuses the grid");
    if (edit() == 0) return std::nullopt;
    stops.resize(std::max(size(), 0));
    unsigned mode = 0;
    require(fetch(stops.data(), &isShaded, &azimuth, &elevation, &look.brightness, &look.contrast, &mode) != 0,
            status::stepFailed, "the colour picker gives no gradient");
    return colouring;
}

void takeStops(GridHeader& grid, std::vector<tagLU_COLOURIP> stops) {
    grid.flags |= gridFlag::colourDisplay;
    if (stops.empty()) return;
    std::ranges::stable_sort(stops, {}, &tagLU_COLOURIP::value);
    stops.resize(std::min<std::size_t>(stops.size(), gridfile::maxInflections));
    std::ranges::transform(stops, grid.surface->inflections, [](const tagLU_COLOURIP& stop) {
        return gridfile::makeInflection(stop.value, gridfile::unpackColour(stop.colour));
    });
    grid.surface->inflectionCount = static_cast<std::uint16_t>(stops.size());
}

LuErrorCode shadeAnew(GridHeader& grid, const Colouring& colouring) {
    const ProgressCallback progress = luGetProgressCallback();
    if (progress != nullptr) luInitProgress(luApiGetString(text::CalculatingReliefShading), 0);
    const LuErrorCode result = gridfile::luHillShadeGRD(&grid, colouring.azimuth, colouring.elevation,
                                                        colouring.look.brightness, colouring.look.contrast, progress);
    if (progress != nullptr) luDestroyProgress();
    // Who cancels the shading still gets the new colours.
    return result == status::cancelled ? status::ok : result;
}

LuErrorCode takeShading(GridHeader& grid, const Colouring& colouring, bool writable) {
    if (colouring.isShaded == 0) grid.flags &= ~gridFlag::shadeDisplay;
    if (colouring.isShaded == 0 || !writable) return status::ok;
    gridfile::GridSurfaceInfo& surface = *grid.surface;
    const bool isSameLight = surface.lightAzimuth == static_cast<float>(colouring.azimuth) &&
                             surface.lightElevation == static_cast<float>(colouring.elevation);
    if (!isSameLight || !grid.hasFlag(gridFlag::shadeLayer)) return shadeAnew(grid, colouring);
    std::ranges::copy(gridfile::storedShadeTag, surface.shadeTag);
    surface.shadeWord |= gridfile::shadeBytesValid;
    surface.shadeBytes[0] = colouring.look.brightness;
    surface.shadeBytes[1] = colouring.look.contrast;
    grid.flags |= gridFlag::shadeDisplay;
    return status::ok;
}

void showOnMap(const GridHeader& grid) {
    const gridfile::GridSurfaceInfo& surface = *grid.surface;
    const RhlDisplaySettings settings{
        .apply = RhlDisplaySettings::applyInflections | RhlDisplaySettings::applyDisplayMode |
                 RhlDisplaySettings::applyShadeParameters,
        .brightness = surface.shadeLook().brightness,
        .contrast = surface.shadeLook().contrast,
        .inflectionCount = surface.inflectionCount,
        .inflections = surface.inflections,
        .displayMode = grid.hasFlag(gridFlag::shadeDisplay) ? gridfile::layerMode::hillShade : 0};
    if (grid.displayHandle != 0) {
        callRasterHandler<handlerLink::ApplyDisplaySettings>(handlerLink::applyDisplaySettings, grid.displayHandle,
                                                             &settings);
    }
    redrawMaps();
}

}  // namespace

LuErrorCode luColorizeGRD(GridHeader* grid, std::int32_t writable, std::int32_t refresh) {
    return runOperation([&] {
        requireContinuous(grid, status::invalidGrid);
        if (const LuErrorCode counted = gridfile::LoadHistogram(grid, histogramBits); counted != status::ok) {
            return counted == status::plainCancelled ? counted : status::noHistogram;
        }
        const std::optional<Colouring> colouring = askUser(*grid, writable != 0);
        if (!colouring) return status::plainCancelled;
        require(gridfile::IsOpenGridHeader(grid), status::invalidGrid, "it was closed while its colours were edited");
        takeStops(*grid, colouring->stops);
        const LuErrorCode shaded = takeShading(*grid, *colouring, writable != 0);
        grid->dirty = 1;
        if (refresh == 0) return shaded;
        showOnMap(*grid);
        const LuErrorCode saved = gridfile::UpdateGridFile(grid);
        // A read-only grid keeps its new colours while it is open; that they cannot be saved is no news.
        return shaded != status::ok || writable == 0 ? shaded : saved;
    });
}

}  // namespace spatial

#include "gridfile/format/status.h"
#include "rasterhandler/classified_layer.h"
#include "rasterhandler/continuous_layer.h"
#include "rasterhandler/luGrid.h"
#include "rasterhandler/open_layers.h"

namespace rasterhandler {

using gridfile::DisplayHandle;
using gridfile::guardedOr;

int RhlSetInflections(DisplayHandle layer, std::uint16_t count, const gridfile::ColourInflection* stops) {
    auto* continuous = findLayerOf<ContinuousLayer>(layer);
    if (!continuous || count > gridfile::maxInflections || (count > 0 && !stops)) return 0;
    return guardedOr(0, [&] {
        continuous->setInflections({stops, count});
        return 1;
    });
}

int RhlSetDisplayMode(DisplayHandle layer, std::uint32_t mode) {
    auto* continuous = findLayerOf<ContinuousLayer>(layer);
    return continuous && guardedOr(false, [&] { return continuous->setDisplayMode(mode); });
}

int RhlRelinkLayers() {
    return guardedOr(false, [] {
        for (const DisplayHandle layer : openLayerHandles()) linkGrid(layer);
        return isApiShellLoaded();
    });
}

int RhlUnlinkLayers() {
    gridfile::guarded([] {
        for (const DisplayHandle layer : openLayerHandles()) unlinkGrid(layer);
    });
    return 0;
}

int RhlSetClassColor(DisplayHandle layer, std::uint16_t classNumber, std::uint32_t colour) {
    auto* classified = findLayerOf<ClassifiedLayer>(layer);
    return classified && classified->setClassColour(classNumber, gridfile::unpackColour(colour));
}

int RhlApplyDisplaySettings(DisplayHandle layer, const gridfile::RhlDisplaySettings* settings) {
    auto* continuous = findLayerOf<ContinuousLayer>(layer);
    if (!continuous || !settings) return 0;
    const auto asked = [&](std::uint32_t part) { return (settings->apply & part) != 0; };

    int done = 1;
    if (asked(settings->applyInflections))
        done = RhlSetInflections(layer, settings->inflectionCount, settings->inflections);
    if (asked(settings->applyDisplayMode) && done) done = RhlSetDisplayMode(layer, settings->displayMode);
    if (asked(settings->applyShadeParameters)) continuous->shadeLook = {settings->brightness, settings->contrast};
    return done;
}

int RhlSetLayerOption(DisplayHandle layer, std::uint32_t* words) {
    constexpr std::uint32_t nullColourOption = 1;
    if (!words) return 0;
    RhlLayer* open = findLayer(layer);
    words[0] &= open ? nullColourOption : 0;
    if (words[0] != 0) open->nullColour = gridfile::unpackColour(words[1]);
    return 0;
}

}  // namespace rasterhandler

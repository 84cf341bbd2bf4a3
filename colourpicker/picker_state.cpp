// The one gradient of the library, on its way in, through the dialog and out.
#include <algorithm>
#include <cmath>
#include <optional>

#include "colourpicker/colour_dialog.h"
#include "colourpicker/luClrPick.h"
#include "gridfile/format/raster_table.h"
#include "platform/ui/app.h"

namespace colourpicker {
namespace {

// Added to the maximum when it equals the minimum, so that the range has a width: 5 to 5 becomes 5
// to 5.00001.
constexpr double rangeOfFlatGrid = 0.00001;
constexpr unsigned highestMode = 2;

// What one editing works on. The stops and the path are copies, but `histogram` still points at
// the caller's counts, also in a copy of this struct.
struct PickerState {
    Stops gradient;
    double zmin;
    double zmax;
    const std::uint32_t* histogram;
    std::string gridPath;
    bool takeBackShading;
    ReliefShading shading;
    unsigned mode;
};

// Shared by all the functions below. Empty until a gradient has been accepted, and again after a
// refusal; the others return 0 then.
std::optional<PickerState> state;

// Leaves out an output that the caller passed as null. Value is deduced from both arguments, so
// their types must agree exactly.
template <class Value>
void give(Value* out, Value value) {
    if (out) *out = value;
}

/// False for a cancel.
bool edit(PickerState& edited) {
    const DataRange range(edited.zmin, edited.zmax, edited.histogram, gridfile::rasterTablePath(edited.gridPath));
    CColourDlg2 dialog(range, edited.gradient, edited.gridPath, edited.shading, edited.takeBackShading);
    if (dialog.showModal() != platform::ui::ModalResult::Ok) return false;
    edited.gradient = dialog.Editor->gradient().byValue();
    if (!edited.takeBackShading) return true;
    edited.shading.isOn = dialog.shading().isOn;
    // Light settings are only taken over while the shading is on. When the user turns it off, the
    // angles, brightness and contrast stay as they were handed in.
    if (edited.shading.isOn) edited.shading = dialog.shading();
    return true;
}

}  // namespace

int InputInitialColourGradientC(int count, const tagLU_COLOURIP* items, double zmin, double zmax,
                                const std::uint32_t* histogram, int takeBackShading, int reliefShading, double azimuth,
                                double inclination, std::uint8_t brightness, std::uint8_t contrast,
                                int /*takeBackMode*/, unsigned mode, const char* gridPath) noexcept try {
    // Comes first, so that a refusal or a failed allocation leaves no earlier gradient behind to
    // be edited by mistake.
    state.reset();
    // The limits must be finite as floats too: 1e39 is a valid double but too large for a float,
    // and is refused. A NaN already fails the comparison.
    const bool hasRange =
        zmax >= zmin && std::isfinite(static_cast<float>(zmin)) && std::isfinite(static_cast<float>(zmax));
    if (!items || !histogram || count < 0 || !hasRange) return 0;
    Stops gradient;
    for (const auto& [value, colour] : std::span(items, count)) {
        gradient.push_back(gridfile::makeInflection(value, gridfile::unpackColour(colour)));
    }
    state = {std::move(gradient),
             zmin,
             zmax == zmin ? zmin + rangeOfFlatGrid : zmax,
             histogram,
             gridPath ? gridPath : "",
             takeBackShading != 0,
             {reliefShading != 0, azimuth, inclination, brightness, contrast},
             mode <= highestMode ? mode : 0};
    return 1;
} catch (const std::bad_alloc&) {
    return 0;
}

int EditColourGradient() noexcept {
    if (!state) return 0;
    bool isConfirmed = false;
    platform::ui::runReported([&] {
        // The dialog works on a copy, so an exception on the way leaves `state` and isConfirmed
        // untouched. After a cancel the copy is unchanged, and moving it back does no harm.
        PickerState edited = *state;
        isConfirmed = edit(edited);
        state = std::move(edited);
    });
    return isConfirmed ? 1 : 0;
}

int GetColourGradientSize() noexcept {
    return state ? static_cast<int>(state->gradient.size()) : 0;
}

int GetColourGradientC(tagLU_COLOURIP* items, int* reliefShading, double* azimuth, double* inclination,
                       std::uint8_t* brightness, std::uint8_t* contrast, unsigned* mode) noexcept {
    if (!state) return 0;
    const ReliefShading& shading = state->shading;
    give(reliefShading, shading.isOn ? 1 : 0);
    // A caller who passes null for `reliefShading` gets none of the light's values, as it could
    // not tell whether they were written.
    if (reliefShading && shading.isOn) {
        give(azimuth, shading.azimuth);
        give(inclination, shading.inclination);
        give(brightness, shading.brightness);
        give(contrast, shading.contrast);
    }
    give(mode, state->mode);
    // The other outputs are written by now. luEditIps counts on that: it passes null here for the
    // shading and mode alone, and ignores the 0.
    if (!items) return 0;
    std::ranges::transform(state->gradient, items, [](const ColourInflection& stop) {
        return tagLU_COLOURIP{stop.value, gridfile::packColour(stop.colour())};
    });
    return 1;
}

int luEditIps(EditIpsRecord* record) noexcept try {
    // A copy apart from `state`, so that the stops behind the record's pointer outlive a later
    // InputInitialColourGradientC, which resets `state`.
    static Stops handedOut;
    // Null inflections are accepted together with a count of 0, for a gradient without stops.
    if (!record || (record->count > 0 && !record->inflections)) return 0;
    std::vector<tagLU_COLOURIP> items;
    items.reserve(gridfile::maxInflections);  // so that an empty gradient has an address
    for (const ColourInflection& stop : std::span(record->inflections, record->count)) {
        items.push_back({stop.value, gridfile::packColour(stop.colour())});
    }
    const auto flag = [record](std::uint32_t bit) { return (record->flags & bit) != 0 ? 1 : 0; };
    const int isStored = InputInitialColourGradientC(
        record->count, items.data(), record->zmin, record->zmax, record->histogram,
        flag(EditIpsRecord::takeBackShading), flag(EditIpsRecord::reliefShading), record->azimuth, record->inclination,
        record->brightness, record->contrast, flag(EditIpsRecord::takeBackMode), record->mode, record->gridPath);
    // Nothing has been written to the record yet, so after a refusal or a cancel the caller finds
    // it as it was.
    if (isStored == 0 || EditColourGradient() == 0) return 0;

    handedOut = state->gradient;
    record->count = static_cast<std::uint16_t>(handedOut.size());
    record->inflections = handedOut.data();
    int isShaded = 0;
    GetColourGradientC(nullptr, &isShaded, &record->azimuth, &record->inclination, &record->brightness,
                       &record->contrast, &record->mode);
    // Cleared first and set again only if the shading is on; the other flags keep their values.
    record->flags &= ~EditIpsRecord::reliefShading;
    if (isShaded != 0) record->flags |= EditIpsRecord::reliefShading;
    return 1;
} catch (const std::bad_alloc&) {
    return 0;
}

}  // namespace colourpicker

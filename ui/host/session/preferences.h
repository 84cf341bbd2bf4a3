#pragma once

#include <string>

#include "gridfile/format/units.h"
#include "platform/door.h"

namespace gridman LU_DOOR {

/// What the user has chosen in the Preferences window.
struct Preferences {
    static constexpr int mostDecimalPlaces = 14;
    static constexpr int mostSamples = 2000;

    bool gridInfoShowsAllGrids = false;
    bool gridInfoSkipsNull = false;
    bool showsGridManagerOnOpen = false;
    bool showsPathNames = false;
    bool docksToolbar = false;
    bool trimsNullBoundary = false;
    int decimalPlaces = 4;
    int crossSectionSamples = 100;
    gridfile::GridUnitCode crossSectionUnit = gridfile::GridUnitCode::Metres;

    /// Of the machine; never saved.
    std::string HelpFileName;
    std::string HelpFolder;

    /// What is missing or out of range in the user's settings gets its default.
    static Preferences load();
    /// Throws when the settings cannot be written.
    void save() const;

    bool operator==(const Preferences&) const = default;
};

/// The live preferences.
const Preferences& preferences();
/// Makes these the live ones, without saving them; the lists of grids follow.
void setPreferences(const Preferences& chosen);

/// With how many decimals the dialogs show real numbers.
extern const int& DecimalPlaces;

}  // namespace gridman

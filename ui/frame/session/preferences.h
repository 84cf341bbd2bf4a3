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

    /// Where the help lies: settings of the machine, which are never saved.
    std::string HelpFileName;
    std::string HelpFolder;

    /// Reads the user's settings; what is missing or out of range gets its default.
    static Preferences load();
    /// Stores in the user's settings what has changed since it was read: another program may have changed the rest.
    /// Throws when they cannot be written.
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

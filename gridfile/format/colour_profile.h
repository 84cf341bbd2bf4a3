#pragma once

#include <optional>
#include <string>
#include <vector>

#include "gridfile/format/colour.h"
#include "platform/door.h"

namespace gridfile LU_DOOR {

/// A colour ramp that can be laid on any grid.
struct ColourProfile {
    std::string name;
    bool byPercentile = false;  ///< The stops' values are percentiles, 0 to 100, not z values.
    std::vector<ColourInflection> stops;

    bool operator==(const ColourProfile&) const = default;
};

/// A profile in the user's settings, where it is known by its number.
struct StoredProfile {
    unsigned number = 0;
    ColourProfile profile;
};

/// The user's profiles in the order of their keys. One that lacks a stop is left out; a key without name, type or
/// count ends the list.
std::vector<StoredProfile> storedProfiles();
/// Stores the profile under the lowest number that is free or `replaced`, and returns it. The replaced profile goes
/// in the same step, and the new one is the default if that one was. Throws when nothing could be stored.
unsigned storeProfile(const ColourProfile& profile, std::optional<unsigned> replaced = std::nullopt);
void removeProfile(unsigned number);

/// The profile that colours grids without stops of their own; it may no longer exist.
std::optional<unsigned> defaultProfileNumber();
void setDefaultProfile(unsigned number);

/// The default profile with at most 64 of its stops. Throws status::noDefaultColours when the user
/// has no profiles, badColourProfile when the default one is missing, incomplete or empty.
ColourProfile defaultProfile();

/// What was found in a profile file (.lcp).
struct ProfileFile {
    enum class Outcome {
        Complete,
        NotAProfile,  ///< The first item names neither kind of profile.
        BadCount,
        BadStop,  ///< A stop is missing or no number, a component above 255, a percentile beyond 0..100.
    };

    Outcome outcome = Outcome::NotAProfile;
    int faultyLine = 0;     ///< From 1, unless complete
    ColourProfile profile;  ///< Named after the file, extension included; with the stops read so far.
};

/// Reads a profile file. Throws status::cannotOpen or readFailed.
ProfileFile readProfileFile(const std::string& path);
/// Replaces the file, whole or not at all. Throws status::cannotOpen or writeFailed.
void writeProfileFile(const std::string& path, const ColourProfile& profile);

}  // namespace gridfile

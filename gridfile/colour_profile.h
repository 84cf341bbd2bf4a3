#pragma once

#include <optional>
#include <string>
#include <vector>

#include "gridfile/colour.h"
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

/// The user's profiles in the order of their keys; incomplete ones are left out.
std::vector<StoredProfile> storedProfiles();
/// Stores the profile under the lowest free number, which it returns. Throws when it cannot.
unsigned storeProfile(const ColourProfile& profile);
/// When that profile was the default one, there is none afterwards.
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
    ColourProfile profile;  ///< Named after the file, extension included; with the stops read so far.
};

/// Throws status::cannotOpen or readFailed.
ProfileFile readProfileFile(const std::string& path);
/// Replaces the file, whole or not at all. Throws status::cannotOpen or writeFailed.
void writeProfileFile(const std::string& path, const ColourProfile& profile);

}  // namespace gridfile

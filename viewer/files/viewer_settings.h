// What the viewer remembers between runs.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "viewer/scene/scene_properties.h"

namespace viewer {

/// The user's preferences.
struct CAppProperties {
    static constexpr int mostDecimals = 16;
    static constexpr int longestDelay = 20000;

    std::int16_t Precision = 2;         ///< decimals of the numbers that are shown
    std::int32_t RefreshDelay = 1000;   ///< milliseconds until a preview follows what was typed
    bool UpdateWhileRendering = false;  ///< a picture is shown while it grows

    bool operator==(const CAppProperties&) const = default;
};

/// The preferences and the scene's background and null colours. What the settings lack gets its default, there too.
void LoadViewerSettings(CTsProperties& scene, CAppProperties& preferences);
/// Stores those that were changed since; another viewer may have stored the others meanwhile. Throws a
/// platform::FileError when they cannot be written.
void SaveViewerSettings(const CTsProperties& scene, const CAppProperties& preferences);

/// The files opened last: at most four, the latest first.
std::vector<std::string> recentFiles();
void addRecentFile(const std::string& path);
void removeRecentFile(const std::string& path);

}  // namespace viewer

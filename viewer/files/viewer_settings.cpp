/*
 * Keeps colours, preferences and the recent files in the user's registry, where several running
 * viewers may share them. LoadViewerSettings fills in what is absent and notes the result in
 * lastKnown; SaveViewerSettings compares with that note and writes only the differences, so it
 * does not undo what another viewer stored. Loading therefore has to come before saving. The
 * recent files have a key of their own, are read anew for each change and take no part in that
 * comparison.
 */
#include "viewer/files/viewer_settings.h"

#include <algorithm>
#include <cmath>

#include "gridfile/format/colour.h"
#include "platform/registry.h"

namespace viewer {
namespace {

using platform::RegKey;
using platform::RegRoot;

constexpr const char* coloursName = "default colours 1";
constexpr const char* precisionName = "Precision";
constexpr const char* delayName = "Refresh Delay";
constexpr const char* updateName = "UpdateWhileRendering";
constexpr std::size_t mostRecentFiles = 4;

std::string settingsKey() {
    return std::string(platform::lumatraKey) + R"(\Terrascope)";
}

std::string recentFilesKey() {
    return settingsKey() + R"(\Recent File List)";
}

std::string recentFileName(std::size_t index) {
    return "File" + std::to_string(index + 1);
}

RgbaColour colourOf(std::uint32_t word) {
    const gridfile::Rgb colour = gridfile::unpackColour(word);
    const auto component = [](float byte) { return byte / 255; };
    return {component(colour.red), component(colour.green), component(colour.blue), 1};
}

std::uint32_t wordOf(RgbaColour colour) {
    const auto byte = [](float component) {
        // Rounding makes the way from word to colour and back exact: 128 becomes about 0.50196 and
        // returns as 128. Cutting off could give one less, and a save would then see a change
        // nobody made.
        return static_cast<std::uint8_t>(std::lround(std::clamp(component, 0.0F, 1.0F) * 255));
    };
    return gridfile::packColour({byte(colour.red), byte(colour.green), byte(colour.blue)});
}

/// Both as one value holds them.
struct StoredColours {
    std::uint32_t noData = 0x000000;
    std::uint32_t background = 0xFFFFFF;

    bool operator==(const StoredColours&) const = default;
};

std::optional<StoredColours> coloursIn(const RegKey& key) {
    const std::optional<platform::Bytes> bytes = key.binary(coloursName);
    // A value of another size than two words, 8 bytes, counts as absent, and loading then replaces
    // it with the defaults.
    if (!bytes || bytes->size() != 2 * sizeof(std::uint32_t)) return std::nullopt;
    return StoredColours{platform::get32(bytes->data()), platform::get32(bytes->data() + sizeof(std::uint32_t))};
}

void setColours(RegKey& key, StoredColours colours) {
    platform::Bytes bytes;
    // The order, null colour before background, must match the offsets in coloursIn.
    for (const std::uint32_t word : {colours.noData, colours.background}) platform::append<std::uint32_t>(bytes, word);
    key.setBinary(coloursName, bytes);
}

/// As this viewer loaded or saved them last.
struct {
    StoredColours colours;
    CAppProperties preferences;
} lastKnown;

std::int32_t numberOrDefault(RegKey& key, const char* name, std::int32_t standard) {
    // The default is written out, so after a first start the registry shows each number that can
    // be set.
    if (!key.number(name)) key.setNumber(name, standard);
    return key.number(name).value_or(standard);
}

void storeRecentFiles(const std::vector<std::string>& paths) {
    RegKey key = RegKey::create(RegRoot::User, recentFilesKey());
    for (std::size_t index = 0; index < mostRecentFiles; ++index) {
        if (index < paths.size()) {
            key.setText(recentFileName(index), paths[index]);
        } else {
            // Slots beyond the list are cleared, or a file just removed would remain in the last
            // one.
            key.deleteValue(recentFileName(index));
        }
    }
}

}  // namespace

void LoadViewerSettings(CTsProperties& scene, CAppProperties& preferences) {
    RegKey key = RegKey::create(RegRoot::User, settingsKey());

    if (!coloursIn(key)) setColours(key, {});
    const StoredColours colours = coloursIn(key).value_or(StoredColours{});
    scene.NoDataColor = colourOf(colours.noData);
    scene.BackgroundColor = colourOf(colours.background);

    const CAppProperties standard;
    // The limits apply to what is used, not to what is stored: 40 decimals in the registry act as
    // 16 and stay there until the user picks another number. Clamping comes before the cast, which
    // could otherwise turn a large number into a wrong small one.
    preferences.Precision = static_cast<std::int16_t>(
        std::clamp(numberOrDefault(key, precisionName, standard.Precision), 0, CAppProperties::mostDecimals));
    preferences.RefreshDelay =
        std::clamp(numberOrDefault(key, delayName, standard.RefreshDelay), 1, CAppProperties::longestDelay);
    preferences.UpdateWhileRendering = numberOrDefault(key, updateName, standard.UpdateWhileRendering) != 0;
    lastKnown = {colours, preferences};
}

void SaveViewerSettings(const CTsProperties& scene, const CAppProperties& preferences) {
    std::optional<RegKey> key = RegKey::open(RegRoot::User, settingsKey());
    // Saving does not create the key; without it nothing is stored and nobody is told.
    if (!key) return;
    const StoredColours chosen{wordOf(scene.NoDataColor), wordOf(scene.BackgroundColor)};
    if (chosen != lastKnown.colours) {
        // Both colours share one value, so it is read again before writing. If only the background
        // was changed here while another viewer stored a new null colour, the value written has
        // both changes.
        StoredColours colours = coloursIn(*key).value_or(chosen);
        for (const auto colour : {&StoredColours::noData, &StoredColours::background}) {
            if (chosen.*colour != lastKnown.colours.*colour) colours.*colour = chosen.*colour;
        }
        setColours(*key, colours);
    }
    const auto setIfChanged = [&](const char* name, auto CAppProperties::* preference) {
        if (preferences.*preference != lastKnown.preferences.*preference) key->setNumber(name, preferences.*preference);
    };
    setIfChanged(precisionName, &CAppProperties::Precision);
    setIfChanged(delayName, &CAppProperties::RefreshDelay);
    setIfChanged(updateName, &CAppProperties::UpdateWhileRendering);
    key->close();
    // This stays last: when a write throws, the old note remains and the next save tries the same
    // differences again.
    lastKnown = {chosen, preferences};
}

std::vector<std::string> recentFiles() {
    std::vector<std::string> paths;
    const std::optional<RegKey> key = RegKey::open(RegRoot::User, recentFilesKey());
    for (std::size_t index = 0; key && index < mostRecentFiles; ++index) {
        // An absent slot is skipped and later ones move up, so a gap in the registry leaves none
        // in the list.
        if (const auto path = key->text(recentFileName(index))) paths.push_back(*path);
    }
    return paths;
}

void addRecentFile(const std::string& path) {
    std::vector<std::string> paths = recentFiles();
    // Erasing first moves a file that is opened again to the front instead of listing it twice.
    // The list may now reach five; storing cuts it to four.
    std::erase(paths, path);
    paths.insert(paths.begin(), path);
    storeRecentFiles(paths);
}

void removeRecentFile(const std::string& path) {
    std::vector<std::string> paths = recentFiles();
    // A path that is not listed causes no write.
    if (std::erase(paths, path) > 0) storeRecentFiles(paths);
}

}  // namespace viewer

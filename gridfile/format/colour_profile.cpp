// Profiles in the user's settings: one subkey "Profile<number>" each.
#include "gridfile/format/colour_profile.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "gridfile/format/status.h"
#include "platform/bytes.h"
#include "platform/numbers.h"
#include "platform/registry.h"
#include "platform/text.h"

namespace gridfile {
namespace {

using platform::RegKey;
using platform::RegRoot;

constexpr std::string_view subkeyStem = "Profile";
constexpr std::string_view defaultName = "DefaultName";
constexpr unsigned highestProfileNumber = 9999;

std::string profilesKey() {
    return std::string(platform::lumatraKey) + "\\GRD Profiles";
}

std::string numbered(std::string_view stem, std::size_t number) {
    return std::string(stem) + std::to_string(number);
}

std::optional<unsigned> numberOfSubkey(std::string_view name) {
    if (!platform::startsWithNoCase(name, subkeyStem)) return std::nullopt;
    const auto number = platform::parseInteger(name.substr(subkeyStem.size()));
    if (!number || *number < 0 || *number > std::numeric_limits<unsigned>::max()) return std::nullopt;
    return static_cast<unsigned>(*number);
}

/// A value of four bytes, whatever its type.
template <class Word>
std::optional<Word> readWord(const RegKey& key, std::string_view name) {
    const auto bytes = key.binary(name);
    if (!bytes || bytes->size() != sizeof(Word)) return std::nullopt;
    return platform::get<Word>(bytes->data());
}

template <class Word>
void writeWord(RegKey& key, std::string_view name, Word word) {
    std::array<std::uint8_t, sizeof(Word)> bytes{};
    platform::put<Word>(bytes.data(), word);
    key.setBinary(name, bytes);
}

std::optional<std::vector<ColourInflection>> readStops(const RegKey& key, std::size_t count) {
    std::vector<ColourInflection> stops;
    for (std::size_t k = 1; k <= count; ++k) {
        const auto value = readWord<float>(key, numbered("Value", k));
        const auto colour = readWord<std::uint32_t>(key, numbered("Colour", k));
        if (!value || !colour || !std::isfinite(*value)) return std::nullopt;
        stops.push_back(makeInflection(*value, unpackColour(*colour)));
    }
    return stops;
}

void writeProfile(RegKey& key, const ColourProfile& profile) {
    key.setText("Name", profile.name);
    key.setText("Type", profile.byPercentile ? "Percent" : "Value");
    writeWord(key, "Entries", static_cast<std::uint32_t>(profile.stops.size()));
    for (std::size_t k = 1; k <= profile.stops.size(); ++k) {
        writeWord<float>(key, numbered("Value", k), profile.stops[k - 1].value);
        writeWord(key, numbered("Colour", k), packColour(profile.stops[k - 1].colour()));
    }
}

}  // namespace

std::vector<StoredProfile> storedProfiles() {
    std::vector<StoredProfile> profiles;
    const auto all = RegKey::open(RegRoot::User, profilesKey());
    if (!all) return profiles;
    for (const std::string& subkey : all->subkeys()) {
        const auto number = numberOfSubkey(subkey);
        const auto key = all->open(subkey);
        if (!number || !key) continue;
        const auto name = key->text("Name");
        const auto type = key->text("Type");
        const auto count = readWord<std::uint32_t>(*key, "Entries");
        if (!name || !type || !count) break;
        if (auto stops = readStops(*key, *count)) {
            profiles.push_back({*number, {*name, !platform::equalsNoCase(*type, "Value"), std::move(*stops)}});
        }
    }
    return profiles;
}

unsigned storeProfile(const ColourProfile& profile, std::optional<unsigned> replaced) {
    RegKey all = RegKey::create(RegRoot::User, profilesKey());
    unsigned number = 1;
    while (number != replaced && all.open(numbered(subkeyStem, number))) ++number;
    require(number <= highestProfileNumber, status::outOfRange, "No number is left for another colour profile");

    // Nothing reaches the settings' file before the first key is closed, and then all of it does.
    const std::string subkey = numbered(subkeyStem, number);
    if (replaced) {
        if (defaultProfileNumber() == replaced) all.setText(defaultName, subkey);
        all.deleteSubkey(numbered(subkeyStem, *replaced));
    }
    RegKey key = all.create(subkey);
    writeProfile(key, profile);
    withFileStatus([&] {
        key.close();
        all.close();
    });
    return number;
}

void removeProfile(unsigned number) {
    auto all = RegKey::open(RegRoot::User, profilesKey());
    if (!all) return;
    all->deleteSubkey(numbered(subkeyStem, number));
    withFileStatus([&] { all->close(); });
}

std::optional<unsigned> defaultProfileNumber() {
    const auto all = RegKey::open(RegRoot::User, profilesKey());
    return all ? numberOfSubkey(all->text(defaultName).value_or("")) : std::nullopt;
}

void setDefaultProfile(unsigned number) {
    RegKey all = RegKey::create(RegRoot::User, profilesKey());
    all.setText(defaultName, numbered(subkeyStem, number));
    withFileStatus([&] { all.close(); });
}

ColourProfile defaultProfile() {
    const auto all = RegKey::open(RegRoot::User, profilesKey());
    if (!all) throw StatusError(status::noDefaultColours, "There are no colour profiles");
    const std::string subkey = all->text(defaultName).value_or("");
    if (const auto key = subkey.empty() ? std::nullopt : all->open(subkey)) {
        const auto type = key->text("Type");
        const auto count = readWord<std::int32_t>(*key, "Entries").value_or(0);
        auto stops = readStops(*key, std::clamp(count, 0, maxInflections));
        if (type && stops && !stops->empty()) {
            return {key->text("Name").value_or(""), platform::equalsNoCase(*type, "Percent"), std::move(*stops)};
        }
    }
    throw StatusError(status::badColourProfile,
                      "The default colour profile \"" + subkey + "\" is missing or incomplete");
}

}  // namespace gridfile

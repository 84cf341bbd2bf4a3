#include "ui/frame/session/preferences.h"

#include <algorithm>
#include <array>

#include "platform/registry.h"
#include "ui/frame/session/open_grids.h"
#include "ui/frame/session/unit_list.h"

namespace gridman {
namespace {

using platform::RegKey;
using platform::RegRoot;

struct Switch {
    const char* name;
    bool Preferences::* member;
};

constexpr std::array<Switch, 6> switches{{
    {"GI1", &Preferences::gridInfoShowsAllGrids},
    {"GI2", &Preferences::gridInfoSkipsNull},
    {"GM1", &Preferences::showsGridManagerOnOpen},
    {"GM2", &Preferences::showsPathNames},
    {"Docked", &Preferences::docksToolbar},
    {"TrimNullBoundary", &Preferences::trimsNullBoundary},
}};

Preferences live;
/// As they were read or saved last.
Preferences lastKnown;

int numberWithin(const RegKey& key, const char* name, int highest, int fallback) {
    const int stored = key.number(name).value_or(-1);
    return stored >= 0 && stored <= highest ? stored : fallback;
}

int storedSamples(const RegKey& key, int fallback) {
    const std::optional<platform::Bytes> bytes = key.binary("Cross");
    const double stored = bytes && bytes->size() == sizeof(double) ? platform::getF64(bytes->data()) : 0;
    return stored >= 1 && stored <= Preferences::mostSamples ? static_cast<int>(stored) : fallback;
}

}  // namespace

const int& DecimalPlaces = live.decimalPlaces;

Preferences Preferences::load() {
    Preferences loaded;
    const RegKey key = RegKey::create(RegRoot::User, platform::lumatraKey);
    for (const auto& [name, member] : switches) loaded.*member = key.number(name).value_or(0) != 0;
    loaded.decimalPlaces = numberWithin(key, "DEC", mostDecimalPlaces, loaded.decimalPlaces);
    loaded.crossSectionSamples = storedSamples(key, loaded.crossSectionSamples);
    const int unit = numberWithin(key, "CrossUnit", static_cast<int>(distanceUnits.size()) - 1, -1);
    if (unit >= 0) loaded.crossSectionUnit = distanceUnits[unit];

    if (const std::optional<RegKey> machine = RegKey::open(RegRoot::Machine, platform::lumatraKey)) {
        loaded.HelpFileName = machine->text("Help").value_or("");
        loaded.HelpFolder = machine->text("HelpDir").value_or("");
    }
    return lastKnown = loaded;
}

void Preferences::save() const {
    if (*this == lastKnown) return;
    RegKey key = RegKey::create(RegRoot::User, platform::lumatraKey);
    const auto isToBeSet = [&](const char* name, auto Preferences::* member) {
        return this->*member != lastKnown.*member || !key.type(name);
    };
    for (const auto& [name, member] : switches)
        if (isToBeSet(name, member)) key.setNumber(name, this->*member ? 1 : 0);
    if (isToBeSet("DEC", &Preferences::decimalPlaces)) key.setNumber("DEC", decimalPlaces);
    if (isToBeSet("Cross", &Preferences::crossSectionSamples)) {
        platform::Bytes samples;
        platform::append<double>(samples, crossSectionSamples);
        key.setBinary("Cross", samples);
    }
    if (isToBeSet("CrossUnit", &Preferences::crossSectionUnit)) {
        key.setNumber("CrossUnit",
                      static_cast<int>(std::ranges::find(distanceUnits, crossSectionUnit) - distanceUnits.begin()));
    }
    key.close();
    lastKnown = *this;
}

const Preferences& preferences() {
    return live;
}

void setPreferences(const Preferences& chosen) {
    const bool relabels = chosen.showsPathNames != live.showsPathNames;
    live = chosen;
    if (relabels) Q_EMIT openGrids().labelsChanged();
}

}  // namespace gridman

// The colour dialog's commands for profiles, in the user's settings and in files.
#include <algorithm>

#include "colourpicker/colour_dialog.h"
#include "colourpicker/profile_dialogs.h"
#include "platform/path.h"
#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"

namespace colourpicker {
namespace {

using namespace platform::ui;
using gridfile::ProfileFile;
using gridfile::StoredProfile;

/// The first dialog starts beside the grid, the later ones where the one before ended.
std::string lastProfileFolder;

// Once a remembered folder no longer exists, the dialog starts beside the grid again.
FileDialog profileDialog(const QString& title, const std::string& gridPath, std::string name = {}) {
    return {.title = title,
            .filter = "Colour Profiles (*.lcp)|*.lcp|All Files (*.*)|*.*",
            .defaultExtension = "lcp",
            .folder = platform::folderExists(lastProfileFolder) ? lastProfileFolder : platform::folderOf(gridPath),
            .name = std::move(name),
            .askBeforeOverwriting = true};
}

/// False when the grid has no cells of which to take a percentile.
bool turnIntoValues(Stops& stops, const DataRange& range) {
    for (ColourInflection& stop : stops) {
        // Without cells, percentiles strictly between 0 and 100 have no value: a stop at 50 fails,
        // one at 100 becomes the maximum. The stops are changed in place, so after false the
        // earlier ones are already values and the list must be dropped.
        if (!range.hasCells() && stop.value > 0 && stop.value < 100) return false;
        stop.value = range.valueOfPercentile(stop.value);
    }
    return true;
}

}  // namespace

void CColourDlg2::listProfiles() {
    profiles_ = gridfile::storedProfiles();
    // The list shows profiles_ in exactly this order, which lets an index in the one serve for the
    // other. Names that differ only in case keep their stored order.
    std::ranges::stable_sort(profiles_, {},
                             [](const StoredProfile& stored) { return toQt(stored.profile.name).toLower(); });
    ProfileList->clear();
    for (const StoredProfile& stored : profiles_) ProfileList->addItem(toQt(stored.profile.name));
    // Nothing is selected after a rebuild, so selectedProfile answers null until the user or
    // addProfile chooses an entry.
    ProfileList->setCurrentIndex(-1);
    for (QWidget* needsOne : std::initializer_list<QWidget*>{ProfilesLabel, ProfileList, RemoveButton}) {
        needsOne->setEnabled(!profiles_.empty());
    }
}

// The pointer leads into profiles_ and is void once listProfiles has replaced the vector.
const StoredProfile* CColourDlg2::selectedProfile() const {
    return ProfileList->currentIndex() < 0 ? nullptr : &profiles_.at(ProfileList->currentIndex());
}

void CColourDlg2::applyProfile() {
    const StoredProfile* stored = selectedProfile();
    if (!stored) return;
    // Percentiles are handed on as such, so the stops fall on other values in a grid with other
    // cells.
    Editor->setInflections(stored->profile.stops, stored->profile.byPercentile);
    profileName_ = toQt(stored->profile.name);
}

Stops CColourDlg2::editedStops(bool byPercentile) const {
    return byPercentile ? Editor->gradient().byPercentile() : Editor->gradient().byValue();
}

void CColourDlg2::addProfile() {
    QStringList names;
    for (const StoredProfile& stored : profiles_) names << toQt(stored.profile.name);
    CAddProfileDlg question(profileName_, names);
    if (question.showModal(this) != ModalResult::Ok || question.name().isEmpty()) return;

    // The names stand in the order of profiles_, so the index fits both. The comparison heeds
    // case: "Relief" does not replace "relief". With a namesake its number is passed along,
    // otherwise none.
    const qsizetype namesake = names.lastIndexOf(question.name());
    const unsigned number =
        gridfile::storeProfile({toUtf8(question.name()), question.byPercentile(), editedStops(question.byPercentile())},
                               namesake < 0 ? std::nullopt : std::optional(profiles_[namesake].number));
    profileName_ = question.name();
    listProfiles();
    // The new profile is sought by number, because sorting may have moved it and names may repeat.
    // Setting the index from code does not emit activated, so the profile is not applied again.
    const auto added = std::ranges::find(profiles_, number, &StoredProfile::number);
    ProfileList->setCurrentIndex(static_cast<int>(added - profiles_.begin()));
}

void CColourDlg2::removeProfile() {
    const StoredProfile* stored = selectedProfile();
    if (!stored) return;
    // The number is needed before listProfiles, which frees what stored points to.
    gridfile::removeProfile(stored->number);
    profileName_.clear();
    listProfiles();
}

void CColourDlg2::loadProfile() {
    const std::optional<std::string> path = chooseFileToOpen(profileDialog("Load Colour Profile", gridPath_));
    if (!path) return;
    // Remembered before the file is read, so the next dialog starts here even if this file proves
    // unreadable.
    lastProfileFolder = platform::folderOf(*path);
    auto [outcome, faultyLine, profile] = gridfile::readProfileFile(*path);
    const bool isComplete = outcome == ProfileFile::Outcome::Complete;
    // A file with a bad stop still gives its name as the next proposal, though its stops are
    // refused below.
    if (isComplete || outcome == ProfileFile::Outcome::BadStop) profileName_ = toQt(profile.name);
    if (!isComplete || (profile.byPercentile && !turnIntoValues(profile.stops, Editor->gradient().range()))) {
        messageBox(
            {.text = QString("Error reading or decoding file %1.").arg(toQt(*path)), .kind = MessageKind::Warning});
        return;
    }
    // Percentiles have become values by now, unlike those of a stored profile, so no flag is
    // passed.
    Editor->setInflections(std::move(profile.stops));
    // The stops come from a file and belong to no entry in the list; this also keeps "Remove" from
    // deleting the one chosen before.
    ProfileList->setCurrentIndex(-1);
}

void CColourDlg2::saveProfile() {
    CSaveProfileDlg question;
    if (question.showModal(this) != ModalResult::Ok) return;
    // The ending tells the two kinds apart: for a grid with the stem "dem" the proposal is
    // "dem_pct.lcp" or "dem_val.lcp".
    const char* kind = question.byPercentile() ? "_pct.lcp" : "_val.lcp";
    const std::optional<std::string> path =
        chooseFileToSave(profileDialog("Save Colour Profile", gridPath_, platform::splitPath(gridPath_).stem + kind));
    if (!path) return;
    lastProfileFolder = platform::folderOf(*path);
    const std::string name = platform::fileNameOf(*path);
    gridfile::writeProfileFile(*path, {name, question.byPercentile(), editedStops(question.byPercentile())});
    profileName_ = toQt(name);
}

}  // namespace colourpicker

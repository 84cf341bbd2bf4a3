#include "ui/manager/preferences_form.h"

#include "gridfile/format/colour_profile.h"
#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/double_click.h"
#include "ui/frame/session/session.h"
#include "ui/frame/session/unit_list.h"
#include "ui/manager/grid_manager.h"

namespace gridman {
namespace {

using gridfile::ProfileFile;
using platform::ui::toQt;

constexpr int helpTopic = 7484;

QString faultOf(const ProfileFile& file) {
    if (file.outcome == ProfileFile::Outcome::NotAProfile) return TranslateText("Not a Lumatra Colour Profile");
    return TranslateText("%1 cannot be added: line %2 is missing or not valid.")
        .arg(toQt(file.profile.name), QString::number(file.faultyLine));
}

}  // namespace

WindowSlot<TPreferences> preferencesWindow(WindowRole::Standing);

TPreferences::TPreferences() : ToolForm("Preferences", helpTopic) {
    FillUnitComboBox(ComboBox2, UnitChoice::DistanceOnly);  // the layout makes room for the names that are there
    layOut();
    DoubleEdit1->setIntegerMode(true);
    DoubleEdit1->setRange(1, Preferences::mostSamples,
                          [] { notice("Value cannot be greater than 2000 or smaller than 1."); });
    DoubleEdit2->setIntegerMode(true);
    DoubleEdit2->setRange(0, Preferences::mostDecimalPlaces,
                          [] { notice("Value cannot be greater than 14 or smaller than 0."); });

    bindOk(Button1);
    bindCancel(Button2);
    bind(Button3, [this] { Button3Click(); });
    bind(Button4, [this] { Button4Click(); });
    platform::ui::takeDoubleClickAsOne(*Button4);
    on(ComboBox1, &QComboBox::activated, [this] { ComboBox1Click(); });
    on(CheckBox3, &QCheckBox::clicked, [this] { CheckBox3Click(); });
    LoadPreferences();
}

void TPreferences::layOut() {
    ComboBox1->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    ComboBox1->setPlaceholderText(TranslateText("None"));
    auto* cards = new QGridLayout;
    cards->setSpacing(12);
    cards->addWidget(group("Grid info options", fields({{CheckBox1}, {CheckBox2}})), 0, 0);
    cards->addWidget(group("Grid manager options", fields({{CheckBox4}, {CheckBox3}, {CheckBox5}})), 0, 1);
    cards->addWidget(group("Cross section", fields({{"&No. of samples:", DoubleEdit1}, {"&X-axis units:", ComboBox2}})),
                     1, 0);
    cards->addWidget(group("General", fields({{"D&ecimal places:", DoubleEdit2}, {checkBoxTrimNullBoundary}})), 1, 1);
    setContent(
        column({
            cards,
            group("Colour tool preferences", fields({{"Default p&rofile:", ComboBox1, row({Button3, Button4})}})),
            buttonRow({Button1, Button2}),
        }),
        {441, 255});
}

void TPreferences::LoadPreferences() {
    const Preferences stored = Preferences::load();
    setPreferences(stored);
    restoreGridManagerPlace();
    CheckBox1->setChecked(stored.gridInfoShowsAllGrids);
    CheckBox2->setChecked(stored.gridInfoSkipsNull);
    CheckBox4->setChecked(stored.showsGridManagerOnOpen);
    CheckBox3->setChecked(stored.showsPathNames);
    CheckBox5->setChecked(stored.docksToolbar);
    checkBoxTrimNullBoundary->setChecked(stored.trimsNullBoundary);
    DoubleEdit1->SetValueUnchecked(stored.crossSectionSamples);
    DoubleEdit2->SetValueUnchecked(stored.decimalPlaces);
    ComboBox2->setCurrentText(UnitNameFromCode(stored.crossSectionUnit));
}

void TPreferences::SavePreferences() {
    Preferences chosen = preferences();
    chosen.gridInfoShowsAllGrids = CheckBox1->isChecked();
    chosen.gridInfoSkipsNull = CheckBox2->isChecked();
    chosen.showsGridManagerOnOpen = CheckBox4->isChecked();
    chosen.showsPathNames = CheckBox3->isChecked();
    chosen.docksToolbar = CheckBox5->isChecked();
    chosen.trimsNullBoundary = checkBoxTrimNullBoundary->isChecked();
    chosen.crossSectionSamples = DoubleEdit1->IntValue();
    chosen.decimalPlaces = DoubleEdit2->IntValue();
    chosen.crossSectionUnit = distanceUnits.at(ComboBox2->currentIndex());
    setPreferences(chosen);
    runGuarded("The preferences could not be saved. ", [&] {
        chosen.save();
        saveGridManagerPlace();
    });
}

void TPreferences::FormShow() {
    listProfiles();
    CheckBox1->setFocus();
}

void TPreferences::FormClose() {
    if (modalResult() == ModalResult::Ok) {
        SavePreferences();
    } else {
        LoadPreferences();
    }
}

void TPreferences::CheckBox3Click() {
    Preferences changed = preferences();
    changed.showsPathNames = CheckBox3->isChecked();
    setPreferences(changed);
}

void TPreferences::listProfiles() {
    ComboBox1->clear();
    for (const gridfile::StoredProfile& stored : gridfile::storedProfiles()) {
        ComboBox1->addItem(toQt(stored.profile.name), stored.number);
    }
    const std::optional<unsigned> chosen = gridfile::defaultProfileNumber();
    ComboBox1->setCurrentIndex(chosen ? ComboBox1->findData(*chosen) : -1);
    ComboBox1->setEnabled(ComboBox1->count() > 0);
    Button4->setEnabled(ComboBox1->currentIndex() >= 0);
}

void TPreferences::ComboBox1Click() {
    // Of two profiles with one name the first becomes the default.
    gridfile::setDefaultProfile(ComboBox1->itemData(ComboBox1->findText(ComboBox1->currentText())).toUInt());
    Button4->setEnabled(true);
}

void TPreferences::Button3Click() {
    const std::optional<std::string> path = platform::ui::chooseFileToOpen({
        .title = TranslateText("Add LU Colour Profile to Defaults"),
        .filter = TranslateText("LU Colour Profiles (*.lcp)|*.lcp"),
        .defaultExtension = "lcp",
        .folder = dataDirectory() + "Colour Profiles/",
    });
    if (!path) return;
    rememberDirectoryOf(*path);
    const ProfileFile file = gridfile::readProfileFile(*path);
    if (file.outcome != ProfileFile::Outcome::Complete) return plainNotice(faultOf(file));
    gridfile::setDefaultProfile(gridfile::storeProfile(file.profile));
    listProfiles();
}

void TPreferences::Button4Click() {
    gridfile::removeProfile(ComboBox1->currentData().toUInt());
    listProfiles();
    ComboBox1->setCurrentIndex(0);
    Button4->setEnabled(ComboBox1->count() > 0);
}

}  // namespace gridman

LU_EXPORT void callPreferences() {
    gridman::runEntry("Error in Show Preferences: ", [] { gridman::preferencesWindow.open().showModal(); });
}

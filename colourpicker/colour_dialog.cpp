#include "colourpicker/colour_dialog.h"

#include "gridfile/format/display_links.h"
#include "platform/module.h"
#include "platform/path.h"
#include "platform/ui/app.h"
#include "platform/ui/layout.h"

namespace colourpicker {
namespace {

using namespace platform::ui;

constexpr int helpTopic = 9156;

/// Of the grid that is selected in the Grid Manager, if that is in the process.
void drawLegend() {
    const platform::Module manager = platform::findModule(gridfile::managerLink::module);
    if (auto* draw = manager.proc<gridfile::managerLink::LuDrawLegend>("LuDrawLegend")) draw();
}

}  // namespace

CColourDlg2::CColourDlg2(DataRange range, Stops stops, std::string gridPath, const ReliefShading& shading,
                         bool takeBackShading)
    : Form("Grid Colour Tool", helpTopic),
      Editor(control<SColourControl>("ColourTool1", std::move(range))),
      gridPath_(std::move(gridPath)),
      shading_(shading) {
    layOut();
    Editor->Bar->setTitle(toQt(platform::fileNameOf(gridPath_)));
    Editor->setInflections(std::move(stops));
    Editor->onChanged = [this] { RevertButton->setEnabled(true); };
    RevertButton->setEnabled(false);
    ReliefBox->setChecked(shading.isOn);
    ReliefBox->setEnabled(takeBackShading);
    if (!takeBackShading) ReliefBox->setToolTip("The shading of this grid cannot be changed here.");
    PropertiesButton->setEnabled(shading.isOn && takeBackShading);
    listProfiles();

    on(ReliefBox, &QCheckBox::toggled, [this] {
        shading_.isOn = ReliefBox->isChecked();
        PropertiesButton->setEnabled(shading_.isOn);
    });
    on(ProfileList, &QComboBox::activated, [this] { applyProfile(); });
    bind(PropertiesButton, [this] { editShading(); });
    bind(FlipButton, [this] { Editor->flip(); });
    bind(RevertButton, [this] { Editor->revert(); });
    bind(AddButton, [this] { addProfile(); });
    bind(RemoveButton, [this] { removeProfile(); });
    bind(LoadButton, [this] { loadProfile(); });
    bind(SaveButton, [this] { saveProfile(); });
    bind(LegendButton, drawLegend);
    bind(HelpButton, [] { openHelp(helpFile(), helpTopic); });
    bindOk(OkButton, [this] { checkStopCount(); });
    bindCancel(CancelButton);
}

void CColourDlg2::layOut() {
    ProfileList->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    ProfileList->setMinimumContentsLength(18);
    setContent(
        column({
            grow(Editor),
            hint(
                "Drag a marker to move it and double-click it for its colour; double-click beside it to add one. Keys: "
                "arrows choose, Alt+arrows move, Space colours, Insert adds, Delete removes."),
            row({ReliefBox, PropertiesButton, stretch(), FlipButton, RevertButton}),
            group("Colour profile",
                  fields({{ProfilesLabel, row({grow(ProfileList), AddButton, RemoveButton, LoadButton, SaveButton})}})),
            buttonRow({OkButton, CancelButton, HelpButton}, {LegendButton}),
        }),
        {760, 540});
}

void CColourDlg2::editShading() {
    CHsPropsDlg properties(shading_);
    if (properties.showModal(this) == ModalResult::Ok) shading_ = properties.shading();
}

void CColourDlg2::checkStopCount() {
    const int count = Editor->gradient().count();
    if (count > 0 && count <= gridfile::maxInflections) return;
    messageBox({.text = count == 0 ? "Please enter at least one colour inflection point." : tooManyStops,
                .kind = MessageKind::Warning});
    setModalResult(ModalResult::None);
    Editor->Bar->setFocus();
}

}  // namespace colourpicker

/*
 * Builds the dialog for a grid's colours and connects its controls to the gradient editor, the
 * relief shading and the profile commands. The constructor fills in the opening state first and
 * connects the handlers for shading and profiles afterwards. Edits of the stops live in Editor and
 * those of the shading in shading_, where the caller can read them. The legend is drawn by the
 * Grid Manager from its own grid, so its button is checked again after each reported change. OK
 * passes through checkStopCount, which can refuse it.
 */
#include "colourpicker/colour_dialog.h"

#include <algorithm>

#include "gridfile/format/display_links.h"
#include "gridfile/format/grid_header.h"
#include "platform/module.h"
#include "platform/path.h"
#include "platform/ui/app.h"
#include "platform/ui/layout.h"

namespace colourpicker {
namespace {

using namespace platform::ui;
namespace managerLink = gridfile::managerLink;

constexpr int helpTopic = 9156;

/// Of the grid that is selected in the Grid Manager, if that is in the process.
void drawLegend() {
    // The function is looked up at each call, so nothing is kept from a manager that has since
    // been unloaded. Without it the call does nothing.
    const platform::Module manager = platform::findModule(managerLink::module);
    if (auto* draw = manager.proc<managerLink::LuDrawLegend>("LuDrawLegend")) draw();
}

/// Whether `drawLegend` would show the grid of that path, in these colours.
bool legendWouldShow(const std::string& gridPath, const Stops& stops) {
    const platform::Module manager = platform::findModule(managerLink::module);
    auto* selected = manager.proc<managerLink::luGetCurrentGrid>("luGetCurrentGrid");
    const gridfile::GridHeader* grid = selected ? selected() : nullptr;
    // The path must match as well as the colours, since another grid with the same stops may be
    // selected. The stops are compared in order, and one moved stop is enough for false.
    return grid && grid->surface && grid->gridPath == gridPath && std::ranges::equal(grid->surface->stops(), stops);
}

}  // namespace

// Editor is declared before the other controls and takes the range over; the shading is copied, so
// the caller's own stays untouched.
CColourDlg2::CColourDlg2(DataRange range, Stops stops, std::string gridPath, const ReliefShading& shading,
                         bool takeBackShading)
    : Form("Grid Colour Tool", helpTopic),
      Editor(control<SColourControl>("ColourTool1", std::move(range))),
      gridPath_(std::move(gridPath)),
      shading_(shading) {
    layOut();
    Editor->Bar->setTitle(toQt(platform::fileNameOf(gridPath_)));
    Editor->setInflections(std::move(stops));
    // Set after the opening stops are in place, so that loading them cannot enable Revert through
    // this handler.
    Editor->onChanged = [this] {
        RevertButton->setEnabled(true);
        offerLegend();
    };
    RevertButton->setEnabled(false);
    offerLegend();
    // The box gets its state before its handler is connected. The handler would enable Properties
    // for a checked box even where the shading may not be changed.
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

/// A legend shows what the grid has, which is what is edited here only before the first change.
void CColourDlg2::offerLegend() {
    const bool isTrue = legendWouldShow(gridPath_, Editor->gradient().byValue());
    LegendButton->setEnabled(isTrue);
    LegendButton->setToolTip(isTrue ? ""
                                    : "Press OK first, then draw the legend: it shows the colours that the grid has.");
}

void CColourDlg2::editShading() {
    // The dialog works on its own shading, which is taken over on OK alone; any other ending
    // leaves shading_ as it was.
    CHsPropsDlg properties(shading_);
    if (properties.showModal(this) == ModalResult::Ok) shading_ = properties.shading();
}

void CColourDlg2::checkStopCount() {
    // The count includes stops beyond the grid's values, which are not visible in the editor. From
    // 1 to maxInflections it passes.
    const int count = Editor->gradient().count();
    if (count > 0 && count <= gridfile::maxInflections) return;
    messageBox({.text = count == 0 ? "Please enter at least one colour inflection point." : tooManyStops,
                .kind = MessageKind::Warning});
    // Takes back the result of the OK button, so that the user can correct the stops.
    setModalResult(ModalResult::None);
    Editor->Bar->setFocus();
}

}  // namespace colourpicker

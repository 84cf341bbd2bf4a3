#include "ui/analysis/terrain/slope_form.h"

#include "platform/path.h"
#include "platform/ui/app.h"
#include "ui/frame/forms/unit_fields.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/gate_grid.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using platform::ui::toAnsi;
using platform::ui::toUtf8;

constexpr int helpTopic = 2665;
constexpr int mostCharacters = 260;

}  // namespace

TSlopeandAspect::TSlopeandAspect(GridHeader* gateGrid)
    : ToolForm("Slope and Aspect", helpTopic), source_(GridList, GridNamePanel, GridKinds::Continuous, gateGrid) {
    for (QLineEdit* edit : {SlopeDescription, AspectDescription}) edit->setMaxLength(mostCharacters);
    SlopeBox->setChecked(true);
    AspectBox->setChecked(true);
    TrueNorth->setChecked(true);
    layOut();

    source_.requireFor({OkButton});
    on(GridList, &QComboBox::currentIndexChanged, [this] { ProposeOutputNames(); });
    bindBrowse(SlopeBrowse, SlopeFile);
    bindBrowse(AspectBrowse, AspectFile);
    bindOk(OkButton, [this] { OkButtonClick(); });
    bindCancel(CancelButton);
    ProposeOutputNames();
}

void TSlopeandAspect::layOut() {
    QGroupBox* slope =
        group("Slope parameters",
              fields({{"&Description:", SlopeDescription}, {"&File name:", SlopeFile, SlopeBrowse}, {PercentBox}}));
    QGroupBox* aspect = group("Aspect parameters", fields({{"D&escription:", AspectDescription},
                                                           {"F&ile name:", AspectFile, AspectBrowse},
                                                           {TrueNorth},
                                                           {GridNorth}}));
    connect(SlopeBox, &QCheckBox::toggled, slope, &QWidget::setEnabled);
    connect(AspectBox, &QCheckBox::toggled, aspect, &QWidget::setEnabled);
    setContent(column({fields({{"&Grid:", source_.field()}}), SlopeBox, slope, AspectBox, aspect,
                       buttonRow({OkButton, CancelButton})}),
               {520, 0});
}

void TSlopeandAspect::ProposeOutputNames() {
    if (!source_.grid()) return;
    const QString description = platform::ui::fromAnsi(source_.grid()->description).trimmed();
    // A description has no room for folders.
    const std::string fileName = platform::fileNameOf(source_.grid()->gridPath);
    const QString subject = description.isEmpty() ? platform::ui::toQt(fileName) : description;
    SlopeDescription->setText(TranslateText("Slope Grid of ") + subject);
    AspectDescription->setText(TranslateText("Aspect Grid of ") + subject);
    SlopeFile->setText(source_.proposedName("_Slope.tab"));
    AspectFile->setText(source_.proposedName("_Aspect.tab"));
}

void TSlopeandAspect::OkButtonClick() {
    for (QLineEdit* edit : {SlopeDescription, AspectDescription}) {
        edit->setText(cutToBytes(edit->text(), mostBytesOfGridText));
    }
    const int outputs =
        (SlopeBox->isChecked() ? spatial::OutputSlope : 0) | (AspectBox->isChecked() ? spatial::OutputAspect : 0);
    if (outputs == 0) return refuse("No output options selected", SlopeBox);

    std::vector<std::string> tables;
    for (const auto& [box, file] : {std::pair(SlopeBox, SlopeFile), std::pair(AspectBox, AspectFile)}) {
        if (!box->isChecked()) continue;
        const std::optional<std::string> table = outputName(file);
        if (!table) return;
        tables.push_back(*table);
    }
    if (tables.size() == 2 && tables[0] == tables[1]) return refuse("Grids must have different names.", AspectFile);

    const RunOutcome outcome = runEngine("Creating Grid(s)", [&] {
        return EngineBindings.luCalcSlopeAspectVarA(
            source_.grid(), toUtf8(SlopeFile->text()).c_str(), toUtf8(AspectFile->text()).c_str(),
            toAnsi(SlopeDescription->text()).c_str(), toAnsi(AspectDescription->text()).c_str(), TrueNorth->isChecked(),
            PercentBox->isChecked(), outputs, luUpdateProgress);
    });
    finishRun(outcome, tables);
}

LU_EXPORT void callSlopeGateMode(const char* path) {
    runGateEntry(path, [](GridHeader& grid) {
        if (!grid.isContinuous()) return notice("Please select a numeric grid (.grd) in the Grid Manager.");
        std::optional<TSlopeandAspect> form;
        if (runGuarded("Error in Slope create", [&] { form.emplace(&grid); })) form->showModal();
    });
}

}  // namespace gridman

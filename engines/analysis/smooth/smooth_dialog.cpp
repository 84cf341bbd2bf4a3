// The Smoother, which the host calls up itself.
#include <QCheckBox>
#include <QPushButton>
#include <QRegularExpressionValidator>

#include "engines/analysis/smooth/luSmooth.h"
#include "engines/analysis/smooth/smooth_algorithm.h"
#include "engines/analysis/smooth/texts.h"
#include "engines/dialogs/engine_form.h"
#include "gridfile/format/output_name.h"
#include "gridfile/format/raster_table.h"
#include "platform/path.h"
#include "platform/text.h"
#include "platform/ui/app.h"
#include "platform/ui/layout.h"

namespace smooth {
namespace {

using namespace platform::ui;
using enginedialogs::chosenGrid;

constexpr int helpTopic = 430;

class CSmoothDialog : public enginedialogs::EngineForm {
public:
    explicit CSmoothDialog(platform::Dispatch* host);

    bool hasGrids() const { return InputGrid->count() > 0; }

private:
    void layOut();
    void OnBrowse();
    void OnOK();

    /// The grid's own file, since the table that is called like it may show another.
    std::string inputName() const { return chosenGrid(*InputGrid)->gridPath; }
    std::string outputName() const { return enginedialogs::namedTable(*OutputTable, inputName()); }
    std::string proposedName() const;
    bool passes(const std::string& fault, QWidget* field);
    bool acceptsFields();

    QComboBox* InputGrid = control<QComboBox>("InputGrid");
    QLineEdit* WindowSize = control<QLineEdit>("WindowSize", "3");
    QLineEdit* CentralWeight = control<QLineEdit>("CentralWeight", "2");
    QCheckBox* FillNulls = control<QCheckBox>("FillNulls", "&Fill null cells");
    QLineEdit* OutputTable = control<QLineEdit>("OutputTable");
    QPushButton* BrowseButton = control<QPushButton>("BrowseButton", "&Browse...");
    QPushButton* OkButton = control<QPushButton>("OkButton", "OK");
    QPushButton* CancelButton = control<QPushButton>("CancelButton", "Cancel");

    platform::HostLink host_;
};

CSmoothDialog::CSmoothDialog(platform::Dispatch* host) : EngineForm("Smoother", helpTopic), host_(host) {
    enginedialogs::listOpenGrids(*InputGrid, gridfile::GridType::Continuous, text::settingsKey);
    layOut();
    const auto propose = [this] { enginedialogs::proposeTable(*OutputTable, host_, proposedName()); };
    on(InputGrid, &QComboBox::currentIndexChanged, propose);
    bind(BrowseButton, [this] { OnBrowse(); });
    bindOk(OkButton, [this] { OnOK(); });
    bindCancel(CancelButton);
    if (hasGrids()) propose();
}

void CSmoothDialog::layOut() {
    for (QLineEdit* number : {WindowSize, CentralWeight}) {
        number->setValidator(new QRegularExpressionValidator(QRegularExpression("[0-9]{0,2}"), number));
        number->setFixedWidth(fontMetrics().horizontalAdvance("00000000"));
    }
    const auto withNote = [](QLineEdit* number, const QString& note) { return row({number, grow(hint(note))}); };
    setContent(column({fields({{"&Input grid:", InputGrid},
                               {"&Smoothing window size:", withNote(WindowSize, "cells across: odd, 3 to 21")},
                               {"&Central cell weight:", withNote(CentralWeight, "1 to 21")},
                               {FillNulls},
                               {"Smoothed &grid table:", OutputTable, BrowseButton}}),
                       stretch(), buttonRow({OkButton, CancelButton})}),
               {560, 0});
}

/// The folder keeps its case, which matters on this file system.
std::string CSmoothDialog::proposedName() const {
    const platform::PathParts parts = platform::splitPath(inputName());
    return parts.folder + platform::lowerAscii(parts.stem) + text::outputEnding;
}

void CSmoothDialog::OnBrowse() {
    enginedialogs::browseForTable(*OutputTable, platform::folderExists(outputName()) ? proposedName() : outputName());
}

bool CSmoothDialog::passes(const std::string& fault, QWidget* field) {
    if (!fault.empty()) refuse(toQt(fault).trimmed(), field, text::caption);
    return fault.empty();
}

bool CSmoothDialog::acceptsFields() {
    const std::string output = outputName();
    if (!passes(faultOfWindowSize(WindowSize->text().toInt()), WindowSize) ||
        !passes(faultOfWeight(CentralWeight->text().toInt()), CentralWeight) ||
        !passes(platform::namesSameFile(gridfile::rasterTablePath(inputName()), output) ? text::outputIsInput : "",
                OutputTable) ||
        !passes(faultOfName(output, text::output), OutputTable))
        return false;

    if (gridfile::faultOfName(output, enginedialogs::openFiles(host_)) == gridfile::NameFault::InUse) {
        refuse(toQt(platform::formatInserts(text::outputIsOpen, {output})), OutputTable, "Information");
        return false;
    }
    return mayOverwrite(output, toQt(platform::formatInserts(text::overwrite, {output})), OutputTable);
}

void CSmoothDialog::OnOK() {
    if (!acceptsFields()) return;
    const Window window{WindowSize->text().toInt(), CentralWeight->text().toInt(),
                        FillNulls->isChecked() ? Smoothed::ValuesAndNulls : Smoothed::Values};
    luSmoothAlgorithm algorithm;
    const bool done = enginedialogs::withProgressWindow("Smoothing Grid", [&](platform::ProgressCallback progress) {
        return algorithm.run(inputName(), outputName(), window, progress);
    });
    if (done) {
        host_.openAndMap(outputName());
    } else if (algorithm.wasCancelled()) {
        setModalResult(ModalResult::None);
    } else {
        refuse(toQt(algorithm.errorText()), nullptr, text::caption, toQt(algorithm.errorDetail()));
        if (!algorithm.hasOtherName()) return;
        setModalResult(ModalResult::Ok);
        host_.openAndMap(algorithm.errorDetail());
    }
}

}  // namespace

int luSmoothInitiator(platform::Dispatch* host, std::int32_t owner) {
    ensureApplication();
    runReported([&] {
        CSmoothDialog dialog(host);
        if (dialog.hasGrids()) {
            dialog.showModal(windowOfToken(owner));
        } else {
            messageBox({.text = text::noGrids, .caption = text::caption});
        }
    });
    return 0;
}

}  // namespace smooth

#include "ui/interpolation/wizard/tin_grid_page.h"

#include <cmath>
#include <utility>

#include "engines/tin/grid_box.h"
#include "engines/tin/luTIN.h"
#include "engines/tin/tin_file.h"
#include "platform/path.h"
#include "platform/ui/dialogs.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/forms/start_folder.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/session.h"
#include "ui/interpolation/wizard/table_page.h"
#include "ui/interpolation/wizard/tin_page.h"

namespace gridman {
namespace {

std::optional<DataExtents> extentsOfNetwork(const std::string& tinFile) {
    try {
        const tin::TinFileHeader header = tin::readTinHeader(tinFile);
        const geometry::Box& box = header.extent;
        if (!(box.width() > 0 && box.height() > 0 && std::isfinite(box.diagonal()) && header.vertexCount > 0))
            return {};
        return DataExtents{box, header.zmin, header.zmax, header.vertexCount};
    } catch (const std::runtime_error&) {
        return {};
    }
}

}  // namespace

TinGridPage::TinGridPage(TInterpolateWizard& wizard) : GridPage(wizard, "TabSheet7", "TIN Interpolation") {
    setContent(
        "A fifth-order surface runs smoothly through the points and may leave the samples' range; a linear one is "
        "flat within each triangle and stays in it.",
        {
            group("Surface", fields({
                                 {row({grow(NTIBitBtn6), grow(NTIBitBtn7)})},
                                 {"Weight f&actor:", number(DoubleEdit12)},
                                 {"&Exponent:", number(DoubleEdit13)},
                             })),
            gridGroup("Cell &size:", DoubleEdit11, Edit14, "Button26"),
            CheckBox2,
        },
        buttonRow({Button25, Button24, cancelButton()}, {extentsButton("Button33", "E&xtents...")}));
    refuseUpTo(DoubleEdit12, 1, "Weight Factor must be greater than 1");
    refuseFrom(DoubleEdit12, 100, "Weight Factor must be less than 100");
    refuseUpTo(DoubleEdit13, 0, "Exponent must be greater than 0");
    refuseFrom(DoubleEdit13, 20, "Exponent must be less than 20");
    form.bind(NTIBitBtn6, [this] { NTIBitBtn6Click(); });
    form.bind(NTIBitBtn7, [this] { NTIBitBtn7Click(); });
    chooseSolution(true);
}

void TinGridPage::continueWith(const std::string& tinFile, const DataExtents& points, const QString& outputName) {
    if (!load(tinFile)) return;
    const int revision = wizard.points.valuesRevision();
    if (std::exchange(preparedFor_, revision) == revision) {
        showEstimate();
        return open();
    }
    isSavedNetwork_ = false;
    Edit14->setText(freeOutputName(outputName));
    prepare(points);
}

void TinGridPage::openSavedNetwork() {
    const std::optional<std::string> path = platform::ui::chooseFileToOpen(
        {.title = TranslateText("Open .tri File"), .filter = TranslateText(triFilter), .folder = folderToReadFrom({})});
    if (!path) return;
    rememberDirectoryOf(*path);
    const std::optional<DataExtents> vertices = load(*path);
    if (!vertices) return;
    isSavedNetwork_ = true;
    preparedFor_ = 0;
    Edit14->setText(platform::ui::toQt(freeOutputName(platform::replaceExtension(*path, ".tab"))));
    prepare(*vertices);
    Button24->setFocus();
}

std::optional<DataExtents> TinGridPage::load(const std::string& tinFile) {
    std::optional<DataExtents> vertices = extentsOfNetwork(tinFile);
    if (vertices) {
        TinFileName = tinFile;
        networkExtent_ = vertices->box;
    } else {
        notice("Error reading TRI file");
    }
    return vertices;
}

void TinGridPage::setDefaults() {
    proposeCellSize(data().cellSizeFor(500));
}

GridDimensions TinGridPage::dimensions(double cellSize) const {
    const geometry::Box cells = tin::gridBoxInCells(networkExtent_, cellSize);
    return GridDimensions::of(cells.width() + 1, cells.height() + 1);
}

void TinGridPage::chooseSolution(bool isFifthOrder) {
    NTIBitBtn6->setDown(isFifthOrder);
    NTIBitBtn7->setDown(!isFifthOrder);
    enableField(DoubleEdit12, isFifthOrder);
    enableField(DoubleEdit13, isFifthOrder);
}

void TinGridPage::Button25Click() {
    if (isSavedNetwork_) return wizard.TabSheet2->Button12Click();
    wizard.TabSheet6->open();
}

void TinGridPage::Button24Click() {
    const std::optional<std::string> output = form.outputName(Edit14);
    if (!output) return;
    const std::string kvfName = platform::replaceExtension(*output, ".kvf");
    if (CheckBox2->isChecked() && !mayWriteInterchangeFiles(kvfName)) return form.setModalResult(ModalResult::None);
    form.finishRun(run(*output, kvfName), *output);
}

bool TinGridPage::mayWriteInterchangeFiles(std::string kvfName) {
    // One question serves for the pair of files.
    const bool hasKvf = platform::fileExists(platform::resolvePath(kvfName));
    return CheckOutputFileName(kvfName, hasKvf ? "kvf" : "kvd") == OutputCheck::Usable;
}

RunOutcome TinGridPage::run(const std::string& output, const std::string& kvfName) {
    const double cellSize = DoubleEdit11->Value();
    const int writesKvf = CheckBox2->isChecked() ? 1 : 0;
    if (NTIBitBtn6->Down()) {
        return runEngine<decltype(tin::luCellTriAkimaRun)>(
            "luTIN.dll", "luCellTriAkimaRun", "Creating 5th Order TIN Interpolation", [&](auto* interpolate) {
                return interpolate(TinFileName.c_str(), output.c_str(), cellSize, DoubleEdit12->Value(),
                                   DoubleEdit13->Value(), writesKvf, kvfName.c_str(), luUpdateProgress);
            });
    }
    return runEngine<decltype(tin::luCellTriLinearRun)>(
        "luTIN.dll", "luCellTriLinearRun", "Creating Linear TIN Interpolation", [&](auto* interpolate) {
            return interpolate(TinFileName.c_str(), output.c_str(), cellSize, writesKvf, kvfName.c_str(),
                               luUpdateProgress);
        });
}

}  // namespace gridman

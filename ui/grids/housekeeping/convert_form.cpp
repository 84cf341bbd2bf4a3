#include "ui/grids/housekeeping/convert_form.h"

#include <QHeaderView>

#include "gridfile/grid_creation.h"
#include "platform/path.h"
#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
#include "ui/frame/controls/empty_hint.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/forms/start_folder.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/open_grids.h"
#include "ui/frame/session/session.h"
#include "ui/frame/session/unit_list.h"
#include "ui/grids/housekeeping/version_conversion.h"

namespace gridman {
namespace {

constexpr int helpTopic = 420;

}  // namespace

using platform::ui::toQt;
using platform::ui::toUtf8;

TConvertGRD::TConvertGRD() : ToolForm("Convert Grid to Version 2.0", helpTopic) {
    layOut();
    for (const GridUnitCode unit : conversionUnits) ComboBox1->addItem(UnitNameFromCode(unit));
    ComboBox1->addItem(TranslateText("Test Error Message"));

    on(PTShellTree1->selectionModel(), &QItemSelectionModel::currentChanged, [this] { PTShellTree1Change(); });
    on(PTShellList1, &QListWidget::itemSelectionChanged, [this] { PTShellList1Click(); });
    bindBrowse(Button1, Edit1);
    bindDefault(Button2, ModalResult::None, [this] { Button2Click(); });
    bindCancel(Button3);
}

void TConvertGRD::layOut() {
    folders_->setFilter(QDir::AllDirs | QDir::NoDotAndDotDot);
    folders_->setRootPath("/");
    PTShellTree1->setModel(folders_);
    PTShellTree1->setHeaderHidden(true);
    PTShellTree1->setIndentation(14);
    PTShellTree1->header()->setStretchLastSection(false);
    PTShellTree1->header()->setSectionResizeMode(0, QHeaderView::ResizeToContents);
    for (int detail = 1; detail < folders_->columnCount(); ++detail) PTShellTree1->hideColumn(detail);
    // The folders above the chosen one are read in the background, and would push it out of sight.
    on(folders_, &QFileSystemModel::layoutChanged, [this] {
        if (!PTShellTree1->underMouse()) PTShellTree1->scrollTo(PTShellTree1->currentIndex());
    });
    PTShellList1->setSelectionMode(QAbstractItemView::ExtendedSelection);
    hintWhileEmpty(PTShellList1, TranslateText("No grids in this folder"));

    setContent(column({
                   grow(row({grow(captioned("F&older:", PTShellTree1)), grow(captioned("G&rids:", PTShellList1))})),
                   fields({{"&Grid type:", row({ComboBox1, stretch()})}, {"&File name:", Edit1, Button1}}),
                   buttonRow({Button2, Button3}),
               }),
               {540, 400});
}

void TConvertGRD::FormShow() {
    const std::string start = startFolder(CurrentGrid() ? CurrentGrid()->tablePath : "");
    if (platform::folderExists(start)) PTShellTree1->setCurrentIndex(folders_->index(toQt(start)));
    PTShellTree1Change();
    PTShellTree1->setFocus();
}

std::string TConvertGRD::chosenFolder() const {
    const std::string folder = toUtf8(folders_->filePath(PTShellTree1->currentIndex()));
    return folder.empty() || folder.ends_with('/') ? folder : folder + '/';
}

void TConvertGRD::PTShellTree1Change() {
    PTShellList1->clear();
    const std::string folder = chosenFolder();
    if (!folder.empty()) {
        for (const std::string& file : platform::findFiles(folder + "*.grd")) {
            auto* entry = new QListWidgetItem(toQt(platform::fileNameOf(file)), PTShellList1);
            entry->setToolTip(toQt(file));
        }
    }
    PTShellList1Click();
}

std::vector<std::string> TConvertGRD::selectedFiles() const {
    std::vector<std::string> files;
    for (int row = 0; row < PTShellList1->count(); ++row) {
        const QListWidgetItem* entry = PTShellList1->item(row);
        if (entry->isSelected()) files.push_back(chosenFolder() + toUtf8(entry->text()));
    }
    return files;
}

void TConvertGRD::PTShellList1Click() {
    const std::vector<std::string> files = selectedFiles();
    const bool isSingle = files.size() == 1;
    enableField(Edit1, isSingle);
    Button1->setEnabled(isSingle);
    Button2->setEnabled(!files.empty());
    Edit1->setText(isSingle ? toQt(platform::replaceExtension(files.front(), "") + "_lu2.Tab") : QString());
}

void TConvertGRD::Button2Click() {
    const std::vector<std::string> files = selectedFiles();
    if (files.size() == 1) convertOne(files.front());
    if (files.size() > 1) convertSeveral(files);
}

void TConvertGRD::convertOne(const std::string& input) {
    const std::optional<std::string> output = outputName(Edit1);
    if (!output) return;
    const RunOutcome outcome = runEngine("Converting Grid ", [&] {
        return ConvertGridToVersion2(input, *output, ComboBox1->currentIndex(), luUpdateProgress);
    });
    if (outcome == RunOutcome::Done) notice("File Converted.");
}

void TConvertGRD::convertSeveral(const std::vector<std::string>& inputs) {
    const std::optional<std::string> target =
        platform::ui::chooseFolder(TranslateText("Select Output Directory"), chosenFolder());
    if (!target) return;
    if (platform::isSameFile(*target, chosenFolder())) {
        return notice("You cannot convert these files in the same directory");
    }

    int converted = 0;
    for (const std::string& input : inputs) {
        std::string output = platform::joinPath(*target, platform::fileNameOf(input));
        if (CheckOutputFileName(output, "tab") != OutputCheck::Usable) continue;
        const LuErrorCode status = callEngine(TranslateText("Converting Grid ") + toQt(input), [&] {
            return ConvertGridToVersion2(input, output, ComboBox1->currentIndex(), luUpdateProgress);
        });
        const bool isElsewhere = status == gridfile::status::savedUnderOtherName;
        if (status == 0 || isElsewhere) ++converted;
        if (status == 0) continue;
        if (status != gridfile::status::cancelled && !isElsewhere)
            plainNotice(TranslateText("Error for Grid: ") + toQt(input));
        if (!ShowEngineError()) break;
    }
    plainNotice(TranslateText("Files Converted.") + TranslateText(" (%1 of %2)").arg(converted).arg(inputs.size()));
}

}  // namespace gridman

LU_EXPORT void callConvertGrid() {
    gridman::runEntry({}, [] { gridman::TConvertGRD().showModal(); });
}

/*
 * Backs the forms that ask for an input grid and an output table. Grids come from the spatial
 * library's list of open ones; the drop-down stores their pointers, and chosenGrid hands one back.
 * A table name is proposed clear of open and existing files, may be browsed for or typed, and is
 * completed with the input's folder. mayOverwrite then checks it against the disk, and a refusal
 * there or in refuse goes through stayAt, which keeps the form open.
 */
#include "engines/dialogs/engine_form.h"

#include <algorithm>
#include <vector>

#include "gridfile/VKGridApi.h"
#include "gridfile/format/grid_place.h"
#include "platform/agreed_loss.h"
#include "platform/file_set.h"
#include "platform/numbers.h"
#include "platform/path.h"
#include "platform/registry.h"
#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/reported_host.h"

namespace enginedialogs {
namespace {

using namespace platform::ui;

// The count sizes the buffer before the library fills it. After a failed call the buffer would
// still hold null pointers, so the list is emptied instead.
std::vector<gridfile::GridHeader*> openGrids() {
    std::vector<gridfile::GridHeader*> grids(gridfile::luGetNumGridsOpen());
    if (!grids.empty() && gridfile::luGetOpenGridStructs(grids.data()) != 0) grids.clear();
    return grids;
}

// The first key that holds the setting decides, even with 0: 0 under the tool's key beats 1 among
// the preferences. With neither, only file names show.
bool showsFullPaths(std::string_view settingsKey) {
    for (const std::string_view path : {settingsKey, platform::lumatraKey}) {
        const auto key = platform::RegKey::open(platform::RegRoot::User, path);
        if (const auto setting = key ? key->number("GM2") : std::nullopt) return *setting != 0;
    }
    return false;
}

}  // namespace

void EngineForm::refuse(const QString& text, QWidget* field, const QString& caption, const QString& detail) {
    messageBox({.text = text, .detail = detail, .caption = caption});
    stayAt(field);
}

// True without a question when nothing would be replaced. The name is settled and noted before the
// files are looked up, so keep that order.
bool EngineForm::mayOverwrite(const std::string& table, const QString& question, QLineEdit* field) {
    platform::settleFiles(table);
    platform::noteChosenName(table, gridfile::markOfGrid(table));
    const std::vector<std::string> files = gridfile::filesInPlaceOfGrid(table);
    if (files.empty()) return true;
    QStringList names;
    for (const std::string& file : files) names << toQt(file);

    // Enter and Escape both mean No, so files are given up only by a deliberate Yes.
    const ModalResult answer = messageBox({.text = question,
                                           .detail = names.join('\n'),
                                           .caption = "Warning",
                                           .kind = MessageKind::Warning,
                                           .buttons = {MessageButton::Yes, MessageButton::No},
                                           .defaultButton = MessageButton::No,
                                           .cancelButton = MessageButton::No});
    // Consent covers exactly the files that the question listed.
    if (answer == ModalResult::Yes)
        std::ranges::for_each(files, platform::agreeToLose);
    else
        stayAt(field);
    return answer == ModalResult::Yes;
}

// Clearing the modal result is what keeps the form open, so it happens even without a field. Text
// is selected so that typing replaces the rejected entry.
void EngineForm::stayAt(QWidget* field) {
    setModalResult(ModalResult::None);
    if (!field) return;
    field->setFocus(Qt::TabFocusReason);
    if (auto* edit = qobject_cast<QLineEdit*>(field)) edit->selectAll();
}

void listOpenGrids(QComboBox& list, gridfile::GridType type, std::string_view settingsKey) {
    std::vector<gridfile::GridHeader*> grids = openGrids();
    std::erase_if(grids, [type](const gridfile::GridHeader* grid) { return grid->type != type; });

    const bool withFolders = showsFullPaths(settingsKey);
    const auto label = [withFolders](const gridfile::GridHeader* grid) {
        return toQt(withFolders ? grid->gridPath : platform::fileNameOf(grid->gridPath));
    };
    // Sorts by the text shown, ignoring case. Grids of the same name in different folders keep
    // their order.
    std::ranges::stable_sort(grids, {}, [&](const gridfile::GridHeader* grid) { return label(grid).toCaseFolded(); });

    // A long path must not widen the form.
    list.setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    list.setMinimumContentsLength(20);
    for (gridfile::GridHeader* grid : grids) {
        // The item only borrows the grid, so its pointer is good no longer than the grid stays
        // open.
        list.addItem(label(grid), QVariant::fromValue(static_cast<void*>(grid)));
        list.setItemData(list.count() - 1, toQt(grid->gridPath), Qt::ToolTipRole);
        // Qt selects the first item added to an empty list, which therefore remains chosen if the
        // current grid is of another type.
        if (grid == spatial::luGetCurrentGrid()) list.setCurrentIndex(list.count() - 1);
    }
}

const gridfile::GridHeader* chosenGrid(const QComboBox& list) {
    return static_cast<const gridfile::GridHeader*>(list.currentData().value<void*>());
}

void browseForTable(QLineEdit& field, const std::string& proposed) {
    const auto chosen = chooseFileToSave({.title = "Save Table As",
                                          .filter = "Kestova Tables (*.tab)|*.tab",
                                          .defaultExtension = "tab",
                                          .folder = platform::folderOf(proposed),
                                          .name = platform::fileNameOf(proposed)});
    if (chosen) field.setText(toQt(*chosen));
}

// With the input D:\maps\dem.tab, "slope" becomes D:\maps\slope, while "sub\slope" has a folder
// and stays as typed. An empty field gives an empty name, and no extension is added.
std::string namedTable(const QLineEdit& field, const std::string& inputGrid) {
    const std::string name = toUtf8(field.text().trimmed());
    const bool standsAlone = !name.empty() && platform::folderOf(name).empty();
    return standsAlone ? platform::folderOf(inputGrid) + name : name;
}

// Files on disk count as taken too, not only those that are open.
void proposeTable(QLineEdit& field, const platform::HostLink& host, const std::string& name) {
    const auto hasFiles = [](const std::string& table) { return !gridfile::filesInPlaceOfGrid(table).empty(); };
    field.setText(toQt(gridfile::freeName(name, openFiles(host), hasFiles)));
}

std::vector<std::string> openFiles(const platform::HostLink& host) {
    std::vector<std::string> files;
    const auto count = platform::leadingInteger(EvaluateHostExpressionReported(host, "numTables()"));
    for (int number = 1; number <= count; ++number)
        files.push_back(EvaluateHostExpressionReported(host, "TableInfo (" + std::to_string(number) + ",19)"));
    // A grid contributes two names, its own file and its table's.
    for (const gridfile::GridHeader* grid : openGrids()) files.insert(files.end(), {grid->gridPath, grid->tablePath});
    return files;
}

}  // namespace enginedialogs

#include "ui/analysis/reclass/regroup_form.h"

#include "platform/path.h"
#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
#include "ui/analysis/reclass/class_edit_form.h"
#include "ui/frame/controls/empty_hint.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/session/gate_grid.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using Node = QTreeWidgetItem;

constexpr int helpTopic = 3547;

/// Each with its line break, and no more than a message box has room for.
QString asLines(QStringList lines) {
    constexpr int mostLines = 25;
    if (lines.size() > mostLines) {
        lines = lines.first(mostLines - 1) << TranslateText("... and %1 more").arg(lines.size() - mostLines + 1);
    }
    return lines.join('\n') + '\n';
}

}  // namespace

TGRCReclass::TGRCReclass(const GridHeader& grid)
    : ToolForm("Classified Grid Reclassification Tool", helpTopic),
      grid_(grid),
      regrouping_(*TreeView1, *TreeView2, grid) {
    layOut();
    linkTrees();
    Edit7->setText(platform::ui::toQt(freeOutputName(platform::replaceExtension(grid.gridPath, "") + "_Reclass.tab")));
    bind(Button3, [this] { Button3Click(); });
    bind(Button1, [this] { Button1Click(); });
    bind(Button5, [this] { Button5Click(); });
    bind(Button16, [this] { Button16Click(); });
    bind(Button13, [this] { Button13Click(); });
    bind(Button14, [this] { Button14Click(); });
    bind(Button9, [this] { Button9Click(); });
    bind(Button10, [this] { Button10Click(); });
    bindBrowse(Button15, Edit7);
    bindOk(Button11, [this] { Button11Click(); });
    bindCancel(Button12);
    on(&openGrids(), &OpenGrids::removed, [this, wasListed = openGrids().rowOf(&grid) >= 0] {
        if (wasListed && openGrids().rowOf(&grid_) < 0) setModalResult(ModalResult::Cancel);
    });
    showAssigned();
    TreeView1->setFocus();
}

void TGRCReclass::layOut() {
    constexpr int arrowWidth = 40;
    for (QPushButton* arrow : {Button3, Button1}) {
        // Underlined, the signs would read as "at least" and "at most".
        const QKeySequence key = arrow->shortcut();
        arrow->setText(arrow->text().remove('&'));
        arrow->setShortcut(key);
        arrow->setFixedWidth(arrowWidth);
    }
    Button3->setToolTip("Assigns the selected original class to the selected new class");
    Button1->setToolTip("Takes the selected assigned classes out of the new class");
    ListBox1->setSelectionMode(QAbstractItemView::ExtendedSelection);
    ListBox1->setMinimumWidth(160);
    hintWhileEmpty(ListBox1, TranslateText("None"));
    setContent(
        column({
            grow(row({
                grow(captioned("&Original classes:", TreeView1), 4),
                column({stretch(), Button3, Button1, stretch()}),
                grow(captioned("&New classes:", TreeView2), 4),
                grow(captioned("Assigned &class(es):", ListBox1), 3),
            })),
            row({grow(hint("Drag every original class onto a new one. Double-click a new class to change its name "
                           "or colour.")),
                 Button5, Button16, Button14, Button13}),
            fields({{"&File name:", Edit7, Button15}}),
            buttonRow({Button11, Button12}, {Button9, Button10}),
        }),
        {780, 500});
}

void TGRCReclass::linkTrees() {
    TreeView1->setDragDropMode(QAbstractItemView::DragOnly);
    TreeView2->canDrop = [this](const Node& dragged, const Node& target) {
        if (dragged.treeWidget() == TreeView2) return regrouping_.canMove(&dragged, &target);
        return dragged.treeWidget() == TreeView1 && regrouping_.canAssign(&dragged, &target);
    };
    TreeView2->onDrop = [this](Node& dragged, Node& target) {
        const bool isMoved = dragged.treeWidget() == TreeView2;
        isMoved ? regrouping_.move(dragged, target) : regrouping_.assign(dragged, target);
        select(isMoved ? &dragged : &target);
    };
    on(TreeView1, &QTreeWidget::currentItemChanged, [this] { enableCommands(); });
    on(TreeView2, &QTreeWidget::currentItemChanged, [this] { showAssigned(); });
    on(TreeView2, &QTreeWidget::itemDoubleClicked, [this] { TreeView2DblClick(); });
    on(ListBox1, &QListWidget::itemSelectionChanged, [this] { enableCommands(); });
}

void TGRCReclass::select(Node* node) {
    TreeView2->setCurrentItem(node);
    showAssigned();
}

void TGRCReclass::showAssigned() {
    ListBox1->clear();
    if (const Node* node = TreeView2->currentItem()) ListBox1->addItems(regrouping_.assignedTo(*node));
    enableCommands();
}

void TGRCReclass::enableCommands() {
    const Node* node = TreeView2->currentItem();
    Button3->setEnabled(regrouping_.canAssign(TreeView1->currentItem(), node));
    Button1->setEnabled(ListBox1->selectionModel()->hasSelection());
    Button5->setEnabled(node != nullptr);
    Button16->setEnabled(node != nullptr && !regrouping_.isNullClass(node));
}

void TGRCReclass::Button3Click() {
    if (!regrouping_.canAssign(TreeView1->currentItem(), TreeView2->currentItem())) return;
    regrouping_.assign(*TreeView1->currentItem(), *TreeView2->currentItem());
    TreeView1->setFocus();
    showAssigned();
}

void TGRCReclass::Button1Click() {
    for (int entry = ListBox1->count(); entry-- > 0;) {
        if (ListBox1->item(entry)->isSelected()) regrouping_.unassign(*TreeView2->currentItem(), entry);
    }
    ListBox1->setFocus();
    showAssigned();
}

void TGRCReclass::Button5Click() {
    TgrcReclassEdit dialog;
    if (!TreeView2->currentItem() || dialog.showModal() != ModalResult::Ok) return;
    select(regrouping_.add(*TreeView2->currentItem(), dialog.name(), dialog.colour()));
}

void TGRCReclass::TreeView2DblClick() {
    Node* node = TreeView2->currentItem();
    if (!regrouping_.isChangeable(node)) return;
    TgrcReclassEdit dialog(node->text(0), swatchOf(*node));
    if (dialog.showModal() != ModalResult::Ok) return;
    node->setText(0, dialog.name());
    if (const std::optional<QColor> colour = dialog.colour()) setSwatch(*node, *colour);
}

void TGRCReclass::Button16Click() {
    Node* node = TreeView2->currentItem();
    if (!node || regrouping_.isNullClass(node)) return;
    Node* group = node->parent();
    Node* next = group ? group->child(group->indexOfChild(node) + 1) : nullptr;
    select(nullptr);
    regrouping_.remove(*node);
    select(next ? next : group ? group : TreeView2->root());
}

void TGRCReclass::Button14Click() {
    select(TreeView2->root());
    regrouping_.reduce();
}

bool TGRCReclass::checkAssigned() {
    const QStringList names = regrouping_.unassigned();
    if (names.isEmpty()) return true;
    plainNotice(TranslateText("Unassigned Classes: ") + "\n\n" + asLines(names));
    TreeView1->setFocus();
    return false;
}

void TGRCReclass::Button13Click() {
    if (checkAssigned()) notice("All Classes have been re-assigned");
}

void TGRCReclass::Button9Click() {
    const std::optional<std::string> path = platform::ui::chooseFileToOpen({
        .title = TranslateText("Load Saved Profile"),
        .filter = TranslateText("Reclass Profiles (*.pfr)|*.pfr"),
        .folder = profilePath_.empty() ? LastOutputDirectory : platform::folderOf(profilePath_),
        .name = platform::fileNameOf(profilePath_),
    });
    if (!path) return;
    const std::vector<ProfileClass> profile = ClassReclassProfileFile::read(*path);
    if (profile.empty()) return notice("Invalid Profile");
    profilePath_ = *path;
    select(nullptr);
    QStringList unknown = regrouping_.apply(profile);
    showAssigned();
    for (QString& line : unknown) line.prepend(TranslateText("Class not found:"));
    if (!unknown.isEmpty()) plainNotice(asLines(unknown).trimmed());
}

void TGRCReclass::Button10Click() {
    const std::vector<ProfileClass> profile = regrouping_.profile();
    if (profile.empty()) return notice("No classes assigned. Save profile cancelled");
    std::optional<std::string> path = platform::ui::chooseFileToSave({
        .title = TranslateText("Save Reclass Profile"),
        .filter = TranslateText("Reclass Profile (*.pfr)|*.pfr"),
        .defaultExtension = "pfr",
        .folder = LastOutputDirectory,
        .name = "*.pfr",
    });
    if (!path || CheckOutputFileName(*path, "pfr") != OutputCheck::Usable) return;
    ClassReclassProfileFile::write(*path, profile);
    profilePath_ = *path;
}

void TGRCReclass::Button11Click() {
    if (!checkAssigned()) return setModalResult(ModalResult::None);
    const std::optional<std::string> table = outputName(Edit7);
    if (table) finishRun(runRegrouping(grid_, regrouping_.plan(), *table), *table);
}

void regroupClasses(const GridHeader& grid) {
    if (!grid.isClassified()) return notice("Please select a classified grid (.grc).");
    TGRCReclass(grid).showModal();
}

}  // namespace gridman

LU_EXPORT void callReclassGRCGateMode(const char* path) {
    gridman::runGateEntry(path, gridman::regroupClasses);
}

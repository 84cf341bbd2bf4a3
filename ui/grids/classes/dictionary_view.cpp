#include "ui/grids/classes/dictionary_view.h"

#include <QDrag>
#include <QDropEvent>
#include <QKeyEvent>

namespace gridman {

DictionaryView::DictionaryView(QWidget* parent) : LegendTree(parent) {
    setRootIsDecorated(true);
    setEditTriggers(EditKeyPressed | SelectedClicked);
    setDragDropMode(InternalMove);
    setDragDropOverwriteMode(true);  // a node is dropped on another, never between two
    setAutoExpandDelay(700);
    const auto tellDoubleClick = [this] {
        if (OnDblClick) OnDblClick();
    };
    // Queued, so that the view first calls off the renaming which the first of the two clicks has asked for.
    connect(this, &QTreeWidget::doubleClicked, this, tellDoubleClick, Qt::QueuedConnection);
}

bool DictionaryView::edit(const QModelIndex& index, EditTrigger trigger, QEvent* event) {
    QTreeWidgetItem* node = itemFromIndex(index);
    if (!OnEdited || !node || node == root()) return false;
    // Only now, since telling the view of it for each of thousands of classes would take long.
    node->setFlags(node->flags() | Qt::ItemIsEditable);
    const bool isEdited = LegendTree::edit(index, trigger, event);
    if (QWidget* editor = indexWidget(index)) {
        edited_ = index;
        editor->installEventFilter(this);
    }
    return isEdited;
}

void DictionaryView::commitData(QWidget* editor) {
    QTreeWidgetItem* node = itemFromIndex(edited_);
    if (!node) return;
    const QString oldText = node->text(0);
    LegendTree::commitData(editor);
    if (node->text(0) != oldText) OnEdited(*node, oldText);
}

bool DictionaryView::eventFilter(QObject* watched, QEvent* event) {
    const bool typesQuote = event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->text() == "\"";
    return typesQuote || LegendTree::eventFilter(watched, event);
}

void DictionaryView::keyPressEvent(QKeyEvent* event) {
    if (event->matches(QKeySequence::Cut)) {
        cut_ = currentIndex();
    } else if (event->matches(QKeySequence::Paste)) {
        requestMove(itemFromIndex(cut_), currentItem());
    } else if (event->key() == Qt::Key_Space && OnDblClick) {
        OnDblClick();
    } else {
        LegendTree::keyPressEvent(event);
    }
}

void DictionaryView::startDrag(Qt::DropActions /*actions*/) {
    if (!OnDragDrop || !currentItem() || currentItem() == root()) return;
    // Qt's own drag would delete the node afterwards.
    auto* drag = new QDrag(this);
    drag->setMimeData(mimeData({currentItem()}));
    drag->exec(Qt::MoveAction);
}

void DictionaryView::dropEvent(QDropEvent* event) {
    stopAutoScroll();
    setState(NoState);
    viewport()->update();
    event->accept();
    requestMove(currentItem(), itemAt(event->position().toPoint()));
}

void DictionaryView::requestMove(QTreeWidgetItem* moved, QTreeWidgetItem* target) const {
    if (OnDragDrop && moved && target) OnDragDrop(*moved, *target);
}

}  // namespace gridman

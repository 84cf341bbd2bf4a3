#include "ui/analysis/reclass/new_class_tree.h"

#include <QDropEvent>
#include <QHeaderView>
#include <QKeyEvent>
#include <QStyledItemDelegate>

#include "platform/ui/app.h"

namespace gridman {
namespace {

QTreeWidgetItem* draggedNode(const QDropEvent& event) {
    const auto* tree = qobject_cast<QTreeWidget*>(event.source());
    return tree ? tree->currentItem() : nullptr;
}

}  // namespace

NewClassTree::NewClassTree(QWidget* parent) : LegendTree(parent) {
    setDragDropMode(DragDrop);
    setDropIndicatorShown(false);
    setExpandsOnDoubleClick(false);
    // The second column has room for a small number.
    setColumnCount(2);
    setAllColumnsShowFocus(true);
    setItemDelegateForColumn(1, new QStyledItemDelegate(this));
    header()->setStretchLastSection(false);
    header()->setSectionResizeMode(0, QHeaderView::Stretch);
    setColumnWidth(1, fontMetrics().horizontalAdvance("00000"));
}

void NewClassTree::dragMoveEvent(QDragMoveEvent* event) {
    LegendTree::dragMoveEvent(event);  // scrolls near the edges
    const QTreeWidgetItem* dragged = draggedNode(*event);
    const QTreeWidgetItem* target = itemAt(event->position().toPoint());
    event->setAccepted(dragged && target && canDrop(*dragged, *target));
}

void NewClassTree::dropEvent(QDropEvent* event) {
    stopAutoScroll();
    setState(NoState);
    // After a move Qt would take the dragged node out of its tree.
    event->setDropAction(Qt::CopyAction);
    event->setAccepted(drop(draggedNode(*event), itemAt(event->position().toPoint())));
}

bool NewClassTree::drop(QTreeWidgetItem* dragged, QTreeWidgetItem* target) {
    return dragged && target && canDrop(*dragged, *target) &&
           platform::ui::runReported([&] { onDrop(*dragged, *target); });
}

void NewClassTree::keyPressEvent(QKeyEvent* event) {
    if (event->matches(QKeySequence::Cut)) {
        cut_ = currentIndex();
    } else if (event->matches(QKeySequence::Paste)) {
        drop(itemFromIndex(cut_), currentItem());
    } else if (event->key() == Qt::Key_F2 && currentItem()) {
        Q_EMIT itemDoubleClicked(currentItem(), 0);
    } else {
        LegendTree::keyPressEvent(event);
    }
}

}  // namespace gridman

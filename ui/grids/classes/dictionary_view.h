#pragma once

#include <QPersistentModelIndex>
#include <functional>

#include "platform/door.h"
#include "ui/grids/legends/legend_tree.h"

namespace gridman LU_DOOR {

/// A legend tree in which the user renames nodes and moves them, by dragging or by cut and paste. It only tells what
/// they ask for.
class DictionaryView : public LegendTree {
public:
    explicit DictionaryView(QWidget* parent = nullptr);

    /// Hears of a node that has its new text already. Without it no node can be renamed.
    std::function<void(QTreeWidgetItem& node, const QString& oldText)> OnEdited;
    /// Asked to move a node. Without it none can be moved.
    std::function<void(QTreeWidgetItem& moved, QTreeWidgetItem& target)> OnDragDrop;
    /// A double click, or the space bar, on the current node.
    std::function<void()> OnDblClick;

protected:
    bool edit(const QModelIndex& index, EditTrigger trigger, QEvent* event) override;
    void commitData(QWidget* editor) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void startDrag(Qt::DropActions actions) override;
    void dropEvent(QDropEvent* event) override;

private:
    void requestMove(QTreeWidgetItem* moved, QTreeWidgetItem* target) const;

    QPersistentModelIndex edited_;
    QPersistentModelIndex cut_;
};

}  // namespace gridman

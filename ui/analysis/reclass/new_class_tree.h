#pragma once

#include <QPersistentModelIndex>
#include <functional>

#include "platform/door.h"
#include "ui/grids/legends/legend_tree.h"

namespace gridman LU_DOOR {

/// A class tree on whose nodes others can be dropped, its own or those of another tree. It changes nothing itself but
/// asks and tells its form. Cut and Paste do by key what dragging inside it does; F2 counts as a double click.
class NewClassTree : public LegendTree {
public:
    explicit NewClassTree(QWidget* parent);

    std::function<bool(const QTreeWidgetItem& dragged, const QTreeWidgetItem& target)> canDrop;
    std::function<void(QTreeWidgetItem& dragged, QTreeWidgetItem& target)> onDrop;

protected:
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    /// Tells the form of a drop. False when either node is missing, or the form refuses.
    bool drop(QTreeWidgetItem* dragged, QTreeWidgetItem* target);

    QPersistentModelIndex cut_;
};

}  // namespace gridman

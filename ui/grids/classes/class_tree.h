#pragma once

#include <QString>
#include <QTreeWidgetItem>
#include <vector>

#include "gridfile/format/grid_header.h"
#include "platform/door.h"

/// The edits of a tree that `BuildDictionaryTree` has made. A class is named by the texts of the nodes on the way to
/// it, the root's aside, with "/" between them. None of this needs a view, and no step costs more than one walk of the
/// tree.
namespace gridman LU_DOOR {

bool isClassNode(const QTreeWidgetItem& node);
/// Whether a node is a group: neither a class nor the root.
bool isGroupNode(const QTreeWidgetItem& node);
int countNodes(const QTreeWidgetItem& root);

struct ClassPath {
    QTreeWidgetItem* node;
    QString name;
};

/// All classes with their names, in the order of the tree.
std::vector<ClassPath> CollectClassPaths(const QTreeWidgetItem& root);
/// The classes that have the name of an earlier one, unless the two were called alike in the grid already.
std::vector<QTreeWidgetItem*> newNamesakes(const QTreeWidgetItem& root, const gridfile::ClassDictionary& classes);

/// A new group takes the place of `node`, which becomes its child. Both answer with the group.
QTreeWidgetItem* WrapNodeInGroup(const QString& name, QTreeWidgetItem& node);
/// A new group comes between `parent` and all its children.
QTreeWidgetItem* WrapChildrenInGroup(const QString& name, QTreeWidgetItem& parent);
/// Deletes the group; its children go behind those of its parent.
void RemoveGroupNode(QTreeWidgetItem& group);

/// What dropping `moved` on `target` does. It never mixes groups and classes in a group; false when nothing moves.
bool moveNode(QTreeWidgetItem& moved, QTreeWidgetItem& target);

}  // namespace gridman

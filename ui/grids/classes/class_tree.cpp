#include "ui/grids/classes/class_tree.h"

#include <QHash>
#include <optional>

#include "ui/grids/legends/class_label.h"
#include "ui/grids/legends/legend_tree.h"

namespace gridman {
namespace {

void collect(const QTreeWidgetItem& parent, const QString& prefix, std::vector<ClassPath>& paths) {
    for (int index = 0; index < parent.childCount(); ++index) {
        QTreeWidgetItem* node = parent.child(index);
        const QString name = prefix + node->text(0);
        if (isClassNode(*node)) paths.push_back({node, name});
        if (node->childCount() > 0) collect(*node, name + '/', paths);
    }
}

bool liesWithin(const QTreeWidgetItem* node, const QTreeWidgetItem& branch) {
    while (node && node != &branch) node = node->parent();
    return node != nullptr;
}

/// A place in the tree: among the children of `parent`, in front of `next` or, without one, at the end.
struct Place {
    QTreeWidgetItem* parent;
    QTreeWidgetItem* next = nullptr;
};

std::optional<Place> placeFor(const QTreeWidgetItem& moved, QTreeWidgetItem& target) {
    const Place beforeTarget{target.parent(), &target};
    QTreeWidgetItem* first = target.child(0);
    const bool holdsClasses = first && isClassNode(*first);
    if (isGroupNode(moved)) {
        if (isClassNode(target)) return {};
        return isGroupNode(target) && holdsClasses ? beforeTarget : Place{&target, first};
    }
    if (isClassNode(target)) return beforeTarget;
    if (isGroupNode(target) && first && !holdsClasses) return {};
    return Place{&target};
}

void put(QTreeWidgetItem& node, const Place& place) {
    const bool wasExpanded = node.isExpanded();
    if (node.parent()) node.parent()->removeChild(&node);
    place.parent->insertChild(place.next ? place.parent->indexOfChild(place.next) : place.parent->childCount(), &node);
    place.parent->setExpanded(true);
    node.setExpanded(wasExpanded);
}

}  // namespace

bool isClassNode(const QTreeWidgetItem& node) {
    return classNumberOf(node) != 0;
}

bool isGroupNode(const QTreeWidgetItem& node) {
    return node.parent() && !isClassNode(node);
}

int countNodes(const QTreeWidgetItem& root) {
    int count = 1;
    for (int index = 0; index < root.childCount(); ++index) count += countNodes(*root.child(index));
    return count;
}

std::vector<ClassPath> CollectClassPaths(const QTreeWidgetItem& root) {
    std::vector<ClassPath> paths;
    collect(root, {}, paths);
    return paths;
}

std::vector<QTreeWidgetItem*> newNamesakes(const QTreeWidgetItem& root, const gridfile::ClassDictionary& classes) {
    const auto nameInGrid = [&classes](const QTreeWidgetItem* node) {
        return classLabel(*classes.find(classNumberOf(*node)));
    };
    std::vector<QTreeWidgetItem*> namesakes;
    QHash<QString, const QTreeWidgetItem*> firstOf;
    firstOf.reserve(classes.count);
    for (const ClassPath& path : CollectClassPaths(root)) {
        const QTreeWidgetItem*& first = firstOf[path.name];
        if (!first) {
            first = path.node;
        } else if (nameInGrid(first) != nameInGrid(path.node)) {
            namesakes.push_back(path.node);
        }
    }
    return namesakes;
}

QTreeWidgetItem* WrapNodeInGroup(const QString& name, QTreeWidgetItem& node) {
    auto* group = new QTreeWidgetItem(QStringList{name});
    put(*group, {node.parent(), &node});
    put(node, {group});
    return group;
}

QTreeWidgetItem* WrapChildrenInGroup(const QString& name, QTreeWidgetItem& parent) {
    auto* group = new QTreeWidgetItem(QStringList{name});
    group->addChildren(parent.takeChildren());
    put(*group, {&parent});
    group->setExpanded(true);
    return group;
}

void RemoveGroupNode(QTreeWidgetItem& group) {
    QTreeWidgetItem* parent = group.parent();
    const QList<QTreeWidgetItem*> children = group.takeChildren();
    delete &group;
    parent->addChildren(children);
    parent->setExpanded(true);
}

bool moveNode(QTreeWidgetItem& moved, QTreeWidgetItem& target) {
    if (liesWithin(&target, moved)) return false;
    const std::optional<Place> place = placeFor(moved, target);
    if (!place || place->next == &moved) return false;
    put(moved, *place);
    return true;
}

}  // namespace gridman

#pragma once

#include <QMultiHash>
#include <QStringList>
#include <cstdint>
#include <optional>
#include <vector>

#include "platform/door.h"
#include "ui/analysis/reclass/regroup_profile.h"
#include "ui/analysis/reclass/regroup_run.h"
#include "ui/grids/legends/legend_tree.h"

namespace gridman LU_DOOR {

/// Which classes of a grid go into which new class, kept in two trees that a form shows. A node with a swatch is a
/// class, any other below the root a group; the new tree also has "NULL Class", which cannot be changed, moved or
/// deleted and whose classes become null. A node's path is its text behind those of its groups: "Forest/Pine". Original
/// classes are told apart by their numbers, so their names may differ in letter case only, or not at all.
class Regrouping {
public:
    using Node = QTreeWidgetItem;

    /// Fills both trees with the classes of the grid; none is assigned yet.
    Regrouping(LegendTree& originals, LegendTree& fresh, const gridfile::GridHeader& grid);

    bool isNullClass(const Node* node) const { return node == nullClass_; }
    /// Whether a node of the new tree may be renamed and moved.
    bool isChangeable(const Node* node) const { return node && node->parent() && !isNullClass(node); }

    /// The paths of the original classes that a new class holds.
    QStringList assignedTo(const Node& target) const;
    /// The names of the original classes that none holds.
    QStringList unassigned() const;

    /// Whether `original` is an original class that is still free and `target` a new class; either may be null.
    bool canAssign(const Node* original, const Node* target) const;
    void assign(Node& original, Node& target);
    /// Frees an entry of `assignedTo`.
    void unassign(Node& target, int entry);

    /// Adds a class (with a colour) or a group (without), first in the group `place` or in that of the class `place`.
    Node* add(Node& place, const QString& name, const std::optional<QColor>& colour);
    /// Whether a node may move there: into a group or the root, but not into itself.
    bool canMove(const Node* node, const Node* group) const;
    void move(Node& node, Node& group);
    /// Deletes a node with all below it and frees what they held; of the root only what is below it.
    void remove(Node& node);
    /// Deletes the classes that hold nothing, and the groups that are empty then.
    void reduce();

    /// The new classes that hold, or have held, anything.
    std::vector<ProfileClass> profile() const;
    /// Replaces the new tree. The answer is the paths that name no original class.
    QStringList apply(const std::vector<ProfileClass>& profile);

    RegroupPlan plan() const;

private:
    /// The original class of that name, one that is still free if there are several; else one whose name differs only
    /// in letter case and blanks.
    Node* findOriginal(const QString& path) const;
    void release(Node& top);
    void restart(const QString& rootName);
    void appendNullClass();

    LegendTree& originals_;
    LegendTree& fresh_;
    const gridfile::GridHeader& grid_;
    /// Under their paths, and under those without letter case and blanks.
    QMultiHash<QString, Node*> originalsByPath_;
    QMultiHash<QString, Node*> originalsByKey_;
    QHash<int, Node*> originalByNumber_;
    Node* nullClass_ = nullptr;
};

}  // namespace gridman

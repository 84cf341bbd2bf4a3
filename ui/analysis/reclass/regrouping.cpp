#include "ui/analysis/reclass/regrouping.h"

#include <utility>

#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/open_grids.h"
#include "ui/grids/legends/class_label.h"

namespace gridman {
namespace {

using Node = Regrouping::Node;

constexpr int assignedRole = Qt::UserRole;
constexpr const char* nullClassName = "NULL Class";

QString pathOf(const Node& node) {
    QString path = node.text(0);
    for (const Node* group = node.parent(); group && group->parent(); group = group->parent()) {
        path.prepend(group->text(0) + '/');
    }
    return path;
}

/// Equal for all names that share a node of a class tree: blanks around their pieces and letter case don't count.
QString keyOf(const QString& path) {
    QStringList pieces = path.toCaseFolded().split('/');
    for (QString& piece : pieces) piece = piece.trimmed();
    return pieces.join('/');
}

/// `top` and all below it, in the order in which they show.
std::vector<Node*> nodesFrom(Node* top) {
    std::vector<Node*> nodes;
    for (std::vector<Node*> waiting{top}; !waiting.empty();) {
        Node* node = nodes.emplace_back(waiting.back());
        waiting.pop_back();
        for (int child = node->childCount(); child-- > 0;) waiting.push_back(node->child(child));
    }
    return nodes;
}

bool isAssigned(const Node& original) {
    return original.checkState(0) == Qt::Checked;
}

void markAssigned(Node& original, bool assigned) {
    original.setData(0, Qt::CheckStateRole, assigned ? QVariant(Qt::Checked) : QVariant());
}

/// A new class shows beside its name how many classes it holds.
void setAssigned(Node& target, const QStringList& paths) {
    target.setData(0, assignedRole, paths);
    target.setText(1, paths.isEmpty() ? QString() : QString::number(paths.size()));
}

}  // namespace

Regrouping::Regrouping(LegendTree& originals, LegendTree& fresh, const gridfile::GridHeader& grid)
    : originals_(originals), fresh_(fresh), grid_(grid) {
    BuildClassTree(originals, grid);
    for (Node* node : nodesFrom(originals.root())) {
        node->setFlags(node->flags() & ~Qt::ItemIsUserCheckable);
        if (swatchOf(*node)) originalByKey_.insert(keyOf(pathOf(*node)), node);
    }
    originals.unfold();
    BuildClassTree(fresh, grid);
    appendNullClass();
    fresh.unfold();
}

void Regrouping::appendNullClass() {
    nullClass_ = new Node(fresh_.root(), {nullClassName});
    setSwatch(*nullClass_, Qt::white);
    QFont font = fresh_.font();
    font.setItalic(true);
    nullClass_->setFont(0, font);
}

Node* Regrouping::findOriginal(const QString& path) const {
    return originalByKey_.value(keyOf(path));
}

QStringList Regrouping::assignedTo(const Node& target) {
    return target.data(0, assignedRole).toStringList();
}

QStringList Regrouping::unassigned() const {
    QStringList names;
    for (const Node* node : nodesFrom(originals_.root())) {
        if (swatchOf(*node) && !isAssigned(*node)) names << node->text(0);
    }
    return names;
}

bool Regrouping::canAssign(const Node* original, const Node* target) const {
    return original && target && swatchOf(*original) && !isAssigned(*original) && swatchOf(*target);
}

void Regrouping::assign(Node& original, Node& target) {
    setAssigned(target, assignedTo(target) << pathOf(original));
    markAssigned(original, true);
}

bool Regrouping::unassign(Node& target, int entry) {
    QStringList paths = assignedTo(target);
    Node* original = findOriginal(paths.takeAt(entry));
    if (!original) return false;
    markAssigned(*original, false);
    setAssigned(target, paths);
    return true;
}

Node* Regrouping::add(Node& place, const QString& name, const std::optional<QColor>& colour) {
    Node* group = swatchOf(place) ? place.parent() : &place;
    auto* node = new Node(QStringList{name});
    if (colour) setSwatch(*node, *colour);
    group->insertChild(0, node);
    group->setExpanded(true);
    return node;
}

bool Regrouping::canMove(const Node* node, const Node* group) const {
    if (!isChangeable(node) || !group || swatchOf(*group)) return false;
    while (group && group != node) group = group->parent();
    return group == nullptr;
}

void Regrouping::move(Node& node, Node& group) {
    node.parent()->removeChild(&node);
    group.insertChild(0, &node);
    group.setExpanded(true);
    for (Node* moved : nodesFrom(&node)) moved->setExpanded(true);
}

void Regrouping::release(Node& top) {
    for (const Node* node : nodesFrom(&top)) {
        for (const QString& path : assignedTo(*node)) {
            if (Node* original = findOriginal(path)) markAssigned(*original, false);
        }
    }
}

void Regrouping::restart(const QString& rootName) {
    release(*fresh_.root());
    nullClass_ = nullptr;
    fresh_.clear();
    fresh_.addTopLevelItem(new Node(QStringList{rootName}));
}

void Regrouping::remove(Node& node) {
    if (isNullClass(&node)) return;
    if (node.parent()) {
        release(node);
        delete &node;
        return;
    }
    restart(gridFileName(grid_));
    appendNullClass();
    fresh_.unfold();
}

void Regrouping::reduce() {
    const std::vector<Node*> nodes = nodesFrom(fresh_.root());
    // From the end, a node's children have gone before it is judged.
    for (auto node = nodes.rbegin(); node != nodes.rend(); ++node) {
        if (!isChangeable(*node) || !assignedTo(**node).isEmpty()) continue;
        if ((*node)->childCount() == 0) {
            delete *node;
        } else {
            (*node)->setData(0, Qt::DecorationRole, {});  // of a class that is a group too, the group stays
            (*node)->setData(0, assignedRole, {});
        }
    }
}

std::vector<ProfileClass> Regrouping::profile() const {
    std::vector<ProfileClass> classes;
    for (const Node* node : nodesFrom(fresh_.root())) {
        if (!node->data(0, assignedRole).isValid()) continue;
        classes.push_back({pathOf(*node), platform::ui::toColourRef(*swatchOf(*node)), assignedTo(*node)});
    }
    return classes;
}

QStringList Regrouping::apply(const std::vector<ProfileClass>& profile) {
    restart(TranslateText("New Grid"));
    QHash<std::pair<Node*, QString>, Node*> childOf;
    QStringList unknown;
    for (const ProfileClass& listed : profile) {
        Node* node = fresh_.root();
        if (listed.path == nullClassName && !nullClass_) {
            appendNullClass();
            node = nullClass_;
        } else {
            for (const QString& piece : listed.path.split('/')) {
                Node*& child = childOf[{node, piece}];
                if (!child) child = new Node(node, {piece});
                node = child;
            }
            setSwatch(*node, platform::ui::toQColor(listed.colour));
        }
        setAssigned(*node, assignedTo(*node));
        for (const QString& path : listed.originals) {
            Node* original = findOriginal(path);
            if (!original) unknown << path;
            if (canAssign(original, node)) assign(*original, *node);
        }
    }
    if (!nullClass_) appendNullClass();
    fresh_.unfold();
    return unknown;
}

RegroupPlan Regrouping::plan() const {
    RegroupPlan made;
    QHash<QString, std::size_t> newClassByKey;
    const std::vector<Node*> nodes = nodesFrom(fresh_.root());
    for (const Node* node : nodes) {
        if (!swatchOf(*node) || isNullClass(node)) continue;
        for (const QString& path : assignedTo(*node)) newClassByKey.insert(keyOf(path), made.classes.size());
        made.classes.push_back({platform::ui::toAnsi(pathOf(*node)), platform::ui::toColourRef(*swatchOf(*node))});
    }
    for (int number = 1; number <= grid_.classes->highest; ++number) {
        const gridfile::ClassDictItem* item = grid_.classes->find(number);
        const auto found = item ? newClassByKey.constFind(keyOf(classLabel(*item))) : newClassByKey.cend();
        if (found != newClassByKey.cend()) made.classes[*found].originals.push_back(static_cast<std::uint16_t>(number));
    }
    made.storage = gridfile::storageForClasses(static_cast<int>(nodes.size()));
    return made;
}

}  // namespace gridman

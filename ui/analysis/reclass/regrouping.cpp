#include "ui/analysis/reclass/regrouping.h"

#include <algorithm>
#include <utility>

#include "platform/ui/app.h"
#include "platform/ui/dialogs.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/open_grids.h"

namespace gridman {
namespace {

using Node = Regrouping::Node;

/// Of a new class: the numbers of the originals that it holds, as a QVariantList.
constexpr int assignedRole = Qt::UserRole;
constexpr const char* nullClassName = "NULL Class";

QString pathOf(const Node& node) {
    QString path = node.text(0);
    for (const Node* group = node.parent(); group && group->parent(); group = group->parent()) {
        path.prepend(group->text(0) + '/');
    }
    return path;
}

/// Equal for names that differ only in letter case and in blanks around their pieces.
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

QVariantList numbersIn(const Node& target) {
    return target.data(0, assignedRole).toList();
}

/// A new class shows beside its name how many classes it holds.
void setAssigned(Node& target, const QVariantList& numbers) {
    target.setData(0, assignedRole, numbers);
    target.setText(1, numbers.isEmpty() ? QString() : QString::number(numbers.size()));
}

}  // namespace

Regrouping::Regrouping(LegendTree& originals, LegendTree& fresh, const gridfile::GridHeader& grid)
    : originals_(originals), fresh_(fresh), grid_(grid) {
    BuildSeparateClassTree(originals, grid);
    for (Node* node : nodesFrom(originals.root())) {
        node->setFlags(node->flags() & ~Qt::ItemIsUserCheckable);
        if (!swatchOf(*node)) continue;
        originalsByPath_.insert(pathOf(*node), node);
        originalsByKey_.insert(keyOf(pathOf(*node)), node);
        originalByNumber_.insert(classNumberOf(*node), node);
    }
    originals.unfold();
    BuildSeparateClassTree(fresh, grid);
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
    QList<Node*> named = originalsByPath_.values(path);
    if (named.isEmpty()) named = originalsByKey_.values(keyOf(path));
    if (named.isEmpty()) return nullptr;
    // A hash gives the entry that was added last first.
    const auto free =
        std::find_if_not(named.rbegin(), named.rend(), [](const Node* node) { return isAssigned(*node); });
    return free != named.rend() ? *free : named.back();
}

QStringList Regrouping::assignedTo(const Node& target) const {
    QStringList paths;
    for (const QVariant& number : numbersIn(target)) paths << pathOf(*originalByNumber_.value(number.toInt()));
    return paths;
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
    setAssigned(target, numbersIn(target) << classNumberOf(original));
    markAssigned(original, true);
}

void Regrouping::unassign(Node& target, int entry) {
    QVariantList numbers = numbersIn(target);
    markAssigned(*originalByNumber_.value(numbers.takeAt(entry).toInt()), false);
    setAssigned(target, numbers);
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
        for (const QVariant& number : numbersIn(*node)) markAssigned(*originalByNumber_.value(number.toInt()), false);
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
        if (!isChangeable(*node) || !numbersIn(**node).isEmpty()) continue;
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
        setAssigned(*node, numbersIn(*node));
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
    const std::vector<Node*> nodes = nodesFrom(fresh_.root());
    for (const Node* node : nodes) {
        if (!swatchOf(*node) || isNullClass(node)) continue;
        made.classes.push_back({platform::ui::toAnsi(pathOf(*node)), platform::ui::toColourRef(*swatchOf(*node))});
        for (const QVariant& number : numbersIn(*node))
            made.classes.back().originals.push_back(static_cast<std::uint16_t>(number.toInt()));
    }
    made.storage = gridfile::storageForClasses(static_cast<int>(nodes.size()));
    return made;
}

}  // namespace gridman

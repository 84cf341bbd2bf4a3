#include "desk/data/snap.h"

#include <map>

namespace desk {
namespace {

struct Node {
    std::pair<std::int64_t, std::int64_t> place;
    int row;
    std::uint32_t index;
};

/// The nodes that are alone at their places, sorted by place.
std::vector<Node> looseNodes(const ObjectSet& objects, std::span<const int> rows) {
    std::vector<Node> nodes;
    for (const int row : rows) {
        if (objects.typeOf(row) != ObjectType::Region && objects.typeOf(row) != ObjectType::Polyline) continue;
        std::uint32_t index = 0;
        for (const geo::IntPoint point : objects.figureAt(row).points)
            nodes.push_back({{point.x, point.y}, row, index++});
    }
    std::ranges::sort(nodes, {}, &Node::place);

    std::vector<Node> loose;
    for (std::size_t index = 0; index < nodes.size(); ++index) {
        const bool isShared = (index > 0 && nodes[index - 1].place == nodes[index].place) ||
                              (index + 1 < nodes.size() && nodes[index + 1].place == nodes[index].place);
        if (!isShared) loose.push_back(nodes[index]);
    }
    return loose;
}

/// The only other node within one step, or null: among several it is unclear which belong together.
const Node* onlyNeighbour(const std::vector<Node>& nodes, const Node& node) {
    const Node* found = nullptr;
    const auto [x, y] = node.place;
    for (std::int64_t column = x - 1; column <= x + 1; ++column) {
        auto near = std::ranges::lower_bound(nodes, std::pair(column, y - 1), {}, &Node::place);
        for (; near != nodes.end() && near->place <= std::pair(column, y + 1); ++near) {
            if (&*near == &node) continue;
            if (found) return nullptr;
            found = &*near;
        }
    }
    return found;
}

}  // namespace

void snapNodes(OpenTable& table, std::span<const int> rows) {
    if (!table.contents().objects) return;
    const ObjectSet& objects = *table.contents().objects;
    const std::vector<Node> nodes = looseNodes(objects, rows);

    std::map<int, geo::MapObject> moved;
    for (const Node& node : nodes) {
        const Node* partner = onlyNeighbour(nodes, node);
        if (!partner || partner->row >= node.row || onlyNeighbour(nodes, *partner) != &node) continue;
        geo::MapObject& object = moved.try_emplace(node.row, objects.figureAt(node.row)).first->second;
        object.points[node.index] = objects.figureAt(partner->row).points[partner->index];
    }
    for (auto& [row, object] : moved) {
        geo::CompleteObject(object);
        table.edit().objects->set(row, object);
    }
}

}  // namespace desk

#include "desk/data/object_set.h"

#include "tables/geo/objects.h"

namespace desk {
namespace {

bool isFigure(ObjectType type) {
    return type != ObjectType::None && type != ObjectType::Point;
}

}  // namespace

void ObjectSet::set(int row, const geo::MapObject& object) {
    if (row > std::ssize(entries_)) entries_.resize(row);
    Entry& entry = entries_[row - 1];
    if (isFigure(entry.type) && isFigure(object.type)) {
        figures_[entry.slot] = object;
    } else if (isFigure(object.type)) {
        entry.slot = static_cast<std::uint32_t>(figures_.size());
        figures_.push_back(object);
    } else if (object.type == ObjectType::Point) {
        entry.slot = slotOf(object.symbol);
        entry.position = object.first;
    }
    entry.type = object.type;
}

geo::MapObject ObjectSet::object(int row) const {
    if (isFigure(typeOf(row))) return figureAt(row);
    geo::MapObject object;
    if (typeOf(row) == ObjectType::Point) {
        object.type = ObjectType::Point;
        object.first = entries_[row - 1].position;
        object.bounds = geo::MakeIntRect(object.first, object.first);
        object.symbol = symbols_[symbolAt(row)];
    }
    return object;
}

Extent ObjectSet::extentOf(int row) const {
    Extent extent;
    if (typeOf(row) == ObjectType::Point) {
        extent.include(pointAt(row));
    } else if (isFigure(typeOf(row)) && !figureAt(row).bounds.empty()) {
        const geo::IntRect& bounds = figureAt(row).bounds;
        extent.include(geo::mapToCoord({bounds.xMin, bounds.yMin}, system_));
        extent.include(geo::mapToCoord({bounds.xMax, bounds.yMax}, system_));
    }
    return extent;
}

Point ObjectSet::pointAt(int row) const {
    return geo::mapToCoord(entries_[row - 1].position, system_);
}

std::uint32_t ObjectSet::slotOf(const Symbol& symbol) {
    const std::tuple key{symbol.colour, int{symbol.shape}, int{symbol.size}, int{symbol.rotationTenths}};
    for (auto [known, end] = symbolSlots_.equal_range(key); known != end; ++known) {
        if (symbols_[known->second] == symbol) return known->second;
    }
    symbols_.push_back(symbol);
    return symbolSlots_.emplace(key, static_cast<std::uint32_t>(symbols_.size() - 1))->second;
}

}  // namespace desk

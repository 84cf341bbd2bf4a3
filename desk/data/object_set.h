#pragma once

#include <cstdint>
#include <map>
#include <tuple>
#include <vector>

#include "desk/data/shape.h"

namespace desk {

/// The objects of a table in memory, by row from 1. A point takes 16 bytes, so that millions fit.
class ObjectSet {
public:
    explicit ObjectSet(const CoordSys& system) : system_(system) {}

    const CoordSys& system() const { return system_; }

    /// Gives a row its object; one of type None takes the row's away.
    void set(int row, const geo::MapObject& object);
    /// A row's object; of type None for a row without one.
    geo::MapObject object(int row) const;
    Extent extentOf(int row) const;

    /// The type of a row's object. With the functions below it is the cheap way to loop over all rows.
    ObjectType typeOf(int row) const { return row <= std::ssize(entries_) ? entries_[row - 1].type : ObjectType::None; }
    /// For a row of type Point: its place, and its symbol as an index into `symbols()`.
    Point pointAt(int row) const;
    std::uint32_t symbolAt(int row) const { return entries_[row - 1].slot; }
    const std::vector<Symbol>& symbols() const { return symbols_; }
    /// The object of a row of any type but Point and None.
    const geo::MapObject& figureAt(int row) const { return figures_[entries_[row - 1].slot]; }

private:
    struct Entry {
        geo::IntPoint position;
        std::uint32_t slot = 0;
        ObjectType type = ObjectType::None;
    };

    std::uint32_t slotOf(const Symbol& symbol);

    CoordSys system_;
    std::vector<Entry> entries_;
    std::vector<geo::MapObject> figures_;
    std::vector<Symbol> symbols_;
    std::multimap<std::tuple<std::uint32_t, int, int, int>, std::uint32_t> symbolSlots_;
};

}  // namespace desk

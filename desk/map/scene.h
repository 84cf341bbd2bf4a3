#pragma once

#include <cstdint>
#include <vector>

#include "desk/data/open_table.h"

namespace desk {

/// The objects of a table in the system of a map, ready to be drawn and searched. Rows are those of the table.
struct Scene {
    struct Mark {
        Point place;
        std::uint32_t symbol;  ///< index into `symbols`
        int row;
    };
    struct Figure {
        Shape shape;
        Extent extent;
        int row;
    };

    Scene() = default;
    /// Converts a table's objects, leaving out those that have no place in `system`.
    Scene(const OpenTable& table, const CoordSys& system);

    /// The rows whose objects touch a small box or lie around it, the one drawn last first.
    std::vector<int> rowsAt(const Extent& box) const;
    /// The rows whose objects have their middle in the box.
    std::vector<int> rowsWithin(const Extent& box) const;

    std::vector<Mark> marks;  ///< drawn above the figures
    std::vector<Symbol> symbols;
    std::vector<Figure> figures;
    Extent extent;
};

}  // namespace desk

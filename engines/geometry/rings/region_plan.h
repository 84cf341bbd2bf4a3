#pragma once

#include <cstdint>
#include <span>
#include <utility>
#include <vector>

#include "engines/geometry/rings/cell_areas.h"

namespace geometry {

/// Which connected areas of a grid become the regions of a table, and which are their holes.
class RegionPlan {
public:
    explicit RegionPlan(std::span<const CellArea> areas);

    /// The areas that begin a region, class 0 left out: by class, then in the order of their first cells.
    std::span<const std::uint32_t> rows() const { return rows_; }

    /// The area whose region holds this one's cells: mostly itself. But where several areas together ring off a piece
    /// of the class around them, each of them is a hole of the region around, and the piece belongs to that region.
    std::uint32_t drawnAs(std::uint32_t area) const { return drawnAs_[area]; }

    /// The area itself, then its holes.
    std::vector<std::uint32_t> ringsOf(std::uint32_t area) const;

private:
    std::vector<std::uint32_t> drawnAs_;
    std::vector<std::uint32_t> rows_;
    std::vector<std::pair<std::uint32_t, std::uint32_t>> holes_;
};

}  // namespace geometry

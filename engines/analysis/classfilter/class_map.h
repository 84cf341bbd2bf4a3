#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "engines/geometry/bulk_vector.h"
#include "gridfile/grid_reader.h"
#include "platform/progress.h"

namespace classfilter {

/// Small, since there may be millions in a list.
struct Cell {
    std::uint16_t row;
    std::uint16_t column;
};

/// A classified grid in memory, with what the filter must know of its classes before it begins.
class ClassMap {
public:
    /// Reads on all cores. Throws StatusError, also for a cancel.
    ClassMap(const gridfile::GridReader& grid, platform::Progress& progress);

    int rows() const { return rows_; }
    int columns() const { return columns_; }
    bool contains(int row, int column) const { return row >= 0 && row < rows_ && column >= 0 && column < columns_; }
    std::size_t indexOf(int row, int column) const { return std::size_t(row) * columns_ + column; }

    std::span<std::uint16_t> cells() { return cells_; }

    /// All class numbers: 0, then from the rarest up, and equally rare ones by number.
    std::vector<std::uint16_t> classesByCount() const;

    /// Where to look for the spots of a class in the grid as it was read: its cells without a neighbour of the same
    /// class to the west or in the row above. The first cell of each spot is one, and few others are.
    std::span<const Cell> seedsOf(std::uint16_t number) const { return seeds_[number]; }

private:
    void survey(int row, std::vector<std::uint64_t>& counts, std::vector<Cell>& seeds) const;

    int rows_;
    int columns_;
    geometry::BulkVector<std::uint16_t> cells_;
    std::vector<std::uint64_t> counts_;
    std::vector<std::vector<Cell>> seeds_;
};

}  // namespace classfilter

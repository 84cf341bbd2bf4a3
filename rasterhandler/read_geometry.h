#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "gridfile/format/lattice.h"
#include "rasterhandler/luGrid.h"

namespace rasterhandler {

/// Which cell stands for each pixel of one read. The grid is sampled, never averaged and never enlarged.
/// Any rectangles are safe: pixels whose cells lie outside the grid or the source simply have none.
class ReadGeometry {
public:
    /// Throws std::bad_alloc for a picture that cannot fit into memory.
    ReadGeometry(const RhlRect& destination, const RhlRect& source, double rowStep, const gridfile::Lattice& grid);

    /// What columns() will be.
    static std::int32_t pixelsPerRow(const RhlRect& destination, const RhlRect& source);

    std::size_t columns() const { return columns_; }
    std::size_t rows() const { return rows_; }

    /// The grid's row that a row of pixels shows.
    std::optional<int> gridRow(std::size_t pixelRow) const;
    /// The row of pixels that holds a source row, or the nearest. There must be rows.
    std::size_t pixelRow(std::int32_t sourceRow) const;

    /// The pixels of a row that have a cell are cellsOfPixels().size() in a run from firstPixel().
    std::size_t firstPixel() const { return firstPixel_; }
    /// Their cells, counted from firstColumn(), ascending.
    std::span<const std::uint16_t> cellsOfPixels() const { return cellsOfPixels_; }
    int firstColumn() const { return firstColumn_; }

private:
    RhlRect source_;
    int gridRows_;
    std::size_t columns_;
    std::size_t rows_;
    double rowStep_ = 1;
    std::size_t firstPixel_ = 0;
    int firstColumn_ = 0;
    std::vector<std::uint16_t> cellsOfPixels_;
};

}  // namespace rasterhandler

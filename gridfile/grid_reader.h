#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "gridfile/format/grid_header.h"
#include "gridfile/format/status.h"
#include "platform/door.h"
#include "platform/file.h"

namespace gridfile LU_DOOR {

class WholeNumbers;

/// Reads the cells of a grid whose record somebody else owns. Any number of threads may read through
/// one reader at once. Failures are thrown as StatusError: outOfRange for cells outside the grid or
/// a buffer that is too small, wrongGridType, cannotOpen, readFailed.
///
///     const GridReader reader(*header);
///     std::vector<float> row(reader.ncols());
///     reader.readRows(7, row);
class GridReader {
public:
    /// Holds the grid's file open from here on. The record must outlive the reader.
    explicit GridReader(const GridHeader& grid);

    const GridHeader& header() const { return *grid_; }
    Lattice lattice() const { return grid_->lattice(); }
    int ncols() const { return grid_->ncols; }
    int nrows() const { return grid_->nrows; }

    /// Reads values of a continuous grid; readNullValue for null cells.
    void readBlock(const CellBlock& block, std::span<float> values) const;
    /// Reads class numbers of a classified grid; 0 for null cells and classes that the dictionary lacks.
    void readBlock(const CellBlock& block, std::span<std::uint16_t> classes) const;

    /// For whoever writes the values into another grid or a table, before the first is read. Where these rows hold
    /// nothing but whole numbers, such as codes, they are read as such from then on, without what storage made of them:
    /// rounded once more, a code would become its neighbour, and a query for it finds no 42.999.
    void restoreWholeNumbers(int firstRow, int rows);
    void restoreWholeNumbers() { restoreWholeNumbers(0, nrows()); }
    /// Null unless they are restored.
    const WholeNumbers* wholeNumbers() const { return wholeNumbers_.get(); }

    /// Reads as many whole rows as the buffer holds.
    void readRows(int firstRow, std::span<float> values) const;
    void readRows(int firstRow, std::span<std::uint16_t> classes) const;

    /// The whole grid, read on all cores.
    std::vector<float> readAllValues() const;
    std::vector<std::uint16_t> readAllClasses() const;

    /// The stored codes of either type of grid, widened. 32-bit cells don't fit the narrow form.
    void readCodes(const CellBlock& block, std::span<std::uint32_t> codes) const;
    void readCodes(const CellBlock& block, std::span<std::uint16_t> codes) const;
    /// The cells as the file holds them, header().bytesPerCell bytes each.
    void readStored(const CellBlock& block, std::span<std::byte> cells) const;
    /// The bytes of the shade layer.
    void readShades(const CellBlock& block, std::span<std::int8_t> shades) const;

private:
    /// Throws unless the block lies inside the grid and fits the buffer.
    void checkBlock(const CellBlock& block, std::size_t bufferCells) const;

    const GridHeader* grid_;
    std::shared_ptr<const platform::File> file_;
    std::shared_ptr<const WholeNumbers> wholeNumbers_;
};

}  // namespace gridfile

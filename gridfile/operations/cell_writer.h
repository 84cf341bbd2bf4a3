#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

#include "gridfile/format/grid_header.h"
#include "platform/file.h"

namespace gridfile {

/// Writes cells of a grid that is being created or open. Failures are thrown: status::outOfRange, invalidGrid for cells
/// of the other type of grid, writeFailed.
class CellWriter {
public:
    explicit CellWriter(const GridHeader& grid);

    /// Codes and writes a block of values. Values outside the z range are stored as its nearer end.
    void writeValues(const CellBlock& block, std::span<const float> values) const;
    /// Writes a block of class numbers; 1-byte cells take the low byte.
    void writeClasses(const CellBlock& block, std::span<const std::uint16_t> classes) const;
    void writeStored(const CellBlock& block, std::span<const std::byte> cells) const;
    void writeNulls(const CellBlock& block) const;

private:
    void checkBlock(const CellBlock& block, std::size_t bufferCells) const;

    const GridHeader& grid_;
    std::shared_ptr<const platform::File> file_;
};

}  // namespace gridfile

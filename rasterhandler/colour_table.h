#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "gridfile/format/cell_coding.h"
#include "gridfile/format/colour.h"
#include "rasterhandler/layer_file.h"

namespace rasterhandler {

/// The colours of a continuous grid in 4095 even steps: entry 1 for the lower end of its z range, the last for the
/// upper end. Entry 0 stands for null cells and is white.
using ColourTable = std::array<gridfile::Rgb, 4096>;

/// Makes the table from stops, which may come in any order and lie outside the range. Without any it is white.
ColourTable makeColourTable(std::span<const gridfile::ColourInflection> stops, float zmin, float zmax);

/// The stops by which gridfile::linearColour colours the cells of a grid whose stops lie too close together for the
/// table's steps, as where nearly all values crowd beside a few wild ones. None for other grids.
std::vector<gridfile::ColourInflection> closeStops(std::span<const gridfile::ColourInflection> stops,
                                                   const gridfile::CellCoding& coding);

/// Turns the codes of a grid's cells into entries of its table.
class TableIndex {
public:
    explicit TableIndex(gridfile::StorageKind storage);

    std::uint16_t operator()(std::uint32_t code) const {
        return code == 0 ? 0 : std::uint16_t(double(code - 1) * stepsPerCode_ + 1.5);
    }

private:
    double stepsPerCode_;
};

/// Up to five stops from blue to red at the quartiles of the grid's values; none when all cells are null.
/// Throws platform::FileError.
std::vector<gridfile::ColourInflection> defaultInflections(const LayerFile& grid);

}  // namespace rasterhandler

// Outlines of the set cells of a bit raster.
//
// The raster has one bit a cell, row after row without padding, the highest bit of a byte first. Cells that meet at a
// corner belong together. A cell is thin unless it lies in some square of 2 x 2 cells of which three are set: thin
// cells make lines, and the others areas.
#pragma once

#include <cstdint>
#include <vector>

#include "engines/estimators/grid_net.h"
#include "platform/door.h"

namespace vectorize LU_DOOR {

/// What becomes of thin cells.
enum Mode : int {
    AreasOnly = 0,   ///< They are cleared in the raster.
    WithLines = 1,   ///< A line that touches an area is part of its outline; the others follow the areas.
    LinesApart = 2,  ///< All lines follow the areas, and only they are left in the raster.
};

constexpr int outOfMemory = -1;
constexpr int badArgument = -2;

/// The x of an entry that begins an outline; its y is one of the two kinds.
constexpr std::int32_t separator = -1;
constexpr std::int32_t outerKind = 1;
constexpr std::int32_t holeKind = -1;

/// Gives the outlines as `count` columns and rows of their boundary cells, in the order of their first cells and
/// without a closing repetition: outer ones clockwise, those of holes the other way round, lines out and back along
/// each branch. A wall of one cell between a hole and the outside lies on both outlines. Every outline but the first
/// has a separator before it. Single cells come last, each behind a separator; those without any neighbour are cleared
/// in the raster.
///
/// Returns 0 or one of the failures above. With a count of 0 the arrays are not set.
int Vectorize(int rows, int cols, std::uint8_t* raster, int mode, std::int32_t*& x, std::int32_t*& y,
              std::int32_t& count);

/// Frees the arrays and sets both pointers to null.
void delete_xy_bounds(std::int32_t*& x, std::int32_t*& y);

/// The grid nets of this library: single precision throughout, and read from net files with a header.
struct NetVariant {
    using Coordinate = float;
    using Height = float;
    using Range = float;
    static constexpr bool nullsBeyondBounds = false;
    static constexpr bool hasFileHeader = true;

    std::vector<estimators::T_net_orig> origins;
};

using T_net_head = estimators::T_net_head<NetVariant>;
using T_net_parm = estimators::T_net_parm<NetVariant>;

}  // namespace vectorize

extern template struct estimators::T_net_head<vectorize::NetVariant>;
extern template struct estimators::T_net_parm<vectorize::NetVariant>;

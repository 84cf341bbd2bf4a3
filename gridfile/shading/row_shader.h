// How much light the cells of a continuous grid catch.
//
// A cell's slope along x and along y is the mean slope angle of up to eight planes, each through its node and two
// neighbours next to each other in the ring around it. Such a plane is half a square of the lattice, so its slopes
// are those of one edge along x and one along y: two arc tangents for each node serve all planes of all cells.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "gridfile/grid_reader.h"

namespace gridfile {

struct Lighting {
    float slopePerCode;  ///< Of an edge whose ends differ by one code
    float east;          ///< The unit vector toward the light
    float north;
    float up;
};

/// What a null cell catches; every other value lies between -2 and 2.
constexpr float noLight = 4;

/// Shades rows from north to south, keeping three in memory. One serves one thread.
class RowShader {
public:
    RowShader(const GridReader& reader, const Lighting& lighting);

    /// For each cell of the row: how much more light it catches than flat ground. As a difference it keeps its digits
    /// on the faintest relief. Valid until the next call; cheapest when that asks for the next row.
    std::span<const float> lightOf(int row);

    /// A row of nodes with a null node added at both ends, and the slope angles of the edges that begin at them.
    struct Nodes {
        std::vector<std::uint32_t> codes;
        std::vector<float> toEast;
        std::vector<float> toNorth;
    };

private:
    void load(int row);
    void fillCodes(int row, std::span<std::uint32_t> codes);

    const GridReader* reader_;
    Lighting lighting_;
    std::array<Nodes, 3> rows_;  ///< North, middle, south
    int southRow_ = -2;          ///< The row loaded last
    CellBlock band_;             ///< Rows read ahead
    std::vector<std::uint16_t> bandCodes_;
    std::vector<float> light_;
    std::vector<float> alongY_;
};

}  // namespace gridfile

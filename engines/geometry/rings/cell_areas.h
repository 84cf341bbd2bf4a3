#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <vector>

namespace geometry {

/// A corner between cells. Cell (r, c) lies between the corners (r, c) and (r + 1, c + 1); rows count downwards.
struct CellCorner {
    int row;
    int column;

    friend bool operator==(const CellCorner&, const CellCorner&) = default;
};

/// Cells of one class that are joined through their edges.
struct CellArea {
    static constexpr std::uint32_t none = UINT32_MAX;

    std::uint16_t classNumber;
    /// The innermost area whose outline encloses this one; it comes earlier in the list.
    std::uint32_t parent;
    /// The first cell, in the order of reading.
    CellCorner first;
    std::uint64_t cells;
};

/// Finds the connected areas of a grid of classes, which is given row by row and kept as runs of equal cells: time and
/// memory follow the length of the boundaries.
///
///     CellAreas found(columns);
///     for (int row = 0; row < rows; ++row) found.addRow(cellsOf(row));
///     for (const CellArea& area : found.finish()) draw(found.outline(area));
class CellAreas {
public:
    explicit CellAreas(int columns) : columns_(columns) {}

    void addRow(std::span<const std::uint16_t> classes);

    /// All areas, class 0 included, in the order of their first cells. Once, after the last row. It takes about as long
    /// as adding the rows, and calls `behindRow` after each; what that throws ends it.
    std::vector<CellArea> finish(const std::function<void(int row)>& behindRow = {});

    /// The corners at which the area's outer boundary turns, clockwise from its first cell's upper left one. Where two
    /// of its cells meet only at a corner the boundary passes between them, so it may touch itself but never crosses.
    std::vector<CellCorner> outline(const CellArea& area) const;

    /// The number, in the list of `finish`, of the area that holds a cell.
    std::uint32_t areaAt(int row, int column) const { return runs_[runAt(row, column)].link; }

private:
    struct Run {
        int begin;
        std::uint16_t classNumber;
        /// Whether the run's right end lies on its area's outer boundary, as opposed to a hole's.
        bool endsOutside;
        /// While rows are added: an earlier run of the same area, or itself. Afterwards: the area.
        std::uint32_t link;
    };

    int rows() const { return int(rowStarts_.size()) - 1; }
    int endOf(std::uint32_t run, int row) const;
    std::uint32_t runAt(int row, int column) const;
    bool hasClass(int row, int column, std::uint16_t classNumber) const;
    std::uint32_t rootOf(std::uint32_t run);

    /// Calls step(corner, heading, turns) before each cell's length of the boundary.
    template <class Step>
    void walk(const CellArea& area, Step step) const;

    int columns_;
    std::vector<Run> runs_;
    std::vector<std::uint32_t> rowStarts_{0};
};

}  // namespace geometry

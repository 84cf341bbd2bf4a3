#pragma once

#include <QString>
#include <cstdint>

#include "platform/door.h"

/// What a cell size means for the grid that a dialog is about to make.
namespace gridman LU_DOOR {

/// The most columns or rows that the dialogs let a new grid have.
constexpr int mostNodesPerSide = 32000;

struct GridDimensions {
    std::int64_t columns = 0;
    std::int64_t rows = 0;

    /// Counts as an engine reckons them, which may be absurd.
    static GridDimensions of(double columns, double rows);
    /// The fewest nodes that span the extent.
    static GridDimensions covering(double width, double height, double cellSize);
    /// The most nodes that lie inside it.
    static GridDimensions within(double width, double height, double cellSize);

    /// Columns and rows as the dialogs show them: "1,001 x 501"
    QString text() const;
    std::int64_t fileKilobytes(int bytesPerCell) const;
    /// The file's size as the dialogs show it: "3,907 k"
    QString fileSizeText(int bytesPerCell) const;

    bool operator==(const GridDimensions&) const = default;
};

/// Names the smallest cell size for a grid with that longer side, rounded up so that it is accepted as it is shown.
void tellSmallestCellSize(double side);

/// Checks a cell size. False, after telling the user the limit, when it gives too many nodes or exceeds a side.
bool acceptCellSize(double width, double height, double cellSize);

}  // namespace gridman

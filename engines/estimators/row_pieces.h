#pragma once

#include <algorithm>
#include <cstddef>

#include "platform/parallel.h"
#include "platform/progress.h"

namespace estimators {

/// Neighbouring nodes of one row.
struct RowPiece {
    int row;
    int firstColumn;
    int endColumn;
    std::size_t worker;  ///< as in platform::Share
};

/// Long enough for a search to profit from the node before, and short enough for a cancel to act at once.
constexpr int usualPieceLength = 512;

/// Runs `estimate(RowPiece)` over all nodes on all cores, as the present stage of `progress`; false after a cancel.
template <class Estimate>
[[nodiscard]] bool forEachRowPiece(int rows, int columns, platform::Progress& progress, const Estimate& estimate,
                                   int pieceLength = usualPieceLength) {
    const int piecesPerRow = (columns + pieceLength - 1) / pieceLength;
    return platform::parallelFor(std::size_t(rows) * piecesPerRow, 1, progress, [&](platform::Share share) {
        const int piece = static_cast<int>(share.begin);
        const int first = piece % piecesPerRow * pieceLength;
        estimate(RowPiece{piece / piecesPerRow, first, std::min(first + pieceLength, columns), share.worker});
    });
}

}  // namespace estimators

/*
 * Checks that finishing a search for areas reports the rows, and that an exception thrown by the
 * report gets out. On the board no two cells side by side are equal, so its 50 by 50 cells are
 * expected to give 2500 results.
 */
#include "engines/geometry/rings/cell_areas.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace geometry {
namespace {

TEST(CellAreas, FindingThemTellsEachRowAndCanBeEnded) {
    constexpr int side = 50;
    const auto chessboard = [] {
        CellAreas found(side);
        for (int row = 0; row < side; ++row) {
            std::vector<std::uint16_t> cells(side);
            for (int column = 0; column < side; ++column) cells[column] = std::uint16_t(1 + (row + column) % 2);
            found.addRow(cells);
        }
        return found;
    };
    std::vector<int> told;
    EXPECT_EQ(chessboard().finish([&](int row) { told.push_back(row); }).size(), std::size_t(side * side));
    ASSERT_EQ(told.size(), std::size_t(side));
    EXPECT_EQ(told.back(), side - 1);

    // Throws well before the last row, so that the work is interrupted partway.
    const auto endAtTen = [](int row) {
        if (row == 10) throw std::runtime_error("cancelled");
    };
    EXPECT_THROW(chessboard().finish(endAtTen), std::runtime_error);
}

}  // namespace
}  // namespace geometry

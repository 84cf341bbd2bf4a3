#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "gridfile/grid_reader.h"

namespace smooth {

/// Which cells get the mean of their window.
enum class Smoothed { Values, ValuesAndNulls, NullsOnly };

struct Window {
    static constexpr int smallestSize = 3;
    static constexpr int largestSize = 21;
    static constexpr int largestWeight = 21;

    int size = smallestSize;  ///< odd
    int centralWeight = 1;
    Smoothed cells = Smoothed::Values;
};

/// Smooths bands of a continuous grid's rows, at the same cost whatever the window's size. It adds the stored codes,
/// which are whole numbers: so sums can slide along without any rounding, and a mean is exact until it becomes a float.
/// One for each thread.
class MovingMean {
public:
    MovingMean(const gridfile::GridReader& grid, Window window) : grid_(grid), window_(window) {}

    /// The smoothed rows from `first` up to `end`; valid until the next call.
    std::span<const float> rows(int first, int end);

private:
    const gridfile::GridReader& grid_;
    Window window_;
    std::vector<std::uint32_t> codes_;
    std::vector<double> columnTallies_;
    std::vector<double> windowTallies_;
    /// The same for the eastern half of the circle, in a grid of directions.
    std::vector<std::uint32_t> eastCodes_;
    std::vector<double> eastColumnTallies_;
    std::vector<double> eastWindowTallies_;
    std::vector<float> numbers_;
    std::vector<float> means_;
};

}  // namespace smooth

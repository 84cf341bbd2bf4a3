#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/door.h"

/// How a histogram of a grid's codes is drawn.
namespace gridfile LU_DOOR {

/// The cells whose values lie between two edges. Places are 0 at the grid's lowest value and 1 at its highest.
struct HistogramBar {
    std::uint32_t cells = 0;
    double from = 0;
    double to = 0;

    double middle() const { return (from + to) / 2; }
};

/// The cells in at most so many bars of equal width, the first around the lowest value that occurs. `bins` has a count
/// for each of the 65536 codes.
///
/// A grid of whole numbers has only some of the codes. Each bar then covers as many numbers as any other, so that none
/// stands out for having one more; where there are no more numbers than bars, each number is the middle of its own.
/// Storage may have moved each by up to `rounding` codes.
std::vector<HistogramBar> histogramBars(std::span<const std::uint32_t> bins, int mostBars, double rounding = 0.5);

/// The number of cells at the scale's top. A bar may rise beyond it, to be cut there: that of a sea or a lake would
/// flatten all others. 0 without cells.
double topOfBars(std::span<const HistogramBar> bars);

}  // namespace gridfile

#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/door.h"

/// How a histogram of a grid's codes is drawn.
namespace gridfile LU_DOOR {

struct HistogramBar {
    double cells = 0;
    double place = 0;   ///< the mean of its cells, from 0 at the grid's lowest value to 1 at its highest
    double middle = 0;  ///< its own place on that scale, which the first and the last may leave by half a step
};

/// The cells in so many bars of equal width. `bins` has a count for each of the 65536 codes.
///
/// A grid of whole numbers has only some of the codes. Each value is shared out over the bars that its step covers:
/// else some bars would get more values than others, or none. The steps of the lowest and the highest value have room
/// too, so that they don't stand twice as high as others.
std::vector<HistogramBar> histogramBars(std::span<const std::uint32_t> bins, int count);

/// The number of cells at the scale's top. Bars may rise beyond it, to be cut there: those of a sea or a lake would
/// flatten all others. 0 without cells.
double topOfBars(std::span<const HistogramBar> bars);

}  // namespace gridfile

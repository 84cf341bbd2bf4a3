#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "gridfile/format/code_percentiles.h"
#include "gridfile/format/histogram_bars.h"
#include "platform/door.h"

namespace colourpicker LU_DOOR {

/// The values of the grid that is being coloured: where they begin and end, and how the cells spread between.
class DataRange {
public:
    /// Takes the range, as 32-bit numbers like the stops and kept apart, and copies the histogram's 65536 counts. Only
    /// a grid of 32-bit codes has cells in the lowest bin; without any there it is taken for one of 16 bits. The grid's
    /// raster table may tell that its values were rounded before.
    DataRange(double zmin, double zmax, const std::uint32_t* histogram, const std::string& tablePath = {});

    float zmin() const { return zmin_; }
    float zmax() const { return zmax_; }
    bool holds(float value) const { return value >= zmin_ && value <= zmax_; }
    bool hasCells() const { return percentiles_.total() > 0; }

    /// Where a value lies in the range: 0 at the minimum and 1 at the maximum.
    double fractionOf(double value) const { return (value - zmin_) / (double{zmax_} - zmin_); }
    float valueAt(double fraction) const;

    /// The share of the cells that are not above `value`, from 0 to 100.
    float percentileOf(float value) const;
    float valueOfPercentile(double percentile) const;

    /// The cells in at most so many bars of equal width.
    std::vector<gridfile::HistogramBar> bars(int most) const;

private:
    float zmin_;
    float zmax_;
    gridfile::CellCoding coding_;
    double tolerance_;  ///< by which a value may miss the one that was first written
    gridfile::CodePercentiles percentiles_;
};

/// A mark on the axis under the histogram.
struct AxisTick {
    double value;
    int rank;  ///< 2 for every tenth, 1 for every other fifth, else 0
    bool isLabelled;
};

struct ValueAxis {
    std::vector<AxisTick> ticks;
    int digits;  ///< significant ones, enough to tell the ticks apart
};

/// Ticks at the multiples of a power of ten. Every fifth has a label; all have one where that would give fewer than
/// three.
ValueAxis valueAxis(const DataRange& range);

}  // namespace colourpicker

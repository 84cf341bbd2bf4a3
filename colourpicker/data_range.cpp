/*
 * Translates between a grid's values, fractions of its range and percentiles of its cells, and
 * prepares the histogram bars and axis ticks. The constructor keeps the maximum above the minimum,
 * which the divisions here and the logarithm in valueAxis rely on.
 */
#include "colourpicker/data_range.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "gridfile/format/storage_tolerance.h"

namespace colourpicker {

using gridfile::CodePercentiles;

DataRange::DataRange(double zmin, double zmax, const std::uint32_t* histogram, const std::string& tablePath)
    : zmin_(static_cast<float>(zmin)),
      zmax_(static_cast<float>(zmax)),
      coding_(zmin, zmax, histogram[0] > 0 ? 4 : 2),
      tolerance_(gridfile::storageTolerance(coding_, tablePath)),
      percentiles_(coding_, histogram) {
    constexpr float largest = std::numeric_limits<float>::max();
    // A range without width is opened by one float step. If the minimum is already the largest
    // float there is no step upwards, so the next line lowers the minimum instead.
    if (zmax_ <= zmin_) zmax_ = std::nextafter(zmin_, largest);
    if (zmax_ <= zmin_) zmin_ = std::nextafter(zmax_, -largest);
}

float DataRange::valueAt(double fraction) const {
    return static_cast<float>(std::lerp(double{zmin_}, double{zmax_}, fraction));
}

float DataRange::percentileOf(float value) const {
    return static_cast<float>(percentiles_.percentileOf(value));
}

float DataRange::valueOfPercentile(double percentile) const {
    return percentile >= 100 ? zmax_ : static_cast<float>(percentiles_.valueOf(percentile));
}

std::vector<gridfile::HistogramBar> DataRange::bars(int most) const {
    std::vector<std::uint32_t> bins;
    std::uint64_t before = 0;
    for (int bin = 0; bin <= CodePercentiles::highestBin; ++bin) {
        // The counts are cumulative; the difference from the bin before is what this bin holds.
        const std::uint64_t upTo = percentiles_.cellsUpTo(bin);
        bins.push_back(static_cast<std::uint32_t>(upTo - before));
        before = upTo;
    }
    // The tolerance in units of bins, and never taken as less than half a bin.
    const double rounding = tolerance_ * CodePercentiles::highestBin / (double{zmax_} - zmin_);
    return gridfile::histogramBars(bins, most, std::max(rounding, 0.5));
}

ValueAxis valueAxis(const DataRange& range) {
    const double zmin = range.zmin();
    const double zmax = range.zmax();
    double step = std::pow(10, std::floor(std::log10(zmax - zmin)));
    // With 0 to 250 the step is 100 and the difference 2, so it drops to 10 and the ticks run from
    // 0 to 250.
    if (std::floor(zmax / step) - std::ceil(zmin / step) <= 2) step /= 10;

    constexpr int usualDigits = 6;
    const double stepsToFarEnd = std::max(std::abs(zmin), std::abs(zmax)) / step;
    // For 10000000 to 10000050 the step is 10 and the far end 1000005 steps away, so 7 digits are
    // needed.
    ValueAxis axis{{}, std::max(usualDigits, 1 + static_cast<int>(std::log10(stepsToFarEnd)))};
    const auto last = static_cast<std::int64_t>(std::floor(zmax / step));
    for (auto multiple = static_cast<std::int64_t>(std::ceil(zmin / step)); multiple <= last; ++multiple) {
        const int rank = int{multiple % 5 == 0} + int{multiple % 10 == 0};
        axis.ticks.push_back({static_cast<double>(multiple) * step, rank, rank > 0});
    }
    // From 0 to 40 in steps of 10 only the 0 would have a label, so all five ticks get one.
    if (std::ranges::count_if(axis.ticks, &AxisTick::isLabelled) < 3) {
        for (AxisTick& tick : axis.ticks) tick.isLabelled = true;
    }
    return axis;
}

}  // namespace colourpicker

#include "gridfile/format/histogram_bars.h"

#include <algorithm>
#include <cmath>

namespace gridfile {
namespace {

/// How many codes lie between neighbouring values, where all are multiples of one step, as whole numbers are. Else 1:
/// every code is a value of its own.
double stepBetween(std::span<const int> codes, double rounding) {
    if (codes.size() < 2) return 1;
    const int first = codes.front();
    const double length = codes.back() - first;
    double smallest = length;
    for (std::size_t index = 1; index < codes.size(); ++index) {
        smallest = std::min<double>(smallest, codes[index] - codes[index - 1]);
    }
    double tolerance = 2 * rounding;  // of two codes
    // Heights that were rounded before lie on the steps of then, and nearly fit any that is twice as wide.
    const double stepBefore = tolerance - 1;
    if (smallest < 1.8 * stepBefore) tolerance = std::max(smallest / 8, 1.0);
    const double leastStep = 2 * tolerance + 1.001;  // near multiples of a smaller one lie all codes
    for (double steps = std::ceil(length / (smallest + 2 * tolerance)); length / steps >= leastStep; ++steps) {
        const double step = length / steps;
        const auto fits = [&](int code) { return std::abs(std::remainder(code - first, step)) <= tolerance; };
        if (std::ranges::all_of(codes, fits)) return step;
    }
    return 1;
}

}  // namespace

std::vector<HistogramBar> histogramBars(std::span<const std::uint32_t> bins, int mostBars, double rounding) {
    const int lowestCode = bins[0] > 0 ? 0 : 1;  // of 32-bit cells the upper half is counted
    const auto highestCode = static_cast<int>(bins.size()) - 1;
    std::vector<int> codes;
    for (int code = lowestCode; code <= highestCode; ++code) {
        if (bins[code] > 0) codes.push_back(code);
    }
    if (codes.empty()) return {{0, 0, 1}};

    const double step = stepBetween(codes, rounding);
    const double steps = std::round((codes.back() - codes.front()) / step) + 1;
    const double stepsInBar = std::ceil(steps / std::max(mostBars, 1));
    const double width = stepsInBar * step;
    const double start = codes.front() - step / 2;
    const auto placeOf = [&](double code) { return (code - lowestCode) / (highestCode - lowestCode); };
    std::vector<HistogramBar> bars(static_cast<std::size_t>(std::ceil(steps / stepsInBar)));
    for (std::size_t bar = 0; bar < bars.size(); ++bar) {
        const double left = start + static_cast<double>(bar) * width;
        bars[bar] = {0, placeOf(left), placeOf(left + width)};
    }
    for (const int code : codes) bars[static_cast<std::size_t>((code - start) / width)].cells += bins[code];
    return bars;
}

double topOfBars(std::span<const HistogramBar> bars) {
    constexpr double mostCut = 0.05;  // of the bars beside the highest
    constexpr double hidingHeight = 3;
    constexpr double headroom = 1.2;
    std::vector<double> heights;
    for (const HistogramBar& bar : bars) {
        if (bar.cells > 0) heights.push_back(bar.cells);
    }
    if (heights.empty()) return 0;
    std::ranges::sort(heights);
    const double highest = heights.back();
    const std::span others(heights.begin(), heights.end() - 1);
    if (others.empty()) return highest;
    const double usual = others[static_cast<std::size_t>(static_cast<double>(others.size() - 1) * (1 - mostCut))];
    if (highest <= hidingHeight * usual) return highest;
    return headroom * *std::prev(std::ranges::upper_bound(others, hidingHeight * usual));
}

}  // namespace gridfile

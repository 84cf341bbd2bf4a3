#include "gridfile/format/histogram_bars.h"

#include <algorithm>
#include <cmath>

namespace gridfile {
namespace {

/// Between the codes that have cells; the one in the middle of all such distances, so that lone values don't count.
double stepBetween(std::span<const int> codes) {
    if (codes.size() < 2) return 1;
    std::vector<int> distances;
    for (std::size_t index = 1; index < codes.size(); ++index) distances.push_back(codes[index] - codes[index - 1]);
    const auto middle = distances.begin() + (std::ssize(distances) - 1) / 2;
    std::ranges::nth_element(distances, middle);
    return *middle == 1 ? 1 : *middle + 1;  // codes are rounded, so distances differ by one
}

}  // namespace

std::vector<HistogramBar> histogramBars(std::span<const std::uint32_t> bins, int count) {
    constexpr int lowestCode = 1;
    const auto highestCode = static_cast<int>(bins.size()) - 1;
    std::vector<int> codes;
    for (int code = 0; code <= highestCode; ++code) {
        if (bins[code] > 0) codes.push_back(code);
    }
    const double halfStep = stepBetween(codes) / 2;
    double start = lowestCode - 0.5;
    double end = highestCode + 0.5;
    if (!codes.empty()) {
        start = std::min(start, codes.front() - halfStep);
        end = std::max(end, codes.back() + halfStep);
    }
    std::vector<HistogramBar> bars(std::max(count, 1));
    const double width = (end - start) / static_cast<double>(bars.size());
    const auto placeOf = [&](double code) { return (code - lowestCode) / (highestCode - lowestCode); };
    for (std::size_t bar = 0; bar < bars.size(); ++bar) {
        bars[bar].middle = placeOf(start + (static_cast<double>(bar) + 0.5) * width);
    }

    for (std::size_t index = 0; index < codes.size(); ++index) {
        const int code = codes[index];
        const double below = index > 0 ? (code - codes[index - 1]) / 2.0 : halfStep;
        const double above = index + 1 < codes.size() ? (codes[index + 1] - code) / 2.0 : halfStep;
        const double from = (code - std::min(below, halfStep) - start) / width;
        const double to = (code + std::min(above, halfStep) - start) / width;
        for (auto bar = static_cast<std::size_t>(from); bar < bars.size() && static_cast<double>(bar) < to; ++bar) {
            const auto left = static_cast<double>(bar);
            const double cells = bins[code] * (std::min(to, left + 1) - std::max(from, left)) / (to - from);
            bars[bar].cells += cells;
            bars[bar].place += cells * placeOf(std::max(code, lowestCode));
        }
    }
    for (HistogramBar& bar : bars) {
        if (bar.cells > 0) bar.place /= bar.cells;
    }
    return bars;
}

double topOfBars(std::span<const HistogramBar> bars) {
    constexpr double mostCut = 0.05;  // of the bars that don't share the highest's value
    constexpr double hidingHeight = 3;
    constexpr double headroom = 1.2;
    constexpr double sameValue = 1e-6;
    if (bars.empty()) return 0;
    const HistogramBar& highest = *std::ranges::max_element(bars, {}, &HistogramBar::cells);
    std::vector<double> others;
    for (const HistogramBar& bar : bars) {
        if (bar.cells > 0 && std::abs(bar.place - highest.place) > sameValue) others.push_back(bar.cells);
    }
    if (others.empty()) return highest.cells;
    std::ranges::sort(others);
    const double usual = others[static_cast<std::size_t>(static_cast<double>(others.size() - 1) * (1 - mostCut))];
    if (highest.cells <= hidingHeight * usual) return highest.cells;
    return headroom * *std::prev(std::ranges::upper_bound(others, hidingHeight * usual));
}

}  // namespace gridfile

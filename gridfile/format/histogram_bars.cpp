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
    const auto middle = distances.begin() + std::ssize(distances) / 2;
    std::ranges::nth_element(distances, middle);
    return *middle == 1 ? 1 : *middle + 1;  // codes are rounded, so distances differ by one
}

}  // namespace

std::vector<HistogramBar> histogramBars(std::span<const std::uint32_t> bins, int count) {
    std::vector<int> codes;
    for (int code = 0; code < std::ssize(bins); ++code) {
        if (bins[code] > 0) codes.push_back(code);
    }
    const double halfStep = stepBetween(codes) / 2;
    const int last = std::max(count, 1) - 1;
    std::vector<HistogramBar> bars(last + 1);
    const auto barAt = [&](double code) {
        return std::clamp<double>((code + 0.5) / static_cast<double>(bins.size()), 0, 1) * (last + 1);
    };
    for (std::size_t index = 0; index < codes.size(); ++index) {
        const int code = codes[index];
        const double below = index > 0 ? (code - codes[index - 1]) / 2.0 : halfStep;
        const double above = index + 1 < codes.size() ? (codes[index + 1] - code) / 2.0 : halfStep;
        const double from = barAt(code - std::min(below, halfStep));
        const double to = barAt(code + std::min(above, halfStep));
        for (int bar = std::min(static_cast<int>(from), last); bar <= last && bar < to; ++bar) {
            const double cells = bins[code] * (std::min(to, bar + 1.0) - std::max<double>(from, bar)) / (to - from);
            bars[bar].cells += cells;
            bars[bar].place += cells * std::max(code - 1, 0) / (static_cast<double>(bins.size()) - 2);
        }
    }
    for (HistogramBar& bar : bars) {
        if (bar.cells > 0) bar.place /= bar.cells;
    }
    return bars;
}

double topOfBars(std::span<const HistogramBar> bars) {
    constexpr double mostCut = 0.05;  // of the bars
    constexpr double hidingHeight = 3;
    constexpr double headroom = 1.2;
    std::vector<double> filled;
    for (const HistogramBar& bar : bars) {
        if (bar.cells > 0) filled.push_back(bar.cells);
    }
    if (filled.empty()) return 0;
    std::ranges::sort(filled);
    const double usual = filled[static_cast<std::size_t>(static_cast<double>(filled.size() - 1) * (1 - mostCut))];
    return filled.back() <= hidingHeight * usual ? filled.back() : headroom * usual;
}

}  // namespace gridfile

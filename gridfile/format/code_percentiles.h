#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

#include "gridfile/format/cell_coding.h"

namespace gridfile {

/// Turns a grid's values into percentiles of its cells, and back. It keeps running sums of the histogram, so a
/// percentile is one look-up and a value a binary search.
class CodePercentiles {
public:
    static constexpr int highestBin = 65535;

    /// `histogram` counts the cells that are not null by the upper 16 bits of their codes, in 65536 bins.
    CodePercentiles(const CellCoding& coding, const std::uint32_t* histogram)
        : isWide_(coding.largestCode() > highestBin), coding_(coding), sums_(histogram, histogram + highestBin + 1) {
        for (int bin = 1; bin <= highestBin; ++bin) sums_[bin] += sums_[bin - 1];
    }

    std::uint64_t total() const { return sums_.back(); }
    /// The number of cells in this bin and those below it.
    std::uint64_t cellsUpTo(int bin) const { return sums_[std::clamp(bin, 0, highestBin)]; }

    /// The share of the cells that are not above `value`, from 0 to 100; 0 for a grid without cells. The value is
    /// rounded as those of the cells were.
    double percentileOf(double value) const {
        const std::uint32_t code = coding_.encode(value);
        const auto cells = static_cast<double>(cellsUpTo(static_cast<int>(isWide_ ? code >> 16 : code)));
        return total() == 0 ? 0 : 100 * cells / static_cast<double>(total());
    }

    /// The lowest value up to which that share of the cells lies; the minimum for a grid without cells. Of 32-bit codes
    /// only the bin is known: it gives its shortest number, which is the cells' own where they hold whole numbers.
    double valueOf(double percentile) const {
        if (!(percentile > 0)) return coding_.lo();
        if (percentile >= 100) return coding_.hi();
        const auto cells =
            static_cast<std::uint64_t>(std::max(percentile / 100 * static_cast<double>(total()) + 0.5, 1.0));
        if (total() == 0) return coding_.lo();
        const auto bin = static_cast<std::uint32_t>(std::ranges::lower_bound(sums_, cells) - sums_.begin());
        if (bin == 0) return coding_.lo();
        if (!isWide_) return coding_.valueOf(bin);
        constexpr double codesInBin = 1 << 16;
        return shortestFrom(coding_.valueOf(bin * codesInBin - 0.5), coding_.valueOf((bin + 1) * codesInBin - 0.5));
    }

private:
    /// The number with the fewest digits from `lo` to `hi`.
    static double shortestFrom(double lo, double hi) {
        if (lo <= 0 && hi >= 0) return 0;
        constexpr int mostDigits = 16;
        const int first = static_cast<int>(std::floor(std::log10(std::max(std::abs(lo), std::abs(hi)))));
        for (int place = first; place > first - mostDigits; --place) {
            const double unit = std::pow(10, std::abs(place));
            const double number = place < 0 ? std::floor(hi * unit) / unit : std::floor(hi / unit) * unit;
            if (number >= lo) return number;
        }
        return hi;
    }

    bool isWide_;
    CellCoding coding_;
    std::vector<std::uint64_t> sums_;
};

}  // namespace gridfile

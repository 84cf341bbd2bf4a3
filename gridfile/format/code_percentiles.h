#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace gridfile {

/// Turns a grid's 16-bit value codes into percentiles of its cells, and back. It keeps running sums of the histogram,
/// so a percentile is one look-up and a code a binary search.
class CodePercentiles {
public:
    static constexpr int lowestCode = 1;
    static constexpr int highestCode = 65535;
    static constexpr int codeSteps = highestCode - lowestCode;

    /// `histogram` has a count for each of the 65536 codes; that of the null cells is not read.
    explicit CodePercentiles(const std::uint32_t* histogram) : sums_(highestCode + 1) {
        for (int code = lowestCode; code <= highestCode; ++code) sums_[code] = sums_[code - 1] + histogram[code];
    }

    std::uint64_t total() const { return sums_.back(); }
    /// The number of cells with this code or a lower one.
    std::uint64_t cellsUpTo(int code) const { return sums_[std::clamp(code, 0, highestCode)]; }

    /// The share of those cells, from 0 to 100; 0 for a grid without cells.
    double CodeToPercent(int code) const {
        return total() == 0 ? 0 : 100 * static_cast<double>(cellsUpTo(code)) / static_cast<double>(total());
    }

    /// The lowest code up to which that share of the cells lies. Between 0 and 100 a grid without cells gives 0.
    int PercentToCode(double percent) const {
        if (!(percent > 0)) return lowestCode;
        if (percent >= 100) return highestCode;
        if (total() == 0) return 0;
        const auto cells =
            static_cast<std::uint64_t>(std::max(percent / 100 * static_cast<double>(total()) + 0.5, 1.0));
        return static_cast<int>(std::ranges::lower_bound(sums_, cells) - sums_.begin());
    }

private:
    std::vector<std::uint64_t> sums_;
};

}  // namespace gridfile

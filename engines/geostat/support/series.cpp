/*
 * Finds the extremes of a run of values and reads an evenly spaced table between its entries;
 * nothing is kept between calls.
 */
#include "engines/geostat/support/series.h"

#include <algorithm>
#include <cmath>

namespace geostat {

double ArrayMin(std::span<const double> values) {
    return values.empty() ? 0 : *std::min_element(values.begin(), values.end());
}

double ArrayMax(std::span<const double> values) {
    return values.empty() ? 0 : *std::max_element(values.begin(), values.end());
}

float LinearInterpolation(std::span<const float> table, float start, float x, float step, float null) {
    if (table.empty()) return null;
    const float end = start + static_cast<float>(table.size() - 1) * step;
    // Written as a negation so that a NaN `x` gives null too.
    if (!(x >= start && x <= end)) return null;
    if (end - x < 1e-6) return table.back();
    if (x - start < 1e-6) return table.front();

    const double place = (static_cast<double>(x) - start) / step;
    // A table of one entry has returned by now, so `size() - 2` cannot wrap. With start 100 and
    // step 10, an `x` of 105 gives place 0.5, halfway between entries 0 and 1.
    const std::size_t before = std::min(static_cast<std::size_t>(place), table.size() - 2);
    if (table[before] == null || table[before + 1] == null) return null;
    return std::lerp(table[before], table[before + 1], static_cast<float>(place - static_cast<double>(before)));
}

}  // namespace geostat

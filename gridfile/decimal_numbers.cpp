#include "gridfile/decimal_numbers.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "gridfile/format/storage_tolerance.h"

namespace gridfile {

DecimalNumbers::DecimalNumbers(const GridReader& reader)
    : areExact_(!reader.header().isContinuous() || reader.wholeNumbers() != nullptr) {
    if (areExact_) return;
    const GridHeader& grid = reader.header();
    const CellCoding coding = grid.coding();
    const double ownRounding = roundingOf(coding);
    // 32-bit cells may also hold the values of a second grid, which had been rounded less.
    tolerance_ = grid.bytesPerCell == 2 ? storageTolerance(grid) : ownRounding;
    const double largest = std::max(std::abs(coding.lo()), std::abs(coding.hi()));
    while (largest > 0 && largest * fewestPerUnit_ < 0.1) fewestPerUnit_ *= 10;
    const auto endAt = [&](double end) { return End{end, shortest(end, tolerance_ - ownRounding)}; };
    lowest_ = endAt(coding.lo());
    highest_ = endAt(coding.hi());
}

double DecimalNumbers::of(double value) const {
    if (areExact_) return value + 0.0;  // no -0
    if (value <= lowest_.stored) return lowest_.number;
    if (value >= highest_.stored) return highest_.number;
    return std::clamp(shortest(value, tolerance_), lowest_.number, highest_.number);
}

double DecimalNumbers::shortest(double value, double tolerance) const {
    constexpr int mostTries = 12;  // a float has up to 9 digits
    const double toFloat = std::abs(value) * std::numeric_limits<float>::epsilon();
    double perUnit = fewestPerUnit_;
    double unit = 1 / perUnit;  // good enough to compare, and quicker than a division for each try
    for (int i = 0; i < mostTries; ++i, perUnit *= 10, unit *= 0.1) {
        const double units = std::rint(value * perUnit);
        const double change = std::abs(units * unit - value);
        if (change > std::max(tolerance, toFloat)) continue;
        const double number = units / perUnit;
        if (change <= tolerance || static_cast<float>(number) == static_cast<float>(value)) return number + 0.0;
    }
    return value;
}

}  // namespace gridfile

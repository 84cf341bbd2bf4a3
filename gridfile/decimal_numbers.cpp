#include "gridfile/decimal_numbers.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>
#include <vector>

#include "gridfile/format/storage_tolerance.h"

namespace gridfile {
namespace {

/// Whether rows from all over the grid hold nothing but numbers with few decimals, which rounding has moved by up to
/// `tolerance`. They have to be so few that not every value lies as near to one. The first number of decimals to try is
/// that of 1 / `perUnit`.
bool holdsDecimals(const GridReader& reader, double tolerance, double perUnit) {
    constexpr int mostRows = 64;
    const int stride = reader.nrows() / mostRows + 1;
    std::vector<float> values;
    std::vector<float> cells(reader.ncols());
    for (int row = 0; row < reader.nrows(); row += stride) {
        reader.readRows(row, cells);
        std::ranges::copy_if(cells, std::back_inserter(values), [](float cell) { return !isNull(cell); });
    }
    for (; 2 * tolerance * perUnit < 1; perUnit *= 10) {
        const auto isNear = [&](double value) {
            return std::abs(value - std::rint(value * perUnit) / perUnit) <= tolerance;
        };
        if (std::ranges::all_of(values, isNear)) return true;
    }
    return false;
}

}  // namespace

DecimalNumbers::DecimalNumbers(const GridReader& reader)
    : areExact_(!reader.header().isContinuous() || reader.wholeNumbers() != nullptr) {
    if (areExact_) return;
    const GridHeader& grid = reader.header();
    const CellCoding coding = grid.coding();
    const double ownRounding = roundingOf(coding);
    const double largest = std::max(std::abs(coding.lo()), std::abs(coding.hi()));
    while (largest > 0 && largest * fewestPerUnit_ < 0.1) fewestPerUnit_ *= 10;
    // 32-bit cells may also hold the values of a second grid, which had been rounded less.
    tolerance_ = grid.bytesPerCell == 2 ? storageTolerance(grid) : ownRounding;
    // Smooth values that were interpolated from coarse ones would become stairs.
    if (tolerance_ > ownRounding && !holdsDecimals(reader, tolerance_, fewestPerUnit_)) tolerance_ = ownRounding;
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

#include "engines/analysis/smooth/moving_mean.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "gridfile/format/circle.h"
#include "gridfile/format/vectorised.h"
#include "gridfile/format/whole_numbers.h"

namespace smooth {
namespace {

using gridfile::fullCircle;

/// A tally holds both the sum of some codes and, in multiples of this, how many of them are not null. The largest
/// window's sum stays below 2^41 and its count below 2^9, so a double holds them exactly.
constexpr double oneValue = 0x1p42;

LU_IN_LOOP double tallyOf(std::uint32_t code) {
    return code + (code != 0 ? oneValue : 0);
}

LU_VECTORISED void addRow(std::span<const std::uint32_t> codes, double sign, double* tallies) {
    for (std::size_t column = 0; column < codes.size(); ++column) tallies[column] += sign * tallyOf(codes[column]);
}

/// `columns` has `size` more elements than `windows`.
void slideAlong(std::span<const double> columns, int size, std::span<double> windows) {
    double tally = std::accumulate(columns.begin(), columns.begin() + size, 0.0);
    for (std::size_t column = 0; column < windows.size(); ++column) {
        windows[column] = tally;
        tally += columns[column + size] - columns[column];
    }
}

/// What the cells become, by `window.cells`:
/// - Values: a value the mean of its window; a null stays null.
/// - ValuesAndNulls: both the mean of their window, when that holds any value.
/// - NullsOnly: a null that mean, when the window holds as many values as it is wide; a value stays, as the mean of
///   itself alone.
LU_VECTORISED void takeMeans(std::span<const std::uint32_t> centres, const double* tallies, Window window,
                             gridfile::CellCoding coding, float* means) {
    constexpr double never = Window::largestSize * Window::largestSize;
    const bool keepsValues = window.cells == Smoothed::NullsOnly;
    const double neededToFill = keepsValues ? window.size : window.cells == Smoothed::Values ? never : 1;
    const double aroundShare = keepsValues ? 0 : 1;
    const double centralWeight = window.centralWeight;
    for (std::size_t column = 0; column < centres.size(); ++column) {
        const double centre = centres[column];
        const double own = tallyOf(centres[column]);
        const double around = tallies[column] - own;
        const double tally = around * (centre == 0 ? 1 : aroundShare) + own * centralWeight;
        const double weight = static_cast<std::int32_t>(tally / oneValue);
        const double mean = coding.valueOf((tally - weight * oneValue) / std::max(weight, 1.0));
        means[column] = static_cast<float>(weight >= (centre == 0 ? neededToFill : 1) ? mean : gridfile::nullValue);
    }
}

/// Corrects the means of windows whose eastern and western directions lie closer together across north than across
/// south, by counting the eastern ones a full circle higher. `east` holds the tallies of those alone.
void meetAcrossNorth(std::span<const std::uint32_t> centres, const std::uint32_t* eastCentres, const double* all,
                     const double* east, Window window, gridfile::CellCoding coding, float* means) {
    const auto weightOf = [](double tally) { return std::floor(tally / oneValue); };
    const auto meanOf = [&](double tally) {
        return coding.valueOf((tally - weightOf(tally) * oneValue) / weightOf(tally));
    };
    for (std::size_t column = 0; column < centres.size(); ++column) {
        if (gridfile::isNull(means[column]) || (window.cells == Smoothed::NullsOnly && centres[column] != 0)) continue;
        const double whole = all[column] + tallyOf(centres[column]) * (window.centralWeight - 1);
        const double eastern = east[column] + tallyOf(eastCentres[column]) * (window.centralWeight - 1);
        if (eastern == 0 || eastern == whole || meanOf(whole - eastern) - meanOf(eastern) <= fullCircle / 2) continue;
        const double turn = fullCircle * weightOf(eastern) / weightOf(whole);
        means[column] = static_cast<float>(std::fmod(meanOf(whole) + turn, fullCircle));
    }
}

/// Puts whole numbers where a value stays. The means that fill nulls need not be any.
LU_VECTORISED void takeNumbers(std::span<const std::uint32_t> centres, const float* numbers, float* means) {
    for (std::size_t column = 0; column < centres.size(); ++column) {
        means[column] = centres[column] != 0 ? numbers[column] : means[column];
    }
}

}  // namespace

std::span<const float> MovingMean::rows(int first, int end) {
    const int reach = window_.size / 2;
    const std::size_t width = grid_.ncols();
    const int top = std::max(first - reach, 0);
    const int bottom = std::min(end + reach, grid_.nrows());
    codes_.resize((bottom - top) * width);
    grid_.readCodes(grid_.lattice().wholeRows(top, bottom - top), codes_);
    const auto codesOf = [&](int row) { return std::span(codes_).subspan((row - top) * width, width); };

    // Columns beyond the grid's edges stay empty.
    columnTallies_.assign(width + window_.size, 0);
    windowTallies_.resize(width);
    means_.resize((end - first) * width);

    const gridfile::CellCoding coding = grid_.header().coding();
    const bool comeRound = gridfile::holdsDirections(grid_.header().surface->valueKind, coding.lo(), coding.hi());
    if (comeRound) {
        const std::uint32_t south = coding.encode(fullCircle / 2);
        eastCodes_ = codes_;
        std::ranges::replace_if(eastCodes_, [south](std::uint32_t code) { return code >= south; }, 0U);
        eastColumnTallies_ = columnTallies_;
        eastWindowTallies_.resize(width);
    }
    const auto eastCodesOf = [&](int row) { return std::span(eastCodes_).subspan((row - top) * width, width); };
    const auto count = [&](int row, double sign) {
        if (row < top || row >= bottom) return;
        addRow(codesOf(row), sign, &columnTallies_[reach]);
        if (comeRound) addRow(eastCodesOf(row), sign, &eastColumnTallies_[reach]);
    };

    for (int row = top; row < first + reach; ++row) count(row, +1);
    for (int row = first; row < end; ++row) {
        count(row + reach, +1);
        slideAlong(columnTallies_, window_.size, windowTallies_);
        float* const means = &means_[(row - first) * width];
        takeMeans(codesOf(row), windowTallies_.data(), window_, coding, means);
        if (comeRound) {
            slideAlong(eastColumnTallies_, window_.size, eastWindowTallies_);
            meetAcrossNorth(codesOf(row), eastCodesOf(row).data(), windowTallies_.data(), eastWindowTallies_.data(),
                            window_, coding, means);
        }
        if (window_.cells == Smoothed::NullsOnly && grid_.wholeNumbers() != nullptr) {
            numbers_.resize(width);
            grid_.wholeNumbers()->decode(codesOf(row), numbers_);
            takeNumbers(codesOf(row), numbers_.data(), means);
        }
        count(row - reach, -1);
    }
    return means_;
}

}  // namespace smooth

/*
 * Gives an axis a usable range, a round step, marks and labels. The constructor repairs the range
 * first, since the step is derived from its span, and only then may widen it to whole steps. Marks
 * are multiples of the step rather than a running sum, so rounding does not add up.
 */
#include "platform/ui/chart/chart_scale.h"

#include <algorithm>

#include "platform/ui/number_text.h"

namespace platform::ui {
namespace {

/// Lets a value that is a mark but for rounding count as that mark.
constexpr double slack = 1e-6;

double magnitudeOf(const ChartRange& range) {
    return std::max(std::abs(range.minimum), std::abs(range.maximum));
}

// Reversed ends are swapped, and a range that is not finite or all but zero becomes 0 to 1. A
// range with almost no width gets a tenth of its magnitude on either side: 5 to 5 becomes 4.5 to
// 5.5.
ChartRange opened(ChartRange range) {
    constexpr double narrowest = 1e-13;
    constexpr double smallest = 1e-300;
    if (range.minimum > range.maximum) std::swap(range.minimum, range.maximum);
    if (!std::isfinite(range.span())) return {};
    const double magnitude = magnitudeOf(range);
    if (magnitude < smallest) return {};
    if (range.span() > magnitude * narrowest) return range;
    return {range.minimum - magnitude / 10, range.maximum + magnitude / 10};
}

// For 0.37 the power is 0.1; 0.1 and 0.2 are too small, so the answer is 0.5.
double roundStep(double least) {
    const double power = std::pow(10.0, std::floor(std::log10(least)));
    for (const double factor : {1, 2, 5}) {
        if (factor * power >= least * (1 - slack)) return factor * power;
    }
    return 10 * power;
}

int powerOf(double value) {
    return static_cast<int>(std::floor(std::log10(value) + slack));
}

}  // namespace

ChartScale::ChartScale(ChartRange range, double wantedSteps, Ends ends)
    : range_(opened(range)), step_(roundStep(range_.span() / std::max(wantedSteps, 2.0))) {
    // A range of 0.3 to 9.7 with 5 steps wanted has step 2 and becomes 0 to 10.
    if (ends == Ends::OnMarks) {
        range_ = {std::floor(range_.minimum / step_ + slack) * step_,
                  std::ceil(range_.maximum / step_ - slack) * step_};
    }
}

std::vector<double> ChartScale::marks() const {
    const auto first = static_cast<long long>(std::ceil(range_.minimum / step_ - slack));
    const auto last = static_cast<long long>(std::floor(range_.maximum / step_ + slack));
    std::vector<double> values;
    for (long long mark = first; mark <= last; ++mark) values.push_back(static_cast<double>(mark) * step_);
    return values;
}

QString ChartScale::label(double value, int extraDigits) const {
    constexpr int highestPlainPower = 9;
    constexpr int lowestPlainPower = -5;
    const int largest = powerOf(magnitudeOf(range_));
    const int finest = powerOf(step_) - extraDigits;
    if (largest > highestPlainPower || largest < lowestPlainPower) {
        return value == 0 ? QString("0") : exponentText(value, std::max(largest - finest, 0) + 1);
    }
    return groupedText(value, std::max(-finest, 0));
}

}  // namespace platform::ui

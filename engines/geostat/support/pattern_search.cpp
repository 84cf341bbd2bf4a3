/*
 * Searches for a minimum without derivatives, from nothing but values of the objective.
 * HookeJeeves checks the input, then PatternSearch alternates between two moves: explore tries a
 * step along each axis, and followPattern repeats a move that paid off. When exploring gains
 * nothing, the steps are halved. A failing objective sets `failed_`, which ends the search without
 * a result.
 */
#include "engines/geostat/support/pattern_search.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace geostat {
namespace {

constexpr double negligible = 1e-40;

struct Probe {
    vectN point;
    double value;
};

class PatternSearch {
public:
    PatternSearch(const Objective& objective, vectN steps, const vectN& lower, const vectN& upper)
        : objective_(objective), steps_(std::move(steps)), lower_(lower), upper_(upper) {}

    std::optional<Minimum> from(const vectN& start, double eps, int maxStall) {
        Probe base{start, valueAt(start)};
        // Also covers a failure at the start point, since the loop is then not entered. A gain
        // resets `stall`, so only halvings in a row count towards `maxStall`.
        for (int stall = 0; stall < maxStall && relativeStepLength() > eps && !failed_;) {
            Probe trial = explore(base);
            if (trial.value < base.value) {
                base = followPattern(std::move(base), std::move(trial));
                stall = 0;
            } else {
                steps_ *= 0.5;
                ++stall;
            }
        }
        if (failed_) return std::nullopt;
        return Minimum{std::move(base.point), base.value, iterations_};
    }

private:
    // After a failure the objective is not called again. Infinity stands in for the value, so no
    // comparison takes it for a gain and the loops run out by themselves.
    double valueAt(const vectN& point) {
        const std::optional<double> value = failed_ ? std::nullopt : objective_(point);
        failed_ = !value;
        return value.value_or(std::numeric_limits<double>::infinity());
    }

    // The root of the summed squares of step over width: steps 1 and 2 in widths of 10 give about
    // 0.22. Axes whose bounds coincide are skipped, which avoids 0 / 0; if all do, the length is 0
    // and the start is returned.
    double relativeStepLength() const {
        double sum = 0;
        for (std::size_t i = 0; i < steps_.size(); ++i) {
            const double width = upper_[i] - lower_[i];
            if (width > negligible) sum += (steps_[i] / width) * (steps_[i] / width);
        }
        return std::sqrt(sum);
    }

    /// Tries a step forwards, else backwards, along each axis in turn.
    Probe explore(Probe probe) {
        ++iterations_;
        for (std::size_t i = 0; i < steps_.size(); ++i) {
            const double kept = probe.point[i];
            for (const double step : {steps_[i], -steps_[i]}) {
                probe.point[i] = std::clamp(kept + step, lower_[i], upper_[i]);
                // At a bound, or with a step of 0, clamping gives the old place back, and the
                // objective need not be called.
                const double value = probe.point[i] == kept ? probe.value : valueAt(probe.point);
                if (value < probe.value) {
                    probe.value = value;
                    break;
                }
                // Put back only when the step gained nothing; after a gain the next axis starts
                // from the moved point.
                probe.point[i] = kept;
            }
        }
        return probe;
    }

    /// Repeats the move from `base` to `better` for as long as exploring its end gains something.
    Probe followPattern(Probe base, Probe better) {
        do {
            vectN ahead = better.point;
            for (std::size_t i = 0; i < ahead.size(); ++i) {
                // Goes as far again beyond `better`: from 1 to 3 leads to 5, or to the bound. This
                // needs the old `base`, so it comes before the assignment.
                ahead[i] = std::clamp(2 * ahead[i] - base.point[i], lower_[i], upper_[i]);
            }
            base = std::move(better);
            // The jump itself may be worse than `base`; what counts is the value after exploring
            // around it.
            better = explore({ahead, valueAt(ahead)});
        } while (better.value < base.value && areApart(base.point, better.point));
        return better.value < base.value ? better : base;
    }

    /// A move of less than half a step is rounding, and following it would never end (Bell and Pike, 1966).
    bool areApart(const vectN& a, const vectN& b) const {
        for (std::size_t i = 0; i < a.size(); ++i) {
            if (std::abs(a[i] - b[i]) > steps_[i] / 2) return true;
        }
        return false;
    }

    // The objective and the bounds are borrowed from the caller for the length of the search; the
    // steps are a copy, because they shrink.
    const Objective& objective_;
    vectN steps_;
    const vectN& lower_;
    const vectN& upper_;
    int iterations_ = 0;
    bool failed_ = false;
};

}  // namespace

std::optional<Minimum> HookeJeeves(const Objective& objective, const vectN& start, const vectN& steps,
                                   const vectN& lower, const vectN& upper, double eps, int maxStall) {
    const std::size_t size = start.size();
    if (size == 0 || steps.size() != size || lower.size() != size || upper.size() != size) return std::nullopt;
    if (!(eps >= negligible) || maxStall < 1) return std::nullopt;
    for (std::size_t i = 0; i < size; ++i) {
        // Passing this also ensures lower <= upper, which std::clamp requires, and a NaN in these
        // vectors fails it.
        const bool sound =
            lower[i] <= start[i] && start[i] <= upper[i] && steps[i] >= 0 && steps[i] <= upper[i] - lower[i];
        if (!sound) return std::nullopt;
    }
    return PatternSearch(objective, steps, lower, upper).from(start, eps, maxStall);
}

}  // namespace geostat

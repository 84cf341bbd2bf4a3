#include "spatial/terrain/horizon_sweep.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace spatial {
namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();
constexpr double openSky = -infinity;

/// The cells of a row that a turning ray crosses, without those that a higher one outlasts: the first is the highest.
class CrossedCells {
public:
    CrossedCells(int* storage, const double* gradients, const double* ends)
        : first_(storage), last_(storage), gradients_(gradients), ends_(ends) {}

    void enter(int cell) {
        while (last_ != first_ && gradients_[last_[-1]] <= gradients_[cell]) --last_;
        *last_++ = cell;
    }
    void leaveBefore(double direction) {
        while (first_ != last_ && ends_[*first_] < direction) ++first_;
    }
    void leaveAt(double direction) {
        if (highestEnd() == direction) ++first_;
    }
    double highest() const { return first_ != last_ ? gradients_[*first_] : openSky; }
    double highestEnd() const { return first_ != last_ ? ends_[*first_] : infinity; }

private:
    int* first_;
    int* last_;
    const double* gradients_;
    const double* ends_;
};

}  // namespace

void HorizonSweep::advance(std::span<const double> gradients, std::span<double> horizons) {
    if (row_ == 0) skyline_ = {{infinity, openSky}};
    measureRow(gradients);
    findHorizons(horizons);
    outlineRow();
    ++row_;
    mergeRow(static_cast<double>(gradients.size()) / row_);
}

void HorizonSweep::measureRow(std::span<const double> gradients) {
    const int count = static_cast<int>(gradients.size());
    for (auto* values : {&gradients_, &starts_, &centres_, &ends_}) values->resize(count);
    window_.resize(count);
    const double row = row_;
    for (int cell = 0; cell < count; ++cell) {
        gradients_[cell] = std::isnan(gradients[cell]) ? openSky : gradients[cell];
        starts_[cell] = (cell - 0.5) / (row + 0.5);
        centres_[cell] = cell / row;
        ends_[cell] = (cell + 0.5) / (row - 0.5);
    }
    if (row_ == 0) {
        // The eye's own row runs in the last direction of all, and its own cell hides nothing.
        std::ranges::fill(centres_, std::numeric_limits<double>::max());
        std::ranges::fill(ends_, infinity);
        gradients_[0] = openSky;
    }
}

void HorizonSweep::findHorizons(std::span<double> horizons) {
    CrossedCells nearer(window_.data(), gradients_.data(), ends_.data());
    const Step* step = skyline_.data();
    for (int cell = 0; cell < static_cast<int>(horizons.size()); ++cell) {
        const double direction = centres_[cell];
        while (step->end < direction) ++step;
        nearer.leaveBefore(direction);
        const double justBefore = std::max(step->gradient, nearer.highest());
        nearer.leaveAt(direction);
        const double justAfter = std::max(step[step->end == direction ? 1 : 0].gradient, nearer.highest());
        horizons[cell] = std::min(justBefore, justAfter);
        nearer.enter(cell);
    }
}

void HorizonSweep::outlineRow() {
    CrossedCells crossed(window_.data(), gradients_.data(), ends_.data());
    rowOutline_.clear();
    const auto leaveUpTo = [&](double direction) {
        while (crossed.highestEnd() < direction) {
            rowOutline_.push_back({crossed.highestEnd(), crossed.highest()});
            crossed.leaveAt(crossed.highestEnd());
        }
    };
    for (int cell = 0; cell < static_cast<int>(starts_.size()); ++cell) {
        const double start = starts_[cell];
        leaveUpTo(start);
        if (gradients_[cell] > crossed.highest()) rowOutline_.push_back({start, crossed.highest()});
        crossed.enter(cell);
    }
    leaveUpTo(infinity);
    rowOutline_.push_back({infinity, crossed.highest()});
}

// No later row looks beyond `lastDirection`, so the skyline is cut there.
void HorizonSweep::mergeRow(double lastDirection) {
    merged_.resize(skyline_.size() + rowOutline_.size());
    const Step* behind = skyline_.data();
    const Step* added = rowOutline_.data();
    Step* last = merged_.data();
    *last = {-infinity, openSky};
    while (last->end <= lastDirection) {
        const Step step{std::min(behind->end, added->end), std::max(behind->gradient, added->gradient)};
        behind += behind->end == step.end ? 1 : 0;
        added += added->end == step.end ? 1 : 0;
        last += last->gradient != step.gradient ? 1 : 0;
        *last = step;
    }
    last->end = infinity;
    merged_.resize(last - merged_.data() + 1);
    skyline_.swap(merged_);
}

}  // namespace spatial

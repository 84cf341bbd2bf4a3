#include "spatial/terrain/horizon_sweep.h"

#include <algorithm>
#include <cmath>

namespace spatial {

/// One pass along the old skyline, which writes the higher of it and the stretches of a new line.
class HorizonSweep::Merge {
public:
    Merge(const std::vector<Piece>& old, std::vector<Piece>& merged) : old_(old.data()), merged_(merged) {
        merged_.assign(1, {{}, 0});
    }

    /// The old skyline in the direction reached, which is that of a node. A node that `isAlone` begins or ends no
    /// stretch of its line, yet hides what lies exactly behind it.
    double passNode(double gradient, bool isAlone) {
        double horizon = old_->stretch.at(reached_);
        bool needsPoint = isAlone;
        while (old_->end == reached_) {
            ++old_;
            horizon = std::max(horizon, old_->stretch.at(reached_));
            needsPoint = needsPoint || old_->end == reached_;
        }
        if (needsPoint) append({gradient > horizon ? gradient : horizon, 0}, reached_);
        return horizon;
    }

    /// Goes on to the direction `end`.
    void overlay(Stretch added, double end) {
        if (end <= reached_) return;
        if (old_->end == reached_) ++old_;
        for (;; ++old_) {
            appendHigher(old_->stretch, added, std::min(old_->end, end));
            if (old_->end >= end) return;
        }
    }

    void finish() { merged_.push_back({{}, std::numeric_limits<double>::infinity()}); }

private:
    void appendHigher(Stretch behind, Stretch added, double end) {
        const bool beginsAbove = added.at(reached_) > behind.at(reached_);
        const bool endsAbove = added.at(end) > behind.at(end);
        if (beginsAbove != endsAbove) {
            const double before = added.at(reached_) - behind.at(reached_);
            const double after = added.at(end) - behind.at(end);
            const double crossing = reached_ + (end - reached_) * (before / (before - after));
            append(beginsAbove ? added : behind, std::min(crossing, end));
        }
        append(endsAbove ? added : behind, end);
        reached_ = end;
    }

    void append(Stretch stretch, double end) {
        if (merged_.back().stretch == stretch) {
            merged_.back().end = end;
        } else {
            merged_.push_back({stretch, end});
        }
    }

    const Piece* old_;  ///< the first piece that holds the direction reached
    std::vector<Piece>& merged_;
    double reached_ = 0;
};

void HorizonSweep::advance(std::span<const double> heights, std::span<double> horizons) {
    if (line_ == 0) {
        skyline_ = {{{}, std::numeric_limits<double>::infinity()}};
        lastHeights_ = {0};
    }
    const double line = ++line_;
    const double perLine = 1 / line;
    const int last = static_cast<int>(heights.size()) - 1;
    Merge merge(skyline_, merged_);
    bool endsStretch = false;
    double direction = 0;
    for (int node = 0; node <= last; ++node) {
        const double height = heights[node];
        const double gradient = height * perLine;
        const double rise = node < last ? heights[node + 1] - height : std::numeric_limits<double>::quiet_NaN();
        const bool beginsStretch = !std::isnan(rise);
        horizons[node] = merge.passNode(gradient, !beginsStretch && !endsStretch && !std::isnan(height)) * line;
        // No later line looks beyond the last node.
        if (node == last) break;

        // Two stretches begin here: one back to the line before, and one along this line, which reaches farther.
        const double inward = lastHeights_[node] * line - height * (line - 1);
        if (node > 0 && (beginsStretch ? inward > rise * node : !std::isnan(inward))) {
            merge.overlay({height - lastHeights_[node], inward / node}, node / (line - 1));
        }
        const Stretch along = beginsStretch ? Stretch{gradient - rise * direction, rise} : Stretch();
        direction = (node + 1) / line;
        merge.overlay(along, direction);
        endsStretch = beginsStretch;
    }
    merge.finish();
    skyline_.swap(merged_);
    lastHeights_.assign(heights.begin(), heights.end());
}

}  // namespace spatial

/*
 * Writes six square grids from one set of heights, each turned further by whole rows, and holds
 * them open as long as the object lives. The pointers that grids() gives must not be used after
 * that.
 */
#pragma once

#include <algorithm>
#include <deque>
#include <string>
#include <vector>

#include "gridfile/tests/test_grids.h"
#include "harness/workload.h"

namespace analysis {

/// The input of the workloads on several grids: the run's heights, shifted round by 0, 1/40 ... 5/40 of their rows.
class ShiftedHeights {
public:
    static constexpr int count = 6;

    explicit ShiftedHeights(const harness::Run& run) {
        const int side = int(run.size());
        const auto lattice = gridfile::Lattice::fromCorner(0, 0, harness::benchExtent / side, side, side);
        std::vector<float> heights = run.heights();
        for (int number = 0; number < count; ++number) {
            const std::string table = run.folder().path("heights" + std::to_string(number) + ".tab");
            headers_.push_back(grids_.emplace_back(testgrids::makeGrid(table, lattice, heights)).get());
            // The turns add up, because the same vector is turned after each grid: by 100 rows at
            // a time for a side of 4000. Below a side of 40 the step is 0 and all grids are alike.
            std::rotate(heights.begin(), heights.begin() + std::ptrdiff_t(side / 40) * side, heights.end());
        }
    }

    const gridfile::GridHeader* const* grids() const { return headers_.data(); }

private:
    // A deque does not move its elements as it grows, so a grid stays in place once its header has
    // been taken.
    std::deque<gridfile::OpenGrid> grids_;
    std::vector<const gridfile::GridHeader*> headers_;
};

}  // namespace analysis

#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "engines/analysis/common_lattice.h"
#include "engines/analysis/potfunc/luPotFunc.h"

namespace potfunc {

/// What turns the values of a grid into scores of mean 0 and deviation 1.
struct GridScale {
    double mean;
    double deviation;
};

/// The scale of each grid, over the cells in which it and all grids before it have a value. Throws when there is no
/// such cell or all have one value, and after a cancel.
std::vector<GridScale> StandardiseGrids(const analysis::CommonLattice& lattice, platform::Progress& progress);

/// The features of the cells of a lattice, worked out from the grids' rows whenever they are asked for.
class CellFeatures {
public:
    /// Replaces the weights by those that it uses. Throws status::weightingFailed when they give no features.
    CellFeatures(const analysis::CommonLattice& lattice, std::vector<GridScale> scales, WeightingMode mode,
                 std::span<double> weights);

    const analysis::CommonLattice& lattice() const { return lattice_; }
    std::size_t count() const { return combines_ ? combinedCount : weights_.size(); }

    /// Leaves feature f of the row's cell firstColumn + i in features[f * columns + i]. The first feature is NaN where
    /// any grid is null. Any number of threads may read at once.
    void readRow(int row, int firstColumn, std::size_t columns, std::vector<double>& features) const;

private:
    static constexpr std::size_t combinedCount = 3;

    const analysis::CommonLattice& lattice_;
    std::vector<GridScale> scales_;
    bool combines_;
    std::vector<double> weights_;
    /// The sum of the products of all pairs of weights.
    double pairWeight_ = 0;
};

}  // namespace potfunc

#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <vector>

#include "engines/analysis/pc/correlation.h"
#include "engines/analysis/pc/eigen_solution.h"

namespace pc {

/// Which components are kept and which loadings are shown, as luFindPC takes it.
struct ComponentChoice {
    double variancePercent;
    int count;
    double loadingCut;

    /// Throws the failure of the first setting that lies outside its range.
    void check(int gridCount) const;
};

/// The principal components of a correlation matrix that a choice keeps, the strongest first.
class Components {
public:
    /// Finds the components. Throws status::alreadyDiagonal.
    Components(const SquareMatrix& correlation, const ComponentChoice& choice);

    /// How a grid correlates with each component; 0 where that falls below the cut.
    std::vector<double> loadingsOf(std::size_t grid) const;

    // The tables, with all their rows but not finished.
    MatrixTable writeEigenvectors(const std::string& path) const;
    MatrixTable writeVariance(const std::string& path) const;
    MatrixTable writeLoadings(const std::string& path, std::span<const std::string> gridNames) const;

private:
    std::vector<std::string> numberedColumns(const std::string& prefix) const;

    std::size_t gridCount_;
    double loadingCut_;
    std::vector<EigenPair> kept_;
    std::vector<double> explainedPercent_;
    std::vector<double> cumulativePercent_;
};

}  // namespace pc

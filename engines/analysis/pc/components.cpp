#include "engines/analysis/pc/components.h"

#include <cmath>

namespace pc {

using gridfile::require;

void ComponentChoice::check(int gridCount) const {
    require(variancePercent >= 0 && variancePercent <= 100, status::badVariance);
    require(count >= 0 && count <= gridCount, status::badComponentCount);
    require(loadingCut >= 0 && loadingCut <= 1, status::badLoadingCut);
}

Components::Components(const SquareMatrix& correlation, const ComponentChoice& choice)
    : gridCount_(correlation.size()), loadingCut_(choice.loadingCut < 1 ? choice.loadingCut : 0) {
    std::optional<std::vector<EigenPair>> pairs = solveEigenProblem(correlation);
    if (!pairs) throw gridfile::StatusError(status::alreadyDiagonal);
    const bool varianceDecides = std::size_t(choice.count) == gridCount_;
    double sum = 0;
    for (EigenPair& pair : std::span(*pairs).first(choice.count)) {
        explainedPercent_.push_back(pair.value * 100 / double(gridCount_));
        sum += explainedPercent_.back();
        cumulativePercent_.push_back(sum);
        kept_.push_back(std::move(pair));
        if (varianceDecides && sum > choice.variancePercent) break;
    }
}

std::vector<double> Components::loadingsOf(std::size_t grid) const {
    std::vector<double> loadings;
    for (const EigenPair& pair : kept_) {
        const double loading = std::sqrt(std::abs(pair.value)) * pair.vector[grid];
        loadings.push_back(std::abs(loading) < loadingCut_ ? 0 : loading);
    }
    return loadings;
}

std::vector<std::string> Components::numberedColumns(const std::string& prefix) const {
    std::vector<std::string> names;
    for (std::size_t component = 0; component < kept_.size(); ++component)
        names.push_back(prefix + std::to_string(component));
    return names;
}

MatrixTable Components::writeEigenvectors(const std::string& path) const {
    MatrixTable table(path, numberedColumns("EVec#"));
    std::vector<double> row(kept_.size());
    for (std::size_t grid = 0; grid < gridCount_; ++grid) {
        std::ranges::transform(kept_, row.begin(), [&](const EigenPair& pair) { return pair.vector[grid]; });
        table.addRow("elem#" + std::to_string(grid), row);
    }
    std::ranges::transform(kept_, row.begin(), &EigenPair::value);
    table.addRow("Eigen_Value", row);
    return table;
}

MatrixTable Components::writeVariance(const std::string& path) const {
    MatrixTable table(path, numberedColumns("PC#"));
    table.addRow("Exp_Var", explainedPercent_);
    table.addRow("Cum_Var", cumulativePercent_);
    return table;
}

MatrixTable Components::writeLoadings(const std::string& path, std::span<const std::string> gridNames) const {
    MatrixTable table(path, numberedColumns("PC#"));
    for (std::size_t grid = 0; grid < gridCount_; ++grid) table.addRow(gridNames[grid], loadingsOf(grid));
    return table;
}

}  // namespace pc

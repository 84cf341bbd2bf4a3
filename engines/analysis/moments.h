#pragma once

#include <cstddef>
#include <span>
#include <vector>

namespace analysis {

/// Means, deviations and correlations of several variables, gathered in one pass.
///
/// Short runs are summed as differences from their own means, and joined as in Chan, Golub and LeVeque,
/// "Updating formulae and a pairwise algorithm for computing sample variances" (1979). So values of 1000000 ± 0.01 lose
/// no more digits than values of ± 0.01, and a variable that never changes has a deviation of exactly 0.
class Moments {
public:
    explicit Moments(std::size_t variables);

    /// `values` holds all observations of the first variable, then those of the second and so on; they are used up. An
    /// observation in which any variable is NaN is left out.
    void add(std::span<double> values);
    void add(const Moments& other);

    double count() const { return count_; }
    double mean(std::size_t variable) const { return means_[variable]; }
    /// The standard deviation with the count as divisor.
    double deviation(std::size_t variable) const;
    /// The correlation coefficient of two variables, neither of which may have a deviation of 0.
    double correlation(std::size_t first, std::size_t second) const;

private:
    void takeRun(double* values, std::size_t stride, std::size_t length);
    double product(std::size_t first, std::size_t second) const;

    double count_ = 0;
    std::vector<double> means_;
    /// The sums of products of differences from the means: the lower triangle, row by row.
    std::vector<double> products_;
};

}  // namespace analysis

/*
 * Gathers the means of several variables and the sums of products of their deviations, from which
 * deviations and correlations follow. An observation counts only if none of its variables is null,
 * which is NaN here. Values are taken in short runs, each computed by takeRun about its own mean
 * and then merged into the total, which keeps the numbers small and the data in the cache.
 */
#include "engines/analysis/moments.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

#include "gridfile/format/vectorised.h"

namespace analysis {
namespace {

/// Short enough for the nearest cache.
constexpr std::size_t longestRun = 512;

using Run = std::array<double, longestRun>;

constexpr std::size_t laneCount = 8;
using Lanes [[gnu::vector_size(laneCount * sizeof(double))]] = double;

/// Adds in the same order on every processor, whatever the width of its vectors.
LU_VECTORISED double dot(const double* a, const double* b, std::size_t length) {
    // Sixteen sums run side by side, and what is left beyond a multiple of 16 is added singly at
    // the end.
    Lanes sums[2] = {};
    std::size_t done = 0;
    while (done + std::size(sums) * laneCount <= length) {
        for (Lanes& sum : sums) {
            Lanes first, second;
            std::memcpy(&first, a + done, sizeof first);
            std::memcpy(&second, b + done, sizeof second);
            sum += first * second;
            done += laneCount;
        }
    }
    double total = 0;
    for (std::size_t lane = 0; lane < laneCount; ++lane) total += sums[0][lane] + sums[1][lane];
    for (; done < length; ++done) total += a[done] * b[done];
    return total;
}

LU_VECTORISED void clearWhereNull(double* counted, const double* values, std::size_t length) {
    // Only NaN differs from itself, so this test would fail if the compiler were told to assume
    // that there is none.
    for (std::size_t i = 0; i < length; ++i) counted[i] = values[i] == values[i] ? counted[i] : 0;
}

LU_VECTORISED void subtractWhereCounted(double* values, double base, const double* counted, std::size_t length) {
    for (std::size_t i = 0; i < length; ++i) values[i] = counted[i] != 0 ? values[i] - base : 0;
}

}  // namespace

Moments::Moments(std::size_t variables) : means_(variables), products_(variables * (variables + 1) / 2) {}

// The values lie variable after variable and are overwritten with their deviations.
void Moments::add(std::span<double> values) {
    const std::size_t observations = values.size() / means_.size();
    Moments run(means_.size());
    for (std::size_t first = 0; first < observations; first += longestRun) {
        run.takeRun(&values[first], observations, std::min(longestRun, observations - first));
        add(run);
    }
}

void Moments::takeRun(double* values, std::size_t stride, std::size_t length) {
    const std::size_t variables = means_.size();
    Run counted;
    counted.fill(1);
    for (std::size_t i = 0; i < variables; ++i) clearWhereNull(counted.data(), values + i * stride, length);
    // The entries are 1 or 0, so their squares add up to the number counted. On 0 the old means
    // and products stay in place, which add ignores.
    count_ = dot(counted.data(), counted.data(), length);
    if (count_ == 0) return;

    const auto first = std::size_t(std::ranges::find(counted, 1) - counted.begin());
    double* product = products_.data();
    for (std::size_t i = 0; i < variables; ++i) {
        double* const differences = values + i * stride;
        // Subtracting a value of the run first saves digits: 1000001 and 1000003 become 0 and 2,
        // the shift is 1, and the mean is 1000002.
        const double base = differences[first];
        subtractWhereCounted(differences, base, counted.data(), length);
        const double shift = dot(differences, counted.data(), length) / count_;
        subtractWhereCounted(differences, shift, counted.data(), length);
        means_[i] = base + shift;
        // Variables up to i are already centred, so the products need no correction.
        for (std::size_t j = 0; j <= i; ++j) *product++ = dot(differences, values + j * stride, length);
    }
}

void Moments::add(const Moments& other) {
    if (other.count_ == 0) return;
    const double share = other.count_ / (count_ + other.count_);
    // Reads the current means, so the products must be updated before the means are. Two values of
    // 1 and two of 3 have a gap of 2 and add 4 * 2 * 0.5 = 4.
    const auto gap = [&](std::size_t variable) { return other.means_[variable] - means_[variable]; };
    for (std::size_t i = 0, at = 0; i < means_.size(); ++i)
        for (std::size_t j = 0; j <= i; ++j, ++at)
            products_[at] += other.products_[at] + gap(i) * gap(j) * count_ * share;
    for (std::size_t i = 0; i < means_.size(); ++i) means_[i] += gap(i) * share;
    count_ += other.count_;
}

double Moments::product(std::size_t first, std::size_t second) const {
    const std::size_t row = std::max(first, second);
    // Only one half of the symmetric table is stored, row by row: (0, 2) and (2, 0) both lead to
    // entry 3.
    return products_[row * (row + 1) / 2 + std::min(first, second)];
}

double Moments::deviation(std::size_t variable) const {
    // Divides by the full count, not by one less.
    return std::sqrt(product(variable, variable) / count_);
}

double Moments::correlation(std::size_t first, std::size_t second) const {
    const double scale = std::sqrt(product(first, first) * product(second, second));
    // Rounding can carry a perfect correlation slightly past 1.
    return std::clamp(product(first, second) / scale, -1.0, 1.0);
}

}  // namespace analysis

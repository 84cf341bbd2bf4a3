/*
 * Builds the products of Hermite polynomials feature by feature. expand starts from the constant
 * term 1, and each call of addFeature multiplies the terms so far by the higher degrees of one
 * more feature, in place and for many items at once. The constructor fixes the number of terms
 * that callers must make room for.
 */
#include "engines/analysis/potfunc/hermite_basis.h"

#include <algorithm>
#include <cmath>

#include "engines/analysis/potfunc/luPotFunc.h"
#include "gridfile/format/vectorised.h"
#include "platform/parallel.h"
#include "platform/system.h"

namespace potfunc {
namespace {

/// Extends the first `known` terms, those of the earlier features, by the degrees of one more. The polynomials'
/// recurrence H(n + 1) = 2x H(n) - 2n H(n - 1) holds for their products with those terms too.
LU_VECTORISED void addFeature(const double* x, std::size_t degrees, std::size_t known, std::size_t count,
                              double* terms) {
    const std::size_t oneDegree = known * count;
    for (double* term = terms + oneDegree; term < terms + 2 * oneDegree; term += count) {
        const double* const constant = term - oneDegree;
        for (std::size_t i = 0; i < count; ++i) term[i] = 2 * x[i] * constant[i];
    }
    for (std::size_t degree = 2; degree < degrees; ++degree) {
        // For x = 2, degree 2 gives 2 * 2 * 4 - 2 * 1 = 14, which is 4x² - 2.
        const double twiceLower = 2 * double(degree - 1);
        for (double* term = terms + degree * oneDegree; term < terms + (degree + 1) * oneDegree; term += count) {
            const double* const lower = term - oneDegree;
            const double* const lowest = lower - oneDegree;
            for (std::size_t i = 0; i < count; ++i) term[i] = 2 * x[i] * lower[i] - twiceLower * lowest[i];
        }
    }
}

}  // namespace

HermiteBasis::HermiteBasis(int featureCount, int degreeCount) : featureCount_(featureCount), degreeCount_(degreeCount) {
    gridfile::require(featureCount >= 1 && degreeCount >= 2, status::badTermCount);
    // Reckoned in floating point because an integer power could wrap round and pass the memory
    // check; it is converted only after that check.
    const double terms = std::pow(degreeCount, featureCount);
    const double bytes = terms * sizeof(double) * double(platform::workerCount() + 2);
    gridfile::require(bytes < double(platform::availableMemory()), status::badTermCount);
    termCount_ = std::size_t(std::llround(terms));
}

void HermiteBasis::expand(const double* features, std::size_t stride, std::size_t count, double* terms) const {
    std::fill_n(terms, count, 1.0);
    // With 3 degrees, the second feature finds 3 known terms and extends them to 9; term 5 = 1 * 3
    // + 2 then has degree 2 in the first feature and 1 in the second.
    for (std::size_t feature = 0, known = 1; feature < featureCount_; ++feature, known *= degreeCount_)
        addFeature(features + feature * stride, degreeCount_, known, count, terms);
}

}  // namespace potfunc

#pragma once

#include <cstddef>

namespace potfunc {

/// The functions in which potentials are expanded: all products of one Hermite polynomial (1, 2x, 4x² - 2 ...) for each
/// feature. The digits of a term's number, to the base of the degree count, are its degrees, the first feature's
/// lowest.
class HermiteBasis {
public:
    /// Needs a feature, 2 degrees or more, and no more terms than memory holds; else throws status::badTermCount.
    HermiteBasis(int featureCount, int degreeCount);

    std::size_t featureCount() const { return featureCount_; }
    std::size_t termCount() const { return termCount_; }

    /// All terms for `count` items. Feature f of item i is features[f * stride + i], its term t terms[t * count + i].
    void expand(const double* features, std::size_t stride, std::size_t count, double* terms) const;

private:
    std::size_t featureCount_;
    std::size_t degreeCount_;
    std::size_t termCount_;
};

}  // namespace potfunc

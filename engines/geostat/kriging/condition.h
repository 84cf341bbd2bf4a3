#pragma once

#include <cstddef>
#include <numeric>
#include <span>
#include <vector>

namespace kriging {

inline double product(const std::vector<double>& a, const std::vector<double>& b) {
    return std::inner_product(a.begin(), a.end(), b.begin(), 0.0);
}

/// What the weights must meet: the weighted sum of a function at the samples is its value at the node.
struct Condition {
    std::vector<double> atSamples;
    double atNode = 0;

    /// Takes away what the others, which stand at right angles to each other, already ask for (Gram-Schmidt). Together
    /// they then ask the same as before.
    void separateFrom(std::span<const Condition> others) {
        for (const Condition& other : others) {
            const double share = product(atSamples, other.atSamples) / product(other.atSamples, other.atSamples);
            for (std::size_t i = 0; i < atSamples.size(); ++i) atSamples[i] -= share * other.atSamples[i];
            atNode -= share * other.atNode;
        }
    }
};

}  // namespace kriging

#pragma once

#include <array>
#include <cstddef>

#include "engines/geometry/predicates.h"

namespace kernel {

/// What weighted points contribute to the kernel (1 - d²)^power at a common origin that lies nearer than 1 to all of
/// them: the sums of weight * x^i * y^j for i + j up to 2 * power. They can be moved to another origin without the
/// points.
template <int power>
class PowerSums {
public:
    void add(geometry::Point2 offset, double weight) {
        double ofY = weight;
        for (int j = 0; j <= degree; ++j, ofY *= offset.y) {
            double term = ofY;
            for (int i = 0; i + j <= degree; ++i, term *= offset.x) at(i, j) += term;
        }
    }

    void add(const PowerSums& other) {
        for (std::size_t i = 0; i < sums_.size(); ++i) sums_[i] += other.sums_[i];
    }

    /// The sums of the same points when each lies farther by `shift`. Each pass makes one more row of Pascal's
    /// triangle.
    PowerSums shifted(geometry::Point2 shift) const {
        PowerSums moved = *this;
        for (int pass = 1; pass <= degree; ++pass) {
            for (int j = 0; j <= degree; ++j) {
                for (int i = degree - j; i >= pass; --i) moved.at(i, j) += shift.x * moved.at(i - 1, j);
            }
        }
        for (int pass = 1; pass <= degree; ++pass) {
            for (int i = 0; i <= degree; ++i) {
                for (int j = degree - i; j >= pass; --j) moved.at(i, j) += shift.y * moved.at(i, j - 1);
            }
        }
        return moved;
    }

    double kernelAtOrigin() const {
        // (1 - x² - y²)^power by the powers of x² and y².
        double sum = 0;
        double ofDistance = 1;
        for (int m = 0; m <= power; ++m) {
            double term = ofDistance;
            for (int j = 0; j <= m; ++j) {
                sum += term * at(2 * (m - j), 2 * j);
                term *= static_cast<double>(m - j) / (j + 1);
            }
            ofDistance *= -static_cast<double>(power - m) / (m + 1);
        }
        return sum;
    }

private:
    static constexpr int degree = 2 * power;

    static constexpr int slotOf(int i, int j) { return j * (degree + 1) - j * (j - 1) / 2 + i; }
    double& at(int i, int j) { return sums_[slotOf(i, j)]; }
    double at(int i, int j) const { return sums_[slotOf(i, j)]; }

    std::array<double, (degree + 1) * (degree + 2) / 2> sums_{};
};

}  // namespace kernel

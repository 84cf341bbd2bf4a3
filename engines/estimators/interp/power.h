#pragma once

#include <cmath>

namespace interp {

/// Raises numbers to a fixed exponent. Small whole exponents, which nearly all users choose, cost a few products.
class Power {
public:
    explicit Power(double exponent)
        : exponent_(exponent),
          whole_(exponent >= 1 && exponent <= 10 && exponent == std::floor(exponent) ? static_cast<int>(exponent) : 0) {
    }

    double operator()(double base) const {
        if (whole_ == 0) return std::pow(base, exponent_);
        double product = base;
        for (int factors = 1; factors < whole_; ++factors) product *= base;
        return product;
    }

private:
    double exponent_;
    int whole_;
};

}  // namespace interp

#pragma once

#include <array>
#include <cstdint>

namespace geometry {

/// A whole number wide enough for a polynomial of the fourth degree in doubles, however far apart their exponents.
/// It never allocates, and its operations cost what the digits in use cost.
class BigInteger {
public:
    /// value × 2^shift, for a shift from 0 to the span of a double's exponents.
    BigInteger(std::int64_t value, int shift);

    int sign() const { return size_ == 0 ? 0 : negative_ ? -1 : 1; }

    friend BigInteger operator+(const BigInteger& a, const BigInteger& b) { return sum(a, b, b.negative_); }
    friend BigInteger operator-(const BigInteger& a, const BigInteger& b) { return sum(a, b, !b.negative_); }
    friend BigInteger operator*(const BigInteger& a, const BigInteger& b);

private:
    using Digit = std::uint64_t;
    static constexpr int digitBits = 64;
    /// A difference of doubles spans 2099 bits or 33 digits; four such factors, and room for carries.
    static constexpr int capacity = 4 * 33 + 4;

    BigInteger() = default;

    /// a plus the magnitude of b under the given sign.
    static BigInteger sum(const BigInteger& a, const BigInteger& b, bool bNegative);
    bool smallerInMagnitude(const BigInteger& other) const;
    Digit digit(int place) const { return place < size_ ? digits_[place] : 0; }
    void dropLeadingZeros();

    int size_ = 0;
    bool negative_ = false;
    std::array<Digit, capacity> digits_;  ///< The magnitude, lowest digit first; only `size_` of them are set.
};

}  // namespace geometry

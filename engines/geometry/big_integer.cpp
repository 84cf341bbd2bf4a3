/*
 * Exact arithmetic on sign and magnitude in base 2^64. Sums and products first take the largest
 * size they may need, then `dropLeadingZeros` trims it, so the top digit is never 0 and zero has
 * size 0. `sign` and the comparison of sizes rely on that.
 */
#include "engines/geometry/big_integer.h"

#include <algorithm>
#include <cstdlib>

namespace geometry {
namespace {

using DoubleDigit = unsigned __int128;
using SignedDoubleDigit = __int128;

}  // namespace

BigInteger::BigInteger(std::int64_t value, int shift) : size_(shift / digitBits), negative_(value < 0) {
    std::fill_n(digits_.begin(), size_, 0);
    // The remaining shift can push the value across two digits. 3 with shift 65 gives a zero
    // digit, then 6, and the empty third is trimmed.
    const DoubleDigit shifted = static_cast<DoubleDigit>(std::abs(value)) << (shift % digitBits);
    digits_[size_++] = static_cast<Digit>(shifted);
    digits_[size_++] = static_cast<Digit>(shifted >> digitBits);
    dropLeadingZeros();
}

BigInteger BigInteger::sum(const BigInteger& a, const BigInteger& b, bool bNegative) {
    const bool bLeads = a.smallerInMagnitude(b);
    const BigInteger& larger = bLeads ? b : a;
    const BigInteger& smaller = bLeads ? a : b;
    // With unlike signs the smaller magnitude is taken from the larger, whose sign wins: 5 - 8
    // computes 8 - 5 and comes out as -3.
    const bool subtract = a.negative_ != bNegative;

    BigInteger result;
    result.negative_ = bLeads ? bNegative : a.negative_;
    SignedDoubleDigit carry = 0;
    for (int place = 0; place < larger.size_; ++place) {
        const SignedDoubleDigit term = smaller.digit(place);
        carry += larger.digits_[place] + (subtract ? -term : term);
        result.digits_[place] = static_cast<Digit>(carry);
        // The shift keeps the sign, so a borrow moves on as -1.
        carry >>= digitBits;
    }
    result.digits_[larger.size_] = static_cast<Digit>(carry);
    result.size_ = larger.size_ + 1;
    result.dropLeadingZeros();
    return result;
}

BigInteger operator*(const BigInteger& a, const BigInteger& b) {
    BigInteger result;
    if (a.size_ == 0 || b.size_ == 0) return result;
    for (int i = 0; i < a.size_; ++i) {
        DoubleDigit carry = 0;
        for (int j = 0; j < b.size_; ++j) {
            // Cannot overflow: the largest product plus two full digits is exactly 2^128 - 1.
            carry += static_cast<DoubleDigit>(a.digits_[i]) * b.digits_[j] + result.digit(i + j);
            result.digits_[i + j] = static_cast<BigInteger::Digit>(carry);
            carry >>= BigInteger::digitBits;
        }
        result.digits_[i + b.size_] = static_cast<BigInteger::Digit>(carry);
        result.size_ = i + b.size_ + 1;
    }
    result.negative_ = a.negative_ != b.negative_;
    result.dropLeadingZeros();
    return result;
}

bool BigInteger::smallerInMagnitude(const BigInteger& other) const {
    if (size_ != other.size_) return size_ < other.size_;
    for (int place = size_ - 1; place >= 0; --place) {
        if (digits_[place] != other.digits_[place]) return digits_[place] < other.digits_[place];
    }
    return false;
}

// A zero may keep `negative_` set, as after -5 + 5, which is why `sign` looks at the size first.
void BigInteger::dropLeadingZeros() {
    while (size_ > 0 && digits_[size_ - 1] == 0) --size_;
}

}  // namespace geometry

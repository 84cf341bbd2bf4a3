#pragma once

#include <algorithm>
#include <cstdint>
#include <span>

#include "platform/door.h"

namespace gridfile LU_DOOR {

/// What writers are given for a null cell. Every value at or below it is null, and so is NaN.
constexpr float nullValue = -1e37F;

/// What readers deliver for a null cell.
constexpr float readNullValue = -2e37F;

constexpr bool isNull(double value) {
    return !(value > nullValue);
}
constexpr bool isNull(float value) {
    return !(value > nullValue);
}

/// The nearest single-precision value. Two plain casts won't do: g++ 12 drops them where it pairs two such conversions
/// in one vector.
inline double roundedToSingle(double value) {
    const volatile float single = static_cast<float>(value);
    return single;
}

/// Turns the values of a continuous grid into the codes that its file stores, and back. Code 0 is
/// null, code 1 the lower end of the z range and the largest code its upper end. The ends are taken
/// in single precision, as the file stores them, so that writer and later reader agree.
class CellCoding {
public:
    /// `width` is the number of bytes per cell, 2 or 4.
    CellCoding(double lo, double hi, int width);

    float lo() const { return static_cast<float>(lo_); }
    float hi() const { return static_cast<float>(hi_); }
    std::uint32_t largestCode() const { return static_cast<std::uint32_t>(largestCode_); }
    /// The difference in value between two neighbouring codes.
    double step() const { return step_; }

    /// Whether the value is null or lies within the range.
    bool accepts(float value) const { return isNull(value) || (value >= lo() && value <= hi()); }
    bool acceptsAll(std::span<const float> values) const;

    /// The code nearest to a value, 0 for null; a value outside the range gets the code of the nearer end.
    std::uint32_t encode(double value) const {
        const double code = std::min(largestCode_, 1.5 + (std::min(std::max(value, lo_), hi_) - lo_) * factor_);
        return static_cast<std::uint32_t>(isNull(value) ? 0 : code);
    }

    /// The value of a code from 1 to the largest, which may be an interpolated one.
    double valueOf(double code) const { return code >= largestCode_ ? hi_ : lo_ + (code - 1) * step_; }

    float decode(std::uint32_t code) const { return code == 0 ? readNullValue : static_cast<float>(valueOf(code)); }

    /// The same for runs of cells, vectorised. `codes` and `values` have the same length.
    void encode(std::span<const float> values, std::span<std::uint16_t> codes) const;
    void encode(std::span<const float> values, std::span<std::uint32_t> codes) const;
    void decode(std::span<const std::uint16_t> codes, std::span<float> values) const;
    void decode(std::span<const std::uint32_t> codes, std::span<float> values) const;

private:
    double lo_;
    double hi_;
    double largestCode_;
    double step_;
    double factor_;
};

/// The smallest and largest of the values that are not null.
struct ValueRange {
    float lo = 0;
    float hi = 0;
    bool empty = true;  ///< No value was met; both ends are 0 then.

    /// Widens the range to hold the values. Infinity counts as the largest finite value.
    void include(std::span<const float> values);
    void include(const ValueRange& other);
};

}  // namespace gridfile

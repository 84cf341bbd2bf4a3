#pragma once

#include <string>

#include "platform/numbers.h"

namespace platform {

/// A number in the C form with at least so many decimals, and more until it reads back as the same 32-bit value.
inline std::string formatFixedAsFloat(double value, int leastDecimals) {
    constexpr int mostDecimals = 54;  // nine digits of the smallest float
    for (int decimals = leastDecimals;; ++decimals) {
        std::string text = formatFixed(value, decimals);
        if (decimals >= mostDecimals || static_cast<float>(leadingReal(text)) == static_cast<float>(value)) return text;
    }
}

}  // namespace platform

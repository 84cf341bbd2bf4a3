// Numbers as the viewer shows and takes them. The user's signs come and go through platform::localizeNumber and
// platform::delocalizeNumber.
#pragma once

#include <string>
#include <string_view>

#include "platform/locale_settings.h"
#include "platform/numbers.h"

namespace viewer {

/// The number that a text with the user's signs begins with, or 0.
inline double ParseLocaleNumber(std::string_view text) {
    return platform::leadingReal(platform::delocalizeNumber(text));
}

/// The value that its text with so many decimals stands for.
inline double RoundToDecimals(double value, int decimals) {
    return platform::parseReal(platform::formatFixed(value, decimals)).value_or(value);
}

/// A number in the C form, and always with a point: "0.05", "12.".
inline std::string FormatFixed(double value, int decimals) {
    return platform::formatFixed(value, decimals) + (decimals == 0 ? "." : "");
}

}  // namespace viewer

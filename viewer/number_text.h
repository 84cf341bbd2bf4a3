// Numbers as the viewer shows and takes them.
#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>

#include "platform/locale_settings.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace viewer {

/// The number that a text with the user's signs begins with; none without one, or when further digits follow.
inline std::optional<double> ParseLocaleNumber(std::string_view text) {
    const std::optional<double> number = platform::takeUserNumber(text);
    return std::ranges::none_of(text, platform::isDigit) ? number : std::nullopt;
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

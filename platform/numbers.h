// Numbers to and from text in the C form, whatever the process's locale.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/door.h"

namespace platform LU_DOOR {

/// The whole text as a plain decimal number, with blanks around it, a sign and an exponent allowed. None for anything
/// else ("nan", "inf", hex) and for what is too large for the type; what is too small is 0.
std::optional<double> parseReal(std::string_view text);
std::optional<std::int64_t> parseInteger(std::string_view text);

/// Takes such a number off the front of `text`, with the blanks before it. Without one `text` stays as it is.
std::optional<double> takeReal(std::string_view& text);
std::optional<std::int64_t> takeInteger(std::string_view& text);

/// The number that the text begins with, or 0.
double leadingReal(std::string_view text);
std::int64_t leadingInteger(std::string_view text);

/// The shortest text that reads back as the same value; without exponent from 1e-4 up to 1e15.
std::string formatExact(double value);
std::string formatExact(float value);

/// "%g" with as many digits as it takes to read back as the same value, at least 6.
std::string formatG(double value);
std::string formatG(float value);

/// A number as printf writes it with "%.*f", "%.*g" and "%.*e".
std::string formatFixed(double value, int decimals);
std::string formatGeneral(double value, int digits = 6);
std::string formatExponent(double value, int decimals);

}  // namespace platform

// The signs with which the user writes numbers and dates. The process's own locale always stays "C".
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/door.h"

namespace platform LU_DOOR {

enum class DateOrder { MonthDayYear, DayMonthYear, YearMonthDay };

struct LocaleSettings {
    char decimalSign = '.';
    /// The sign between groups of digits; 0 when digits are not grouped.
    char thousandsSign = ',';
    /// In UTF-8.
    std::string currencySign = "$";
    char dateSeparator = '/';
    DateOrder dateOrder = DateOrder::MonthDayYear;
};

/// The user's settings, read once from the locale that the environment names; the defaults above for "C".
const LocaleSettings& localeSettings();
/// Replaces the settings. No other thread may format numbers meanwhile.
void setLocaleSettings(const LocaleSettings& settings);

/// "1234.5" with the user's decimal sign.
std::string localizeNumber(std::string_view text);

/// The whole text as the user's number, with blanks around it, a sign and an exponent allowed; else none.
///
/// Many people write numbers both ways, so "." and "," may each be the decimal sign. A sign groups digits only where it
/// stands before each three of them, as in "1.234.567,8". A single one that may be either, as in "1.000", is what the
/// user's settings make of it.
std::optional<double> parseUserNumber(std::string_view text);
/// Takes such a number off the front of `text`, with the blanks before it. Without one `text` stays as it is. A "." or
/// "," that no digit follows belongs to what comes behind, unless it ends the text.
std::optional<double> takeUserNumber(std::string_view& text);

enum class NumberStyle {
    General,   ///< at most `precision` significant digits
    Fixed,     ///< `precision` decimals
    Grouped,   ///< the same, with thousands signs
    Exponent,  ///< `precision` decimals and an exponent
};

/// A number as a text with the user's signs. What rounds to zero has no minus.
std::string formatNumber(double value, NumberStyle style, int precision);

}  // namespace platform

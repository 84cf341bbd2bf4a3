#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/door.h"

namespace tabrix LU_DOOR {

/// A number at the start of a text, and the text behind it.
template <class Number>
struct Parsed {
    Number value;
    std::string_view rest;
};

/// Decimal numbers behind optional white space and a sign. None when no number stands there or it doesn't fit.
std::optional<Parsed<std::int16_t>> ParseInt16(std::string_view text);
std::optional<Parsed<std::int32_t>> ParseInt32(std::string_view text);
std::optional<Parsed<std::int64_t>> ParseInt64(std::string_view text);
/// The same for a real number. "." is 0; "nan", "inf" and hexadecimal forms are no numbers.
std::optional<Parsed<double>> ParseReal(std::string_view text);

/// The number that a cell of a data file from elsewhere holds, with blanks around it and a point or a single comma as
/// its decimal sign. None for all else, "7 m" and "2020-01-02" included: there the number is missing.
std::optional<double> numberOfCell(std::string_view cell);

struct WholeNumber {
    std::int64_t value = 0;
    bool writtenAsReal = false;
    bool clamped = false;  ///< The number lies beyond 64 bits, and `value` is the nearest that doesn't.
};

/// As `ParseInt64`, but a number with a point or an exponent is read whole and rounded half away from zero.
std::optional<WholeNumber> ParseWholeNumber(std::string_view text);

/// Rounds to an integer, half away from zero. None for NaN and for what doesn't fit.
std::optional<std::int64_t> RoundToInt64(double x);
/// Rounds as step * floor((x + step / 2) / step), to the last bit: index files hold its results. x for a step of 0.
double RoundToMultiple(double x, double step);
/// `RoundToMultiple` with the step 10 to the power of -decimals.
double RoundToDecimals(double x, int decimals);
/// Whether the two differ by less than 1e-15 of the smaller one.
bool RealsNearlyEqual(double a, double b);

/// A number as "%g" with two digits more than the whole part has, at least 6 and at most 15.
std::string FormatRealGeneral(double x);
/// These append a number as "%.*g" and "%.*f" write it.
void AppendSignificantDigits(std::string& out, double x, int digits);
void AppendFixedDecimals(std::string& out, double x, int decimals);
/// Appends an integer, right-aligned behind `fill` when it is shorter than `width`.
void AppendInteger(std::string& out, std::int64_t n, std::size_t width = 0, char fill = ' ');

}  // namespace tabrix

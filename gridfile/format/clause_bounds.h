// The Bounds at the end of a CoordSys clause, read and rewritten as text:
//
//     CoordSys NonEarth Units "m" Bounds (0, 0) (1000, 500)
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "platform/door.h"
#include "platform/numbers.h"

namespace gridfile LU_DOOR {

struct ClauseBounds {
    double xmin, ymin, xmax, ymax;
};

/// How the corners are written. The writers of our files differ in this, and their readers take all forms.
struct BoundsSpelling {
    std::function<std::string(double)> number = [](double value) { return platform::formatExact(value); };
    bool padsParentheses = false;  ///< "( 0, 0 )" for "(0, 0)"
};

/// Whether the clause is that of a plane which lies nowhere on the earth.
bool isNonEarth(std::string_view clause);
bool hasBounds(std::string_view clause);

/// The corners of the clause's Bounds, as it gives them. Nothing when it has none, or they cannot be read.
std::optional<ClauseBounds> boundsOf(std::string_view clause);

std::string withoutBounds(std::string_view clause);
/// The clause with these bounds, in place of those that it had.
std::string withBounds(std::string_view clause, const ClauseBounds& bounds, const BoundsSpelling& spelling = {});

}  // namespace gridfile

#pragma once

#include <string>
#include <string_view>

#include "platform/door.h"

/// The styles in which the host draws what comes next, as clauses such as "Pen (1, 2, 0)". A tool that changes one puts
/// it back.
namespace gridman LU_DOOR {

std::string currentPenClause();
std::string currentBrushClause();
std::string currentFontClause();

/// The clause says its kind.
void setCurrentStyle(std::string_view clause);
/// The same at the end of a tool, which has no use for a failure.
void restoreStyle(std::string_view clause) noexcept;

/// The host keeps the pen of borders apart. These hand it the current pen, and make it the current one.
void givePenToBorders();
void takePenOfBorders();

}  // namespace gridman

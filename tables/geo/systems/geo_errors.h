#pragma once

#include "tables/table_error.h"

/// Message ids of coordinate systems, beside those of the table side.
namespace tabrix::error {
inline constexpr int unknownUnit = 606;
inline constexpr int tooManyProjectionValues = 635;
inline constexpr int tooFewProjectionValues = 636;
inline constexpr int notADistanceUnit = 646;
inline constexpr int unknownProjection = 888;
inline constexpr int unknownDatum = 889;
inline constexpr int singularAffine = 1357;
}  // namespace tabrix::error

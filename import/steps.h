// Samples whose steps in x and y differ are brought to square cells by linear interpolation.
#pragma once

#include <optional>
#include <span>

#include "platform/door.h"

namespace gridimport LU_DOOR {

/// Whether two numbers are the same but for a relative 1e-10.
bool nearlyEqual(double a, double b);

/// The step that both are a whole part of: their common value; the larger, when it is a multiple of the smaller; 6 for
/// 2 and 3.
std::optional<double> ReconcileSteps(double a, double b);

/// Puts sample i into cell i * factor of `row`, and interpolates between them. Beside a null sample cells are null.
void spreadSamples(std::span<const float> samples, int factor, std::span<float> row);

/// The row that lies `step` of `steps` on the way from one row to another; null where either of them is.
void blendRows(std::span<const float> from, std::span<const float> to, int step, int steps, std::span<float> row);

}  // namespace gridimport

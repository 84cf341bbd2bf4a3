#pragma once

/// The host's pad with the product's buttons keeps its place from one session to the next.
namespace gridman {

void restoreToolPad();
/// Saves nothing when the host cannot tell the place.
void saveToolPad();

}  // namespace gridman

#pragma once

/// Puts the host's pad with the product's buttons where it was in the last session.
namespace gridman {

void restoreToolPad();
/// Stores the pad's place, unless the host cannot tell it.
void saveToolPad();

}  // namespace gridman

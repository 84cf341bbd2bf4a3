#pragma once

#include <string>
#include <vector>

namespace viewer {

/// The whole program, from its settings to its last window; returns its exit code. When the first of `files` cannot
/// be opened it ends after the message, and when the user cancels its opening it ends with 0.
int runTerrascope(const std::vector<std::string>& files);

}  // namespace viewer

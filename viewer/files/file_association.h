#pragma once

#include <string>

namespace viewer {

/// Tells the user's desktop that ".grd" files open with `program`. Files that say so already are left alone.
/// Throws a platform::FileError when they cannot be written.
void RegisterShellFileTypes(const std::string& program);

}  // namespace viewer

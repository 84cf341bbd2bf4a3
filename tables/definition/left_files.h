#pragma once

#include <string>

namespace tabrix {

/// Throws 369 when a table that is to be at `tabPath` would take `file` from somebody else: it belongs to no table
/// there, doesn't begin like what a lost table may have left behind, and its user hasn't agreed to lose it.
void requireNoStranger(const std::string& file, const std::string& tabPath);

}  // namespace tabrix

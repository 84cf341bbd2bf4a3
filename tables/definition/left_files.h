#pragma once

#include <string>

namespace tabrix {

/// Whether the file begins like one of a table's that has its extension. An empty one has nothing to lose.
/// Throws when it can't be read.
bool isLeftByTable(const std::string& path);

/// Throws 369 when a table that is to be at `tabPath` would take `file` from somebody else: it belongs to no table
/// there, doesn't begin like what a lost table may have left behind, and its user hasn't agreed to lose it.
void requireNoStranger(const std::string& file, const std::string& tabPath);

}  // namespace tabrix

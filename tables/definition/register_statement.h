#pragma once

#include "tables/syntax/scanner.h"

namespace tabrix {

/// Runs `Register Table "wells.txt" Type ASCII Delimiter "," Titles [Into "wells.TAB"]`; false after pushing an error.
/// Rasters, web services and the universal format are read to their end and refused with 1921.
bool runRegisterStatement(Scanner& scanner);

}  // namespace tabrix

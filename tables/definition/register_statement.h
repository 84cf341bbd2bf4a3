#pragma once

#include "tables/syntax/scanner.h"

namespace tabrix {

/// Runs `Register Table "wells.txt" Type ASCII Delimiter "," Titles [Into "wells.TAB"]`.
/// Rasters, web services and the universal format are read to their end and refused with 1921.
void runRegisterStatement(Scanner& scanner);

}  // namespace tabrix

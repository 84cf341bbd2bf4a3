// What the tables of numbers that the engines write have in common.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engines/analysis/common_lattice.h"
#include "engines/analysis/status.h"
#include "tables/row_writer.h"

namespace analysis {

/// Begins a table without objects; throws status::tableNotCreated.
std::unique_ptr<tabrix::RowWriter> createResultTable(const std::string& path,
                                                     std::vector<tabrix::TbxlFieldInfo> fields);

/// A number as such a table holds it: with 8 significant digits.
double asInTable(double value);

/// The table that a caller names for a result. Throws when it would replace that of one of the grids.
std::string resultPathOf(const char* path, Grids inputs);

}  // namespace analysis

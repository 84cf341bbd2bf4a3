#pragma once

#include <memory>
#include <string>

#include "engines/natneigh/gridding/boundary.h"
#include "tables/row_writer.h"

namespace natneigh {

/// A table with the first ring of a boundary as its one region. It is complete, and takes its name when the caller
/// finishes it.
std::unique_ptr<tabrix::RowWriter> WriteHullTable(const std::string& path, const Boundary& boundary,
                                                  const AggPointFileHeader& header);

}  // namespace natneigh

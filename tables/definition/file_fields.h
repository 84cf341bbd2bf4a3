#pragma once

#include <string>

#include "tables/definition/definition.h"

/// The fields of a definition and the columns of the data file from elsewhere that it describes. Failures throw
/// `TableError`.
namespace tabrix {

/// Replaces the fields by those that the data file shows. `data` is left open for whoever wants to know more of it.
void describeFields(TableDefinition& definition, TableData& data, const std::string& dataPath);

/// What the library remembers of a file whose fields it has just described.
FileLayout describedLayout(const TableDefinition& definition, const std::string& dataPath);

/// Whether a definition is so old that its names or types may not fit the values of an unchanged file. One with a
/// password is never written, and so never tells.
bool hasOlderTypes(const TableDefinition& definition);

/// Makes a definition follow a data file that may have changed. Names, types and widths that somebody has chosen stay
/// while they fit, and so do indexes while their columns are there. False when nothing had to change. A worksheet that
/// is `newer` is refused when it may have outgrown its range.
bool followFile(TableDefinition& definition, const std::string& dataPath, bool newer);

}  // namespace tabrix

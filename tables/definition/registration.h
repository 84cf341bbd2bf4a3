#pragma once

#include <cstdint>
#include <string>

#include "tables/definition/definition.h"

/// Definitions made from data files that other programs have written, and may write again. Failures throw `TableError`.
namespace tabrix {

/// Writes a definition for an existing data file. An older definition stays until the new one is complete.
void RegisterTableFile(const std::string& tabPath, const std::string& dataPath, const TypeClause& clause);

/// Whether an open table holds one of the two files. A database may serve further tables meanwhile.
bool isInUseForRegistration(const std::string& tabPath, const std::string& dataPath, TableDataType type);

/// Whether the data was changed behind the definition's back, which can be so for all but native tables.
/// A worksheet in that state is refused, as its columns may have moved.
bool isDefinitionStale(const TableDefinition& definition, const std::string& tabPath, const std::string& dataPath);

/// Makes a stale definition fit its data again, in memory and, where it may be written, on the disk. Whatever still
/// fits stays: names, types and widths that were chosen for a delimited text, the indexes of fields that are still
/// there, description and metadata. False when the indexes are still stale, since they are in use or can't be written.
bool RefreshStaleDefinition(TableDefinition& definition, const std::string& tabPath, const std::string& dataPath);

/// When the data was last changed, in nanoseconds since 1970.
std::int64_t lastDataChange(const std::string& dataPath);
/// Tells later opens that the definition knows of all changes up to that time, by giving it to the .TAB.
void markDefinitionCurrent(const std::string& tabPath, std::int64_t dataTime);

}  // namespace tabrix

#pragma once

#include <string>

#include "tables/definition/definition.h"

/// Definitions made from data files that other programs have written, and may write again. Failures throw `TableError`.
namespace tabrix {

/// Writes a definition for an existing data file. An older definition stays until the new one is complete.
void RegisterTableFile(const std::string& tabPath, const std::string& dataPath, const TypeClause& clause);

/// Whether an open table holds one of the two files. A database may serve further tables meanwhile.
bool isInUseForRegistration(const std::string& tabPath, const std::string& dataPath, TableDataType type);

/// Whether the data was changed behind the definition's back, which can be so for dBASE files and delimited texts.
/// A worksheet in that state is refused, as its columns may have moved.
bool isDefinitionStale(const TableDefinition& definition, const std::string& tabPath, const std::string& dataPath);

/// Makes a stale definition fit its data again, in memory and on the disk. Description, metadata and the indexes of
/// fields that are still there stay. False when the files could not be written and the indexes are still stale.
bool RefreshStaleDefinition(TableDefinition& definition, const std::string& tabPath, const std::string& dataPath);

/// Tells later opens that the definition knows of the data's last change, by giving it the data file's time.
void markDefinitionCurrent(const std::string& tabPath, const std::string& dataPath);

}  // namespace tabrix

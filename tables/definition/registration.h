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

/// Whether the data may have changed behind the definition's back, which can be so for all but native tables: a
/// definition that knows its data has the same time. Nor does one with older types know it.
bool isDefinitionStale(const TableDefinition& definition, const std::string& tabPath, const std::string& dataPath);

/// Has a definition that still names the data of the table from which it was copied or renamed name its own, before a
/// change of either would leave nothing to tell them by. Its time stays. A definition behind a link is the original's,
/// and names the right data.
void nameOwnData(TableDefinition& definition, const std::string& tabPath, const std::string& dataPath);

/// Makes a stale definition fit its data again, in memory and, where it may be written, on the disk; `followFile` tells
/// what stays. The file isn't written while the definition fits. False when the indexes are still stale, since they are
/// in use or can't be written. Throws `error::changedMeanwhile` when somebody else has written the file. `dataTime`
/// tells the last change of the data that is looked at.
bool RefreshStaleDefinition(TableDefinition& definition, const std::string& tabPath, const std::string& dataPath,
                            std::int64_t dataTime);

/// When the data was last changed, in nanoseconds since 1970.
std::int64_t lastDataChange(const std::string& dataPath);
/// Tells later opens that the definition knows the data as it was changed last at that time, by giving that to the
/// .TAB. Needed whenever a definition of such data was written.
void markDefinitionCurrent(const std::string& tabPath, std::int64_t dataTime);

}  // namespace tabrix

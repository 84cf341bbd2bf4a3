#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/door.h"
#include "tables/definition/table_description.h"
#include "tables/geo/records.h"
#include "tables/table/table_layout.h"

/// The operations on the library and on tables. None throws: a flag is 1 for success and 0 for failure, and
/// `TbxlGetLastError` then tells why. Rows and fields count from 1. Texts are bytes in the library's character set.
namespace tabrix LU_DOOR {

using TbxlFlag = std::int16_t;

/// The value that `TbxlInitialize` wants.
inline constexpr std::int32_t agreedStartValue = 0x54425831;

inline constexpr int readMode = 1;
inline constexpr int updateMode = 2;

/// Modes and results of `TbxlFindByKey`.
inline constexpr std::int16_t findFirst = 1;
inline constexpr std::int16_t findNext = 2;
inline constexpr int keyFound = 1;
inline constexpr int keyNotFound = 2;
inline constexpr int keySearchNotBegun = 3;

/// Sizes of the callers' buffers.
inline constexpr std::size_t charsetNameSize = 40;
inline constexpr std::size_t tablePathSize = 260;

/// Starts the library, or counts one more user of it. Before that, operations fail with 1929.
TbxlFlag TbxlInitialize(std::int32_t agreedValue);
/// Counts one user less. The last user's call closes all tables; 0 when one of them could not be written.
TbxlFlag TbxlTerminate();
/// Why the last operation failed; 0 when it didn't.
int TbxlGetLastError();
TbxlFlag TbxlGetVersion(int* major, int* minor, int* patch);
/// Inverts the trap flag unless `toggle` is 0, and returns it. With the trap on, an inner fault ends a call with 479.
std::int16_t TbxlToggleErrorTrap(std::int16_t toggle);
/// Copies the name of a character set (-1: the current one) when `name` is given; returns the current set's id.
int TbxlGetCharsetName(int index, char* name);
/// Sets the library's character set; no table may be open.
int TbxlSetCharset(int charset);
/// While on, `TbxlReadRow` leaves texts unquoted, for every caller in the process.
std::int16_t TbxlSetRawCharFields(std::int16_t on);

/// Opens a table in `readMode` or `updateMode`. A table that may not be changed opens for reading in either. Until it
/// is closed the process cannot open it a second time, not for reading either.
TbxlHandle TbxlOpenTable(const char* tabPath, int mode);
/// Closes a table and frees its handle in any case; 0 when something could not be written.
TbxlFlag TbxlCloseTable(TbxlHandle handle);
/// Makes a table, with objects when `coordSys` is given, and opens it for update. It replaces a table of that name,
/// which stays as it was when the call fails.
TbxlHandle TbxlCreateTable(const char* tabPath, const TbxlFieldInfo* fields, int fieldCount,
                           const TbxlCoordSys* coordSys, int kind);
/// Writes a .TAB for an existing data file, beside it when `tabPath` is null, and opens it for update.
TbxlHandle TbxlRegisterTable(const char* tabPath, const char* dataPath, int dataType);
/// Moves all files of the table, or none. A relative path counts from the table's folder. The handle stays.
TbxlFlag TbxlRenameTable(TbxlHandle handle, const char* newTabPath);
/// Deletes all files of the table and frees the handle, or does neither.
TbxlFlag TbxlDeleteTable(TbxlHandle handle);

/// Tells what a view is made of. The caller hands the result to `TbxlFreeTableDescription`.
int TbxlDescribeTable(const char* tabPath, TbxlTableDescription** description);
void TbxlFreeTableDescription(TbxlTableDescription** description);

TbxlFlag TbxlGetFieldCount(TbxlHandle handle, int* count);
/// Describes all fields; `fields` has room for one record each.
TbxlFlag TbxlGetFieldInfo(TbxlHandle handle, TbxlFieldInfo* fields);
TbxlFlag TbxlGetRowCount(TbxlHandle handle, int* count);
/// Gives the edit version and the `TableDataType`.
TbxlFlag TbxlGetTableType(TbxlHandle handle, int* version, int* dataType);
/// Copies the table's path; fails with 1299 for one that doesn't fit `tablePathSize` bytes.
TbxlFlag TbxlGetTablePath(TbxlHandle handle, char* path);
TbxlFlag TbxlHasMemoFields(TbxlHandle handle);

/// Reads a row into `text` (`rowTextSize` bytes) and `object`; either may be null. The object's pointers are valid
/// until the next object leaves the library. A row without object gives a record of zeros.
TbxlFlag TbxlReadRow(TbxlHandle handle, int row, char* text, TbxlObject* object);
/// Appends a row. Missing columns are empty, extra ones ignored. The row stays when only its object fails.
TbxlFlag TbxlInsertRow(TbxlHandle handle, const char* text, const TbxlObject* object, int* row);
/// Rewrites the values, the object or both. A column whose text is what `TbxlReadRow` gives keeps its bytes.
TbxlFlag TbxlUpdateRow(TbxlHandle handle, int row, const char* text, const TbxlObject* object);

TbxlFlag TbxlCreateFieldIndex(TbxlHandle handle, int field);
TbxlFlag TbxlDropFieldIndex(TbxlHandle handle, int field);
/// The id of a field's index; 0 for a field without index.
std::int16_t TbxlGetFieldIndexId(TbxlHandle handle, int field);
/// Name and index id of every indexed field, separated by TABs: up to 4 bytes for each beside its name.
TbxlFlag TbxlGetIndexedFields(TbxlHandle handle, char* text);
/// Finds the first or the next row whose field has that value; 0 on failure. Any change of the table ends a search.
int TbxlFindByKey(TbxlHandle handle, int field, const char* keyText, std::int16_t mode, int* row);

/// Reads the value of a key, a path such as "\Lu\Method". A missing or empty value gives 0 without an error.
TbxlFlag TbxlGetMetadataValue(TbxlHandle handle, const char* key, char* value, int valueSize);
/// Sets the value of a key. Changes stay in memory until `TbxlSaveMetadata`.
TbxlFlag TbxlSetMetadataValue(TbxlHandle handle, const char* key, const char* value);
/// Deletes a key with all below it.
TbxlFlag TbxlDeleteMetadataKey(TbxlHandle handle, const char* key);
/// Calls back with name and value of every key directly below `key`.
TbxlFlag TbxlEnumMetadata(TbxlHandle handle, const char* key, void (*callback)(const char* key, const char* value));
TbxlFlag TbxlSaveMetadata(TbxlHandle handle);

/// Gives the coordinate system of the table's objects; fails with 1920 for a table that holds none.
TbxlFlag TbxlGetTableCoordSys(TbxlHandle handle, TbxlCoordSys* out);
/// Gives the table a new, empty object store in that system.
TbxlFlag TbxlSetTableCoordSys(TbxlHandle handle, const TbxlCoordSys* coordSys);
/// From now on the handle exchanges objects in that system. Needs `updateMode`.
TbxlFlag TbxlSetWorkingCoordSys(TbxlHandle handle, const TbxlCoordSys* coordSys);
/// Writes the table's objects and lets go of them.
TbxlFlag TbxlCloseObjectStore(TbxlHandle handle);
/// Counts the table's objects by kind. Each pointer may be null.
TbxlFlag TbxlGetObjectCounts(TbxlHandle handle, int* points, int* lines, int* regions, int* others);

}  // namespace tabrix

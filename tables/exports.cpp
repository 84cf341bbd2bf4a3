// The 54 operations as plain C names and by their ordinals. The front door's operations catch everything themselves.
#include "platform/module.h"
#include "tables/Tabrix.h"

using tabrix::TbxlCoordSys;
using tabrix::TbxlDatum;
using tabrix::TbxlFieldInfo;
using tabrix::TbxlFlag;
using tabrix::TbxlHandle;
using tabrix::TbxlObject;
using tabrix::TbxlTableDescription;

// A wrapper has no try block, so an operation added here must catch its own exceptions inside
// tabrix; one that got out would unwind into a caller that may be plain C. The call is qualified
// because a bare name would find this global function itself.
LU_EXPORT int TbxlGetCharsetName(int index, char* name) {
    return tabrix::TbxlGetCharsetName(index, name);
}

LU_EXPORT TbxlFlag TbxlCloseTable(TbxlHandle handle) {
    return tabrix::TbxlCloseTable(handle);
}

// The result goes through a 16-bit pointer. A caller in another language that declares a 32-bit
// variable here would have at most two of its bytes set.
LU_EXPORT TbxlFlag TbxlFindDatumNumber(const TbxlDatum* datum, std::int16_t* number) {
    return tabrix::TbxlFindDatumNumber(datum, number);
}

LU_EXPORT TbxlFlag TbxlCreateFieldIndex(TbxlHandle handle, int field) {
    return tabrix::TbxlCreateFieldIndex(handle, field);
}

LU_EXPORT TbxlFlag TbxlSetTableCoordSys(TbxlHandle handle, const TbxlCoordSys* coordSys) {
    return tabrix::TbxlSetTableCoordSys(handle, coordSys);
}

// An array loses its length when it is passed as a pointer, so fieldCount is the callee's only
// measure of fields and must match what the caller really allocated.
LU_EXPORT TbxlHandle TbxlCreateTable(const char* tabPath, const TbxlFieldInfo* fields, int fieldCount,
                                     const TbxlCoordSys* coordSys, int kind) {
    return tabrix::TbxlCreateTable(tabPath, fields, fieldCount, coordSys, kind);
}

LU_EXPORT TbxlFlag TbxlDeleteMetadataKey(TbxlHandle handle, const char* key) {
    return tabrix::TbxlDeleteMetadataKey(handle, key);
}

LU_EXPORT TbxlFlag TbxlDropFieldIndex(TbxlHandle handle, int field) {
    return tabrix::TbxlDropFieldIndex(handle, field);
}

LU_EXPORT TbxlFlag TbxlCloseObjectStore(TbxlHandle handle) {
    return tabrix::TbxlCloseObjectStore(handle);
}

LU_EXPORT TbxlFlag TbxlDeleteTable(TbxlHandle handle) {
    return tabrix::TbxlDeleteTable(handle);
}

LU_EXPORT std::int16_t TbxlToggleErrorTrap(std::int16_t toggle) {
    return tabrix::TbxlToggleErrorTrap(toggle);
}

// The callback is a plain function pointer with no context argument, so a caller that gathers the
// pairs has to keep its state somewhere the callback can reach by itself.
LU_EXPORT TbxlFlag TbxlEnumMetadata(TbxlHandle handle, const char* key,
                                    void (*callback)(const char* key, const char* value)) {
    return tabrix::TbxlEnumMetadata(handle, key, callback);
}

LU_EXPORT TbxlFlag TbxlReadRow(TbxlHandle handle, int row, char* text, TbxlObject* object) {
    return tabrix::TbxlReadRow(handle, row, text, object);
}

// Takes the address of the caller's pointer, the same type that TbxlDescribeTable fills, so that
// the callee can change the pointer itself and not just what it points to.
LU_EXPORT void TbxlFreeTableDescription(TbxlTableDescription** description) {
    tabrix::TbxlFreeTableDescription(description);
}

LU_EXPORT TbxlFlag TbxlGetFieldInfo(TbxlHandle handle, TbxlFieldInfo* fields) {
    return tabrix::TbxlGetFieldInfo(handle, fields);
}

LU_EXPORT TbxlFlag TbxlGetTableCoordSys(TbxlHandle handle, TbxlCoordSys* out) {
    return tabrix::TbxlGetTableCoordSys(handle, out);
}

// No buffer size crosses this boundary, so the callee can't know how much room text has; the
// caller must bring enough for the longest result.
LU_EXPORT int TbxlCoordSysToText(const TbxlCoordSys* system, char* text) {
    return tabrix::TbxlCoordSysToText(system, text);
}

// The result is 0 whatever the number was, so it says nothing about whether a datum was found. A
// caller has to judge by what is in out.
LU_EXPORT int TbxlGetDatum(int number, TbxlDatum* out) {
    tabrix::TbxlGetDatum(number, out);
    return 0;
}

LU_EXPORT void TbxlSetDefaultBounds(TbxlCoordSys* system) {
    tabrix::TbxlSetDefaultBounds(system);
}

// The 3 in the parameter is a note to the reader: C++ treats it as a plain pointer and doesn't
// check the length, so the caller must supply three doubles.
LU_EXPORT void TbxlGetEllipsoid(int number, double parameters[3]) {
    tabrix::TbxlGetEllipsoid(number, parameters);
}

LU_EXPORT int TbxlGetLastError() {
    return tabrix::TbxlGetLastError();
}

LU_EXPORT TbxlFlag TbxlGetIndexedFields(TbxlHandle handle, char* text) {
    return tabrix::TbxlGetIndexedFields(handle, text);
}

// Unlike the other text results here, this one comes with the buffer's size, which must be that of
// value itself.
LU_EXPORT TbxlFlag TbxlGetMetadataValue(TbxlHandle handle, const char* key, char* value, int valueSize) {
    return tabrix::TbxlGetMetadataValue(handle, key, value, valueSize);
}

LU_EXPORT TbxlFlag TbxlGetVersion(int* major, int* minor, int* patch) {
    return tabrix::TbxlGetVersion(major, minor, patch);
}

LU_EXPORT TbxlFlag TbxlGetFieldCount(TbxlHandle handle, int* count) {
    return tabrix::TbxlGetFieldCount(handle, count);
}

// The four counts share one pointer type, so the compiler accepts them in any order. Keep points,
// lines, regions, others the same here and in tabrix.
LU_EXPORT TbxlFlag TbxlGetObjectCounts(TbxlHandle handle, int* points, int* lines, int* regions, int* others) {
    return tabrix::TbxlGetObjectCounts(handle, points, lines, regions, others);
}

LU_EXPORT TbxlFlag TbxlGetRowCount(TbxlHandle handle, int* count) {
    return tabrix::TbxlGetRowCount(handle, count);
}

LU_EXPORT TbxlFlag TbxlGetTableType(TbxlHandle handle, int* version, int* dataType) {
    return tabrix::TbxlGetTableType(handle, version, dataType);
}

LU_EXPORT TbxlFlag TbxlGetTablePath(TbxlHandle handle, char* path) {
    return tabrix::TbxlGetTablePath(handle, path);
}

LU_EXPORT TbxlFlag TbxlHasMemoFields(TbxlHandle handle) {
    return tabrix::TbxlHasMemoFields(handle);
}

LU_EXPORT std::int16_t TbxlGetFieldIndexId(TbxlHandle handle, int field) {
    return tabrix::TbxlGetFieldIndexId(handle, field);
}

// There are two results: the return value tells how the search went, and the row comes back
// through the pointer. The return type is int and not TbxlFlag, so don't assume that it is a plain
// yes or no.
LU_EXPORT int TbxlFindByKey(TbxlHandle handle, int field, const char* keyText, std::int16_t mode, int* row) {
    return tabrix::TbxlFindByKey(handle, field, keyText, mode, row);
}

LU_EXPORT TbxlFlag TbxlInitialize(std::int32_t agreedValue) {
    return tabrix::TbxlInitialize(agreedValue);
}

// Here row is a pointer through which the new row's number can come back, while TbxlUpdateRow
// takes the row by value as an input.
LU_EXPORT TbxlFlag TbxlInsertRow(TbxlHandle handle, const char* text, const TbxlObject* object, int* row) {
    return tabrix::TbxlInsertRow(handle, text, object, row);
}

LU_EXPORT TbxlHandle TbxlOpenTable(const char* tabPath, int mode) {
    return tabrix::TbxlOpenTable(tabPath, mode);
}

LU_EXPORT int TbxlDescribeTable(const char* tabPath, TbxlTableDescription** description) {
    return tabrix::TbxlDescribeTable(tabPath, description);
}

LU_EXPORT TbxlHandle TbxlRegisterTable(const char* tabPath, const char* dataPath, int dataType) {
    return tabrix::TbxlRegisterTable(tabPath, dataPath, dataType);
}

LU_EXPORT TbxlFlag TbxlRenameTable(TbxlHandle handle, const char* newTabPath) {
    return tabrix::TbxlRenameTable(handle, newTabPath);
}

LU_EXPORT int TbxlSetCharset(int charset) {
    return tabrix::TbxlSetCharset(charset);
}

LU_EXPORT std::int16_t TbxlSetRawCharFields(std::int16_t on) {
    return tabrix::TbxlSetRawCharFields(on);
}

LU_EXPORT TbxlFlag TbxlSetMetadataValue(TbxlHandle handle, const char* key, const char* value) {
    return tabrix::TbxlSetMetadataValue(handle, key, value);
}

LU_EXPORT TbxlFlag TbxlTerminate() {
    return tabrix::TbxlTerminate();
}

LU_EXPORT TbxlFlag TbxlUpdateRow(TbxlHandle handle, int row, const char* text, const TbxlObject* object) {
    return tabrix::TbxlUpdateRow(handle, row, text, object);
}

// Has the same parameters and result as TbxlSetTableCoordSys, so forwarding to the wrong one of
// the two would compile without a warning.
LU_EXPORT TbxlFlag TbxlSetWorkingCoordSys(TbxlHandle handle, const TbxlCoordSys* coordSys) {
    return tabrix::TbxlSetWorkingCoordSys(handle, coordSys);
}

// Takes the same arguments as TbxlCoordSysToText but returns a TbxlFlag instead of an int, so the
// two can't stand in for each other in code that uses the result.
LU_EXPORT TbxlFlag TbxlCoordSysToTextChecked(const TbxlCoordSys* system, char* text) {
    return tabrix::TbxlCoordSysToTextChecked(system, text);
}

LU_EXPORT TbxlFlag TbxlSaveMetadata(TbxlHandle handle) {
    return tabrix::TbxlSaveMetadata(handle);
}

// Each object is followed by its own coordinate system: in with from, then out with to. Both
// systems have the same type, so swapping them compiles and would ask for the opposite conversion.
LU_EXPORT int TbxlTransformObject(const TbxlObject* in, const TbxlCoordSys* from, TbxlObject* out,
                                  const TbxlCoordSys* to) {
    return tabrix::TbxlTransformObject(in, from, out, to);
}

// The result pointer comes first here, where the other operations put theirs after the inputs or
// between them.
LU_EXPORT TbxlFlag TbxlPointDistance(double* distance, const TbxlObject* a, const TbxlObject* b,
                                     const TbxlCoordSys* system, int units, std::int16_t mode) {
    return tabrix::TbxlPointDistance(distance, a, b, system, units, mode);
}

LU_EXPORT TbxlFlag TbxlObjectsIntersect(const TbxlObject* a, const TbxlObject* b, const TbxlCoordSys* system) {
    return tabrix::TbxlObjectsIntersect(a, b, system);
}

LU_EXPORT TbxlFlag TbxlParseCoordSys(const char* text, TbxlCoordSys* out) {
    return tabrix::TbxlParseCoordSys(text, out);
}

LU_EXPORT std::int16_t TbxlGetDatumShiftMode() {
    return tabrix::TbxlGetDatumShiftMode();
}

LU_EXPORT std::int16_t TbxlSetDatumShiftMode(std::int16_t mode) {
    return tabrix::TbxlSetDatumShiftMode(mode);
}

LU_EXPORT int TbxlFindProjectionName(const TbxlCoordSys* system, char* name) {
    return tabrix::TbxlFindProjectionName(system, name);
}

// Callers pass a 16-bit number for a yes or no. Comparing it with 0 makes any other value count as
// yes, so 1, 2 and -1 all ask for the bounds to be ignored.
LU_EXPORT TbxlFlag TbxlCompareCoordSys(const TbxlCoordSys* a, const TbxlCoordSys* b, std::int16_t ignoreBounds) {
    return tabrix::TbxlCompareCoordSys(a, b, ignoreBounds != 0);
}

namespace {

// Callers that link by number depend on these values, so a number must keep its name: add new
// operations at the end, from 155, and don't renumber. The names are strings that the compiler
// doesn't match with the functions above, so a renamed function must be changed here too. The
// entries run in the order of the definitions, from 101 to 154, which makes a gap easy to spot.
constexpr platform::Ordinal ordinals[] = {
    {101, "TbxlGetCharsetName"},
    {102, "TbxlCloseTable"},
    {103, "TbxlFindDatumNumber"},
    {104, "TbxlCreateFieldIndex"},
    {105, "TbxlSetTableCoordSys"},
    {106, "TbxlCreateTable"},
    {107, "TbxlDeleteMetadataKey"},
    {108, "TbxlDropFieldIndex"},
    {109, "TbxlCloseObjectStore"},
    {110, "TbxlDeleteTable"},
    {111, "TbxlToggleErrorTrap"},
    {112, "TbxlEnumMetadata"},
    {113, "TbxlReadRow"},
    {114, "TbxlFreeTableDescription"},
    {115, "TbxlGetFieldInfo"},
    {116, "TbxlGetTableCoordSys"},
    {117, "TbxlCoordSysToText"},
    {118, "TbxlGetDatum"},
    {119, "TbxlSetDefaultBounds"},
    {120, "TbxlGetEllipsoid"},
    {121, "TbxlGetLastError"},
    {122, "TbxlGetIndexedFields"},
    {123, "TbxlGetMetadataValue"},
    {124, "TbxlGetVersion"},
    {125, "TbxlGetFieldCount"},
    {126, "TbxlGetObjectCounts"},
    {127, "TbxlGetRowCount"},
    {128, "TbxlGetTableType"},
    {129, "TbxlGetTablePath"},
    {130, "TbxlHasMemoFields"},
    {131, "TbxlGetFieldIndexId"},
    {132, "TbxlFindByKey"},
    {133, "TbxlInitialize"},
    {134, "TbxlInsertRow"},
    {135, "TbxlOpenTable"},
    {136, "TbxlDescribeTable"},
    {137, "TbxlRegisterTable"},
    {138, "TbxlRenameTable"},
    {139, "TbxlSetCharset"},
    {140, "TbxlSetRawCharFields"},
    {141, "TbxlSetMetadataValue"},
    {142, "TbxlTerminate"},
    {143, "TbxlUpdateRow"},
    {144, "TbxlSetWorkingCoordSys"},
    {145, "TbxlCoordSysToTextChecked"},
    {146, "TbxlSaveMetadata"},
    {147, "TbxlTransformObject"},
    {148, "TbxlPointDistance"},
    {149, "TbxlObjectsIntersect"},
    {150, "TbxlParseCoordSys"},
    {151, "TbxlGetDatumShiftMode"},
    {152, "TbxlSetDatumShiftMode"},
    {153, "TbxlFindProjectionName"},
    {154, "TbxlCompareCoordSys"},
};

}  // namespace

// The table is a namespace-scope constant, so it lives as long as the module and a view of it
// stays valid.
LU_MODULE{.ordinals = ordinals};

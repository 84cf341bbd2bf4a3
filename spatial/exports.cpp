// The operations under their plain C names. They catch everything themselves, so each of these only passes a call on.
#include "spatial/exports.h"

using gridfile::GridHeader;
using gridfile::LuErrorCode;
using platform::ProgressCallback;
using platform::ProgressTextCallback;

// The spatial:: qualifier matters: inside this body the plain name luInit finds this very
// function, so an unqualified call would recurse without end instead of reaching the
// implementation.
LU_EXPORT LuErrorCode luInit(const char* charSetName, std::int32_t value) {
    return spatial::luInit(charSetName, value);
}
// Publishes a second name for the function above. Both names share one signature, so a change to
// the parameters of luInit reaches the callers of either.
LU_ALIAS(luInitStdCall, luInit);

LU_EXPORT LuErrorCode luTerm() {
    return spatial::luTerm();
}
LU_ALIAS(luTermStdCall, luTerm);

// The result is an integer as wide as a pointer, the same type that luCloseGrid takes. A caller
// that stores it in 32 bits loses the upper half in a 64-bit process. The display handle also
// travels as a plain integer, so no window type enters the interface.
LU_EXPORT std::intptr_t luOpenGrid(const char* path, std::uintptr_t displayHandle) {
    return spatial::luOpenGrid(path, displayHandle);
}

// One integer stands for either an id or the address of a header. It is passed on as it came;
// telling the two apart is left to the implementation.
LU_EXPORT LuErrorCode luCloseGrid(std::intptr_t idOrHeader) {
    return spatial::luCloseGrid(idOrHeader);
}

// Text and kind are given together here, while later changes go through two separate calls, one
// for the percentage and one for the text.
LU_EXPORT LuErrorCode luInitProgress(const char* text, std::int32_t kind) {
    return spatial::luInitProgress(text, kind);
}
LU_ALIAS(luInitProgressStdCall, luInitProgress);

// Answers with a plain int, not a LuErrorCode as the other three calls of this group do, so the
// result must not be read as a status without knowing its meaning.
LU_EXPORT int luUpdateProgress(int percent) {
    return spatial::luUpdateProgress(percent);
}
LU_ALIAS(luUpdateProgressStdCall, luUpdateProgress);

LU_EXPORT LuErrorCode luUpdateProgressText(const char* text) {
    return spatial::luUpdateProgressText(text);
}
LU_ALIAS(luUpdateProgressTextStdCall, luUpdateProgressText);

LU_EXPORT LuErrorCode luDestroyProgress() {
    return spatial::luDestroyProgress();
}
LU_ALIAS(luDestroyProgressStdCall, luDestroyProgress);

// Hands out a function pointer of the type that the long operations below take as their last
// argument, so the result can be passed to luResizeGrid, for example.
LU_EXPORT ProgressCallback luGetProgressCallback() {
    return spatial::luGetProgressCallback();
}
LU_ALIAS(luGetProgressCallbackStdCall, luGetProgressCallback);

// This type differs from ProgressCallback. The grid operations below take only the latter, so the
// two results cannot stand in for each other.
LU_EXPORT ProgressTextCallback luGetProgressTextCallback() {
    return spatial::luGetProgressTextCallback();
}
LU_ALIAS(luGetProgressTextCallbackStdCall, luGetProgressTextCallback);

// There is no status beside the result; the pointer is all that a caller learns. Its type is the
// one that the grid operations below expect.
LU_EXPORT GridHeader* luGetCurrentGrid() {
    return spatial::luGetCurrentGrid();
}
LU_ALIAS(luGetCurrentGridStdCall, luGetCurrentGrid);

// The unit comes back through unitName, and no length travels with it, so the caller must bring a
// buffer with enough room.
LU_EXPORT LuErrorCode luGetUnitsFromCoordSys(const char* clause, char* unitName) {
    return spatial::luGetUnitsFromCoordSys(clause, unitName);
}

// Sister of luGetUnitsFromCoordSys for callers that work with numbers: the result is a 32-bit
// integer written through the pointer, so no text buffer is needed.
LU_EXPORT LuErrorCode luGetUnitsNumFromCoordSys(const char* clause, std::int32_t* unitNumber) {
    return spatial::luGetUnitsNumFromCoordSys(clause, unitNumber);
}

// Turns a clause into a structure; CoordStruct2CoordString goes the other way. The source comes
// first and the destination second in both, but this one returns an int and the other a
// LuErrorCode.
LU_EXPORT int luCoordString2CoordStruct(const char* clause, tabrix::TbxlCoordSys* system) {
    return spatial::luCoordString2CoordStruct(clause, system);
}

// The clause is an output here, unlike in the neighbouring functions where it is const. Its length
// is not passed, so the buffer has to be large enough for the whole text.
LU_EXPORT LuErrorCode CoordStruct2CoordString(const tabrix::TbxlCoordSys* system, char* clause) {
    return spatial::CoordStruct2CoordString(system, clause);
}

LU_EXPORT int luDoCoordSysMatch(const char* first, const char* second) {
    return spatial::luDoCoordSysMatch(first, second);
}

// Takes the same two clauses as luDoCoordSysMatch and has the same return type, so a mix-up of the
// two compiles without complaint.
LU_EXPORT int luDoCoordSysMatchNoBounds(const char* first, const char* second) {
    return spatial::luDoCoordSysMatchNoBounds(first, second);
}
// The short name leads to the variant without bounds. It differs from the function's own name only
// by the missing prefix.
LU_ALIAS(DoCoordSysMatchNoBounds, luDoCoordSysMatchNoBounds);

LU_EXPORT int IsCoordSysLatLong(const char* clause) {
    return spatial::IsCoordSysLatLong(clause);
}

LU_EXPORT int IsCoordSysProjectedEarth(const char* clause) {
    return spatial::IsCoordSysProjectedEarth(clause);
}

// The name is written to the caller's buffer and the return value is only the status, so a caller
// must look at the status before it uses the text.
LU_EXPORT LuErrorCode luGetCoordSysName(const char* clause, char* name) {
    return spatial::luGetCoordSysName(clause, name);
}
LU_ALIAS(luGetCoordSysNameStdCall, luGetCoordSysName);

// The count is read through a pointer, although it is only an input. The points are not const, so
// they are the one argument through which converted coordinates can come back; a caller that still
// needs the old ones keeps a copy. Each side has both a clause and a structure, and all four are
// passed on without a choice being made here.
LU_EXPORT LuErrorCode luReProjectPoints(const std::int32_t* count, double* points, const char* sourceClause,
                                        const char* targetClause, const tabrix::TbxlCoordSys* source,
                                        const tabrix::TbxlCoordSys* target) {
    return spatial::luReProjectPoints(count, points, sourceClause, targetClause, source, target);
}
// Three exported names now lead to one implementation, so its parameter order is fixed for all of
// them.
LU_ALIAS(luReProjectPointsStdCall, luReProjectPoints);
LU_ALIAS(luReProjectPointsVarA, luReProjectPoints);

// The four coordinates run point by point, x1, y1, x2, y2, and not as both x followed by both y.
// Since all are doubles, the compiler would not notice a swap. The distance comes back through the
// last pointer and the status as the result.
LU_EXPORT LuErrorCode luCalculateDistance(const char* clause, double x1, double y1, double x2, double y2,
                                          std::int32_t unitCode, double* distance) {
    return spatial::luCalculateDistance(clause, x1, y1, x2, y2, unitCode, distance);
}

// Every argument is a value or a const text, so no converted coordinates come back; the status is
// the whole answer.
LU_EXPORT LuErrorCode luTestProjectionConversion(const char* sourceClause, const char* targetClause, double x,
                                                 double y) {
    return spatial::luTestProjectionConversion(sourceClause, targetClause, x, y);
}

// GridHistory uses the same implementation to turn key numbers into the metadata keys it writes,
// so a changed text changes both what callers see here and what new grids carry.
LU_EXPORT const char* luApiGetString(int number) {
    return spatial::luApiGetString(number);
}

// Reads one field of a row as text. The row is const and stays as it is; the buffer for the text
// needs enough room, since no size is passed.
LU_EXPORT LuErrorCode luGetFieldFromKvAttrStr(const char* row, std::int32_t field, char* text) {
    return spatial::luGetFieldFromKvAttrStr(row, field, text);
}

// Reads the field as a number, so the caller needs no text buffer. The value arrives through the
// pointer and the return value stays free for the status.
LU_EXPORT LuErrorCode luGetValueFromKvAttrStr(const char* row, std::int32_t field, double* value) {
    return spatial::luGetValueFromKvAttrStr(row, field, value);
}

// The row is not const here: it is edited where it lies. No capacity is passed, so the caller must
// leave space for growth. If "5" gives way to "12.75", for instance, the row needs four more
// characters.
LU_EXPORT LuErrorCode luPutdValueToKvAttrStr(char* row, std::int32_t field, double value) {
    return spatial::luPutdValueToKvAttrStr(row, field, value);
}

// Text counterpart of luPutdValueToKvAttrStr, with the same demand for spare room in the row, here
// by as much as the new text exceeds the old.
LU_EXPORT LuErrorCode luPutStrValueToKvAttrStr(char* row, std::int32_t field, const char* text) {
    return spatial::luPutStrValueToKvAttrStr(row, field, text);
}

// The path is an output although it is the only parameter, so the caller passes a writable buffer
// and never a string literal.
LU_EXPORT int luGetTmpFileName(char* path) {
    return spatial::luGetTmpFileName(path);
}

// The byte count has 64 bits because grids can need more than 4 GiB. A request for 5 GiB,
// 5368709120 bytes, would shrink to 1073741824 in 32 bits and ask for far too little.
LU_EXPORT int luCheckForDiskSpace(const char* path, std::uint64_t bytes) {
    return spatial::luCheckForDiskSpace(path, bytes);
}

LU_EXPORT const char* GetCharSetName() {
    return spatial::GetCharSetName();
}

// Among the texts only pointFile is not const, so the operation may write to it and it must be a
// writable buffer. Four 32-bit integers and three more texts share the list, so the compiler
// cannot catch arguments of one type given in the wrong order.
LU_EXPORT LuErrorCode luGetMappableTable3dPoints(const char* tablePath, char* pointFile, std::int32_t valueColumn,
                                                 std::int32_t ignoreZero, const char* description,
                                                 const char* valueUnits, std::int32_t valueKind,
                                                 ProgressCallback progress) {
    return spatial::luGetMappableTable3dPoints(tablePath, pointFile, valueColumn, ignoreZero, description, valueUnits,
                                               valueKind, progress);
}
LU_ALIAS(luGetMappableTable3dPointsStdCall, luGetMappableTable3dPoints);

// Takes a clause and the columns for x and y in addition to what luGetMappableTable3dPoints takes.
// They stand between pointFile and valueColumn; from valueColumn on, both lists are the same.
LU_EXPORT LuErrorCode luGetUnmappableTable3dPoints(const char* tablePath, char* pointFile, const char* clause,
                                                   std::int32_t xColumn, std::int32_t yColumn, std::int32_t valueColumn,
                                                   std::int32_t ignoreZero, const char* description,
                                                   const char* valueUnits, std::int32_t valueKind,
                                                   ProgressCallback progress) {
    return spatial::luGetUnmappableTable3dPoints(tablePath, pointFile, clause, xColumn, yColumn, valueColumn,
                                                 ignoreZero, description, valueUnits, valueKind, progress);
}
LU_ALIAS(luGetUnmappableTable3dPointsStdCall, luGetUnmappableTable3dPoints);

// The status is the return value and the position comes through the last pointer. The value column
// stands before the row, both as 32-bit integers, so exchanging them would go unnoticed by the
// compiler.
LU_EXPORT LuErrorCode luGetRowID3DPointFile(const char* tablePath, std::int32_t valueColumn, std::int32_t row,
                                            std::int32_t ignoreZero, std::int32_t* position) {
    return spatial::luGetRowID3DPointFile(tablePath, valueColumn, row, ignoreZero, position);
}

// The answer to this question is a LuErrorCode and not a truth value, so it has to be compared
// with the ok status instead of being tested like a bool.
LU_EXPORT LuErrorCode luCanTBXLOpenTable(const char* tablePath) {
    return spatial::luCanTBXLOpenTable(tablePath);
}

// The switch is a 32-bit integer, not a bool, which gives it a fixed size for callers in other
// languages. luSetHillShadeDisplay follows the same form.
LU_EXPORT LuErrorCode luSetColorDisplay(GridHeader* grid, std::int32_t on) {
    return spatial::luSetColorDisplay(grid, on);
}

LU_EXPORT LuErrorCode luSetHillShadeDisplay(GridHeader* grid, std::int32_t on) {
    return spatial::luSetHillShadeDisplay(grid, on);
}

// The count has 16 bits, so 65535 is the largest that can be asked for; 65536 would arrive as 0.
// The colours go to an array of bytes that the caller provides.
LU_EXPORT LuErrorCode GetLinearSpacedColorsFromGradient(GridHeader* grid, std::uint16_t count, std::uint8_t* colours) {
    return spatial::GetLinearSpacedColorsFromGradient(grid, count, colours);
}

// Both switches have the same type and stand side by side, so take care to keep writable before
// refresh when passing them on.
LU_EXPORT LuErrorCode luColorizeGRD(GridHeader* grid, std::int32_t writable, std::int32_t refresh) {
    return spatial::luColorizeGRD(grid, writable, refresh);
}
LU_ALIAS(luColorizeGRDStdCall, luColorizeGRD);

LU_EXPORT LuErrorCode luAreGridsJoinable(GridHeader* first, GridHeader* second) {
    return spatial::luAreGridsJoinable(first, second);
}
LU_ALIAS(luAreGridsJoinableStdCall, luAreGridsJoinable);

// The grids are an array of pointers to headers, not an array of headers, and count tells how many
// pointers there are. The array itself is const, but the headers are not.
LU_EXPORT LuErrorCode luSpliceGrids(GridHeader* const* grids, std::int32_t count, std::int32_t method,
                                    const char* output, ProgressCallback progress) {
    return spatial::luSpliceGrids(grids, count, method, output, progress);
}
LU_ALIAS(luSpliceGridsStdCall, luSpliceGrids);

// Has the arguments of luSpliceGrids without the method, so output directly follows count.
LU_EXPORT LuErrorCode luAdvancedStamp(GridHeader* const* grids, std::int32_t count, const char* output,
                                      ProgressCallback progress) {
    return spatial::luAdvancedStamp(grids, count, output, progress);
}

// The source is given as a header and the result as a path, a pattern that luTrimGrid and
// luReprojectGrid share.
LU_EXPORT LuErrorCode luResizeGrid(GridHeader* grid, double cellSize, const char* output, ProgressCallback progress) {
    return spatial::luResizeGrid(grid, cellSize, output, progress);
}
LU_ALIAS(luResizeGridStdCall, luResizeGrid);

// The table and the row come before the grid, because together they pick the one object that the
// grid is trimmed to.
LU_EXPORT LuErrorCode luTrimGrid(const char* tablePath, std::int32_t row, GridHeader* grid, const char* output,
                                 ProgressCallback progress) {
    return spatial::luTrimGrid(tablePath, row, grid, output, progress);
}
LU_ALIAS(luTrimGridStdCall, luTrimGrid);

// The parameters structure belongs to the caller and is not const, so the check can write to it.
// Its layout is part of the interface: moving a field breaks callers that were built with the old
// layout.
LU_EXPORT LuErrorCode luCheckReprojectParameters(GridHeader* grid, const char* clause,
                                                 spatial::ReprojectParameters* parameters) {
    return spatial::luCheckReprojectParameters(grid, clause, parameters);
}
LU_ALIAS(luCheckReprojectParametersStdCall, luCheckReprojectParameters);

// Here output stands before clause, while luCheckReprojectParameters has the clause right after
// the grid. Both are const texts, so a swap compiles and would treat a clause as a path.
LU_EXPORT LuErrorCode luReprojectGrid(GridHeader* grid, const char* output, const char* clause, double cellSize,
                                      ProgressCallback progress) {
    return spatial::luReprojectGrid(grid, output, clause, cellSize, progress);
}
LU_ALIAS(luReprojectGridStdCall, luReprojectGrid);

// This function and the two after it name grids by their tables and take no GridHeader. The
// existing table comes first and the new one second, here and in luRenameGrid.
LU_EXPORT LuErrorCode luCopyGrid(const char* sourceTable, const char* targetTable) {
    return spatial::luCopyGrid(sourceTable, targetTable);
}
LU_ALIAS(luCopyGridStdCall, luCopyGrid);

LU_EXPORT LuErrorCode luRenameGrid(const char* oldTable, const char* newTable) {
    return spatial::luRenameGrid(oldTable, newTable);
}
LU_ALIAS(luRenameGridStdCall, luRenameGrid);

LU_EXPORT LuErrorCode luDeleteGrid(const char* table) {
    return spatial::luDeleteGrid(table);
}
LU_ALIAS(luDeleteGridStdCall, luDeleteGrid);

LU_EXPORT LuErrorCode luUpdateGrid(GridHeader* grid) {
    return spatial::luUpdateGrid(grid);
}

LU_EXPORT LuErrorCode GridCheck(GridHeader* grid) {
    return spatial::GridCheck(grid);
}

// The value found comes through the pointer, and the return value is an int instead of a
// LuErrorCode.
LU_EXPORT int GetBilinearValue(GridHeader* grid, double x, double y, double* value) {
    return spatial::GetBilinearValue(grid, x, y, value);
}

// Only the first step is passed and no count, so the extent of the calculation has to follow from
// the steps themselves. The unit code has 8 bits, whereas QxGridCalculator accepts 32: a code of
// 300 would arrive here as 44.
LU_EXPORT LuErrorCode luGridCalculator(spatial::GridCalcStep* first, const char* output, const char* description,
                                       const char* zUnits, std::uint8_t zUnitCode, ProgressCallback progress) {
    return spatial::luGridCalculator(first, output, description, zUnits, zUnitCode, progress);
}

// The bounds run xmin, xmax, ymin, ymax, and not corner by corner. The two outcomes, for true and
// for false, each take mode, value, grid, class and colour in that order. With so many neighbours
// of equal type, a new parameter must be added at the same place in the declaration, here and in
// the call.
LU_EXPORT LuErrorCode luGridQueryVarA(const char* output, const char* title, double cellSize, double xmin, double xmax,
                                      double ymin, double ymax, const std::uint16_t* codes, std::int32_t conditionCount,
                                      const spatial::GridQueryCondition* conditions, std::uint16_t format,
                                      std::uint16_t trim, std::uint16_t trueMode, double trueValue,
                                      GridHeader* trueGrid, const char* trueClass, std::uint32_t trueColour,
                                      std::uint16_t falseMode, double falseValue, GridHeader* falseGrid,
                                      const char* falseClass, std::uint32_t falseColour, ProgressCallback progress) {
    return spatial::luGridQueryVarA(output, title, cellSize, xmin, xmax, ymin, ymax, codes, conditionCount, conditions,
                                    format, trim, trueMode, trueValue, trueGrid, trueClass, trueColour, falseMode,
                                    falseValue, falseGrid, falseClass, falseColour, progress);
}
LU_ALIAS(luGridQuery, luGridQueryVarA);
LU_ALIAS(luGridQueryStdCall, luGridQueryVarA);

// Slope and aspect have a table and a description each, given as pairs: first both tables, then
// both descriptions. Three 32-bit integers follow that only their order tells apart.
LU_EXPORT LuErrorCode luCalcSlopeAspectVarA(GridHeader* grid, const char* slopeTable, const char* aspectTable,
                                            const char* slopeDescription, const char* aspectDescription,
                                            std::int32_t trueNorth, std::int32_t percent, std::int32_t outputs,
                                            ProgressCallback progress) {
    return spatial::luCalcSlopeAspectVarA(grid, slopeTable, aspectTable, slopeDescription, aspectDescription, trueNorth,
                                          percent, outputs, progress);
}
LU_ALIAS(luCalcSlopeAspect, luCalcSlopeAspectVarA);
LU_ALIAS(luCalcSlopeAspectStdCall, luCalcSlopeAspectVarA);
LU_ALIAS(luCalcSlopeAspectVarAStdCall, luCalcSlopeAspectVarA);

// Each entry of viewPoints is a pointer to a ViewPoint, so the points need not lie next to each
// other. The count is a signed 16-bit number, which limits one call to 32767 points.
LU_EXPORT LuErrorCode luViewShed(std::int16_t count, spatial::ViewPoint* const* viewPoints, GridHeader* grid,
                                 const char* output, const char* description, std::int16_t curvature,
                                 ProgressCallback progress) {
    return spatial::luViewShed(count, viewPoints, grid, output, description, curvature, progress);
}

// The inputs up to zUnits are const, even the numbers passed by address. Everything from visible
// on can be written to and carries the results, so the caller provides the storage for all six,
// including the array of samples.
LU_EXPORT LuErrorCode luInterVisibility(GridHeader* grid, const char* resultsPath, const char* linePath,
                                        const double* fromX, const double* fromY, const double* fromHeight,
                                        const double* toX, const double* toY, const double* toHeight,
                                        const double* curvature, const char* zUnits, std::int32_t* visible,
                                        double* obstructionHeight, double* toChange, double* fromChange,
                                        std::int32_t* sampleCount, spatial::PTPProfileSample* samples) {
    return spatial::luInterVisibility(grid, resultsPath, linePath, fromX, fromY, fromHeight, toX, toY, toHeight,
                                      curvature, zUnits, visible, obstructionHeight, toChange, fromChange, sampleCount,
                                      samples);
}
LU_ALIAS(luInterVisibilityStdCall, luInterVisibility);

// nodeCount is const and describes the input. sampleCount is not, so its value may differ after
// the call and should be read again before the samples are used.
LU_EXPORT LuErrorCode luXSection(GridHeader* grid, const std::int32_t* nodeCount, const double* nodes,
                                 std::int32_t* sampleCount, spatial::CrossSectionSample* samples) {
    return spatial::luXSection(grid, nodeCount, nodes, sampleCount, samples);
}
LU_ALIAS(luXSectionStdCall, luXSection);

// Fills the same kind of sample as luXSection, but count is passed by value, so it cannot come
// back changed.
LU_EXPORT LuErrorCode GetValuesAlongGeodesic(GridHeader* grid, double x1, double y1, double x2, double y2,
                                             std::int32_t count, spatial::CrossSectionSample* samples) {
    return spatial::GetValuesAlongGeodesic(grid, x1, y1, x2, y2, count, samples);
}

// gridCount gives the length of the array of grids and has 16 bits, so at most 65535 grids fit one
// call.
LU_EXPORT LuErrorCode luPointInspectionVarA(const char* tablePath, const std::int32_t* columns, std::uint16_t gridCount,
                                            GridHeader* const* grids, double nullValue, ProgressCallback progress) {
    return spatial::luPointInspectionVarA(tablePath, columns, gridCount, grids, nullValue, progress);
}
LU_ALIAS(luPointInspection, luPointInspectionVarA);
LU_ALIAS(luPointInspectionStdCall, luPointInspectionVarA);
LU_ALIAS(luPointInspectionVarAStdCall, luPointInspectionVarA);

// Two lists with their own counts are passed, the grids and the statistics, each count directly
// before its array. sampleCount exists only in this variant; luRegionInspection goes straight from
// the statistics to the callback.
LU_EXPORT LuErrorCode luLineInspection(const char* tablePath, const std::int32_t* columns, std::uint16_t gridCount,
                                       GridHeader* const* grids, std::uint16_t statisticCount,
                                       const std::uint16_t* statistics, std::int32_t sampleCount,
                                       ProgressCallback progress) {
    return spatial::luLineInspection(tablePath, columns, gridCount, grids, statisticCount, statistics, sampleCount,
                                     progress);
}
LU_ALIAS(luLineInspectionStdCall, luLineInspection);

LU_EXPORT LuErrorCode luRegionInspection(const char* tablePath, const std::int32_t* columns, std::uint16_t gridCount,
                                         GridHeader* const* grids, std::uint16_t statisticCount,
                                         const std::uint16_t* statistics, ProgressCallback progress) {
    return spatial::luRegionInspection(tablePath, columns, gridCount, grids, statisticCount, statistics, progress);
}
LU_ALIAS(luRegionInspectionStdCall, luRegionInspection);

// Looks at one row of the table and fills a single record that the caller owns. luLineStats and
// luClassStats work by the same scheme, each with a record type of its own.
LU_EXPORT LuErrorCode luRegionStats(const char* tablePath, std::int32_t row, GridHeader* grid,
                                    spatial::RegionStatsRecord* statistics, ProgressCallback progress) {
    return spatial::luRegionStats(tablePath, row, grid, statistics, progress);
}
LU_ALIAS(luRegionStatsStdCall, luRegionStats);

// sampleCount stands between the row and the grid, next to another 32-bit integer, so row and
// sampleCount are easily exchanged.
LU_EXPORT LuErrorCode luLineStats(const char* tablePath, std::int32_t row, std::int32_t sampleCount, GridHeader* grid,
                                  spatial::LineStatsRecord* statistics, ProgressCallback progress) {
    return spatial::luLineStats(tablePath, row, sampleCount, grid, statistics, progress);
}
LU_ALIAS(luLineStatsStdCall, luLineStats);

// The result is an array of 32-bit counts instead of a record, and its length is not passed, so
// the caller must size it to suit the grid.
LU_EXPORT LuErrorCode luGRCRegionStats(const char* tablePath, std::int32_t row, GridHeader* grid, std::uint32_t* counts,
                                       ProgressCallback progress) {
    return spatial::luGRCRegionStats(tablePath, row, grid, counts, progress);
}
LU_ALIAS(luGRCRegionStatsStdCall, luGRCRegionStats);

LU_EXPORT LuErrorCode luClassStats(const char* tablePath, std::int32_t row, const GridHeader* grid,
                                   spatial::ClassStatsRecord* statistics, ProgressCallback progress) {
    return spatial::luClassStats(tablePath, row, grid, statistics, progress);
}

// The structure is passed by value, so its size and layout are part of the binary interface.
// Adding a field, even at the end, requires callers to be built again.
LU_EXPORT LuErrorCode luRegionToGridVarA(spatial::RegionToGridParams parameters) {
    return spatial::luRegionToGridVarA(parameters);
}
LU_ALIAS(luRegionToGrid, luRegionToGridVarA);
LU_ALIAS(luRegionToGridStdCall, luRegionToGridVarA);
LU_ALIAS(luRegionToGridVarAStdCall, luRegionToGridVarA);

// Returns a number of bytes and not a status, so it must not be checked against an error code.
LU_EXPORT std::int32_t luRegionGridCellBytes(const char* tablePath, std::int32_t column) {
    return spatial::luRegionGridCellBytes(tablePath, column);
}

// As with luRegionToGridVarA, the whole structure is copied into the call, and its layout binds
// every caller under all four names.
LU_EXPORT LuErrorCode luPoly2PntVarA(spatial::Poly2PntParams parameters) {
    return spatial::luPoly2PntVarA(parameters);
}
LU_ALIAS(luPoly2Pnt, luPoly2PntVarA);
LU_ALIAS(luPoly2PntStdCall, luPoly2PntVarA);
LU_ALIAS(luPoly2PntVarAStdCall, luPoly2PntVarA);

LU_EXPORT LuErrorCode pointsFromColumns(const char* tablePath, const char* outputPath, const char* clause,
                                        std::int32_t xColumn, std::int32_t yColumn, ProgressCallback progress) {
    return spatial::pointsFromColumns(tablePath, outputPath, clause, xColumn, yColumn, progress);
}

// The null value is a number that the caller chooses, so it should be one that does not occur
// among the cells.
LU_EXPORT LuErrorCode luExportGrid(GridHeader* grid, std::int32_t format, const char* output, double nullValue,
                                   ProgressCallback progress) {
    return spatial::luExportGrid(grid, format, output, nullValue, progress);
}
LU_ALIAS(luExportGridStdCall, luExportGrid);

LU_EXPORT LuErrorCode luGrid2BitMap(GridHeader* grid, const char* bitmapPath, ProgressCallback progress) {
    return spatial::luGrid2BitMap(grid, bitmapPath, progress);
}

LU_EXPORT LuErrorCode ExportUsgsDem(GridHeader* grid, const char* path, ProgressCallback progress) {
    return spatial::ExportUsgsDem(grid, path, progress);
}

// Takes a callback and returns one of the same type, so the result fits wherever an operation
// expects a ProgressCallback.
LU_EXPORT ProgressCallback VBInitCallBackStdCall(ProgressCallback scriptCallback) {
    return spatial::VBInitCallBackStdCall(scriptCallback);
}

LU_EXPORT ProgressTextCallback VBInitTextCallBackStdCall(ProgressTextCallback scriptCallback) {
    return spatial::VBInitTextCallBackStdCall(scriptCallback);
}

// Takes the steps as separate arrays instead of GridCalcStep structures, which suits callers that
// cannot build linked structures. stepCount goes with the first group of arrays and cellCount with
// the second. Note that cellGrids holds 32-bit integers, not pointers to headers.
LU_EXPORT LuErrorCode QxGridCalculator(std::int32_t stepCount, const std::int32_t* opcodes,
                                       const std::int32_t* firstCells, const std::int32_t* secondCells,
                                       const std::int32_t* destinationCells, std::int32_t cellCount,
                                       const double* cellValues, const std::int32_t* cellGrids, const char* output,
                                       const char* description, const char* zUnits, std::int32_t zUnitCode,
                                       ProgressCallback progress) {
    return spatial::QxGridCalculator(stepCount, opcodes, firstCells, secondCells, destinationCells, cellCount,
                                     cellValues, cellGrids, output, description, zUnits, zUnitCode, progress);
}
// This alias has a prefix of its own, so a search for the function's name with a suffix does not
// find it.
LU_ALIAS(VBGridCalculatorStdCall, QxGridCalculator);

// The properties of the view points come as separate arrays, while method and radiusUnit are
// single values for all points. luViewShed takes ViewPoint structures instead, and its count and
// curvature have 16 bits where these have 32.
LU_EXPORT LuErrorCode QxViewShed(std::int32_t count, const double* x, const double* y, std::int32_t method,
                                 std::int32_t radiusUnit, const double* height, const double* offset,
                                 const double* radius, GridHeader* grid, const char* output, const char* description,
                                 std::int32_t curvature, ProgressCallback progress) {
    return spatial::QxViewShed(count, x, y, method, radiusUnit, height, offset, radius, grid, output, description,
                               curvature, progress);
}
LU_ALIAS(VBViewShedStdCall, QxViewShed);

// Names of the grid file library that callers also look for here.

LU_EXPORT LuErrorCode luAddChecksum(GridHeader* grid) {
    // Goes straight to the grid file library, with no step in the spatial namespace.
    return gridfile::luAddChecksum(grid);
}

/// The trailer of a grid file is always zero, so there is nothing to bring up to date.
LU_EXPORT LuErrorCode luUpdateChecksum() {
    // Takes no grid and touches no state, so it answers ok at any time, even with no grid open.
    return gridfile::status::ok;
}

// The exported name and the name called differ, so this is a function of its own and not an alias.
LU_EXPORT LuErrorCode luFastAccessStdCall(GridHeader* grid, int mode) {
    return gridfile::luFastAccess(grid, mode);
}

LU_EXPORT double luGetRevision() {
    return gridfile::luGetRevision();
}
LU_ALIAS(luGetRevisionStdCall, luGetRevision);

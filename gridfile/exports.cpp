// The operations are guarded where they are defined, so each export only hands its arguments on.
#include "gridfile/exports.h"

using gridfile::ColourInflection;
using gridfile::DisplayHandle;
using gridfile::GridHeader;
using gridfile::GridId;
using gridfile::GridSurfaceInfo;
using gridfile::GridType;
using gridfile::LuErrorCode;
using gridfile::PaddedInflection;
using gridfile::PointStatus;
using gridfile::QxClassEntry;
using gridfile::QxGridProps;
using gridfile::RowDisplay;
using gridfile::StorageKind;
using gridfile::ValueHistogram;

std::intptr_t luOpenGrid(const char* path, DisplayHandle display) {
    return gridfile::luOpenGrid(path, display);
}

LuErrorCode luCloseGrid(std::intptr_t idOrHeader) {
    return gridfile::luCloseGrid(idOrHeader);
}

GridHeader* luGetGridHeaderFromID(GridId id) {
    return gridfile::luGetGridHeaderFromID(id);
}

GridHeader* luGetGridHeaderFromName(const char* tablePath) {
    return gridfile::luGetGridHeaderFromName(tablePath);
}

int luGetNumGridsOpen() {
    return gridfile::luGetNumGridsOpen();
}

LuErrorCode luGetOpenGridStructs(GridHeader** grids) {
    return gridfile::luGetOpenGridStructs(grids);
}

LuErrorCode luFastAccess(GridHeader* grid, int mode) {
    return gridfile::luFastAccess(grid, mode);
}

int luValidateGrid(const GridHeader* grid) {
    return gridfile::luValidateGrid(grid);
}

LuErrorCode luGetUnitsFromCoordSys(const char* coordSys, char* unitsName) {
    return gridfile::luGetUnitsFromCoordSys(coordSys, unitsName);
}

std::uint32_t luGetErrorInfo(LuErrorCode code, int part) {
    return gridfile::luGetErrorInfo(code, part);
}

LuErrorCode luGetErrorText(LuErrorCode code, char* text) {
    return gridfile::luGetErrorText(code, text);
}

LuErrorCode luCreateGridVarA(GridHeader** grid, const char* tablePath, const char* coordSys, double xmin, double xmax,
                             double ymin, double ymax, int ncols, int nrows, GridType type, StorageKind storage,
                             const char* description, platform::ProgressCallback progress) {
    return gridfile::luCreateGridVarA(grid, tablePath, coordSys, xmin, xmax, ymin, ymax, ncols, nrows, type, storage,
                                      description, progress);
}

LuErrorCode luCreateGrid(GridHeader** grid, const char* tablePath, const char* coordSys, double xmin, double xmax,
                         double ymin, double ymax, int ncols, int nrows, GridType type, StorageKind storage,
                         const char* description) {
    return gridfile::luCreateGrid(grid, tablePath, coordSys, xmin, xmax, ymin, ymax, ncols, nrows, type, storage,
                                  description);
}

LuErrorCode luFinishGridCreate(GridHeader* grid) {
    return gridfile::luFinishGridCreate(grid);
}

LuErrorCode luCancelGridCreate(GridHeader* grid) {
    return gridfile::luCancelGridCreate(grid);
}

LuErrorCode luWriteGRDRow(GridHeader* grid, int row, int firstColumn, int count, const float* values) {
    return gridfile::luWriteGRDRow(grid, row, firstColumn, count, values);
}

LuErrorCode luWriteGRDBlock(GridHeader* grid, int firstRow, int firstColumn, int rows, int columns, float* values) {
    return gridfile::luWriteGRDBlock(grid, firstRow, firstColumn, rows, columns, values);
}

LuErrorCode luWriteGRCRow(GridHeader* grid, int row, int firstColumn, int count, const std::uint16_t* classes) {
    return gridfile::luWriteGRCRow(grid, row, firstColumn, count, classes);
}

LuErrorCode luWriteGRCBlock(GridHeader* grid, int firstRow, int firstColumn, int rows, int columns,
                            const std::uint16_t* classes) {
    return gridfile::luWriteGRCBlock(grid, firstRow, firstColumn, rows, columns, classes);
}

LuErrorCode luWriteGRDNullRow(GridHeader* grid, int row) {
    return gridfile::luWriteGRDNullRow(grid, row);
}

LuErrorCode luWriteGRDNullBlock(GridHeader* grid, int firstRow, int firstColumn, int rows, int columns) {
    return gridfile::luWriteGRDNullBlock(grid, firstRow, firstColumn, rows, columns);
}

LuErrorCode luWriteGRCNullBlock(GridHeader* grid, int firstRow, int firstColumn, int rows, int columns) {
    return gridfile::luWriteGRCNullBlock(grid, firstRow, firstColumn, rows, columns);
}

LuErrorCode luSetRawNodeRows8(GridHeader* grid, int firstRow, int rows, const std::uint8_t* codes) {
    return gridfile::luSetRawNodeRows8(grid, firstRow, rows, codes);
}

LuErrorCode luSetRawNodeRows16(GridHeader* grid, int firstRow, int rows, const std::uint16_t* codes) {
    return gridfile::luSetRawNodeRows16(grid, firstRow, rows, codes);
}

LuErrorCode luSetRawNodeRows32(GridHeader* grid, int firstRow, int rows, const std::uint32_t* codes) {
    return gridfile::luSetRawNodeRows32(grid, firstRow, rows, codes);
}

LuErrorCode luReadGRDBlock(const GridHeader* grid, int firstRow, int firstColumn, int rows, int columns, void* cells) {
    return gridfile::luReadGRDBlock(grid, firstRow, firstColumn, rows, columns, cells);
}

LuErrorCode luReadGRDRow(const GridHeader* grid, int row, int firstColumn, int count, void* cells) {
    return gridfile::luReadGRDRow(grid, row, firstColumn, count, cells);
}

LuErrorCode luGetRawNode(const GridHeader* grid, int row, int column, std::uint32_t* code) {
    return gridfile::luGetRawNode(grid, row, column, code);
}

LuErrorCode luGetRawNodeRow(GridHeader* grid, int row, std::uint32_t* codes) {
    return gridfile::luGetRawNodeRow(grid, row, codes);
}

LuErrorCode luGetRawNodeRows8(GridHeader* grid, int firstRow, int rows, std::uint8_t* codes) {
    return gridfile::luGetRawNodeRows8(grid, firstRow, rows, codes);
}

LuErrorCode luGetRawNodeRows16(GridHeader* grid, int firstRow, int rows, std::uint16_t* codes) {
    return gridfile::luGetRawNodeRows16(grid, firstRow, rows, codes);
}

LuErrorCode luGetRawNodeRows32(GridHeader* grid, int firstRow, int rows, std::uint32_t* codes) {
    return gridfile::luGetRawNodeRows32(grid, firstRow, rows, codes);
}

LuErrorCode luGetNonNullCorners(const GridHeader* grid, std::uint16_t* firstRow, std::uint16_t* lastRow,
                                std::uint16_t* firstColumn, std::uint16_t* lastColumn) {
    return gridfile::luGetNonNullCorners(grid, firstRow, lastRow, firstColumn, lastColumn);
}

LuErrorCode luWorldToGrid(const GridHeader* grid, double x, double y, std::int32_t* row, std::int32_t* column) {
    return gridfile::luWorldToGrid(grid, x, y, row, column);
}

LuErrorCode luGridToWorld(const GridHeader* grid, int row, int column, double* x, double* y) {
    return gridfile::luGridToWorld(grid, row, column, x, y);
}

LuErrorCode luGetGridValue(double x, double y, const GridHeader* grid, PointStatus* found, double* value,
                           const char** text) {
    return gridfile::luGetGridValue(x, y, grid, found, value, text);
}

LuErrorCode luGetGridMultipleValues(int count, const double* points, const GridHeader* grid, PointStatus* found,
                                    double* values, const char** texts) {
    return gridfile::luGetGridMultipleValues(count, points, grid, found, values, texts);
}

LuErrorCode UpdateGridFile(GridHeader* grid) {
    return gridfile::UpdateGridFile(grid);
}

LuErrorCode luAddGRCDictItem(GridHeader* grid, std::uint16_t* classNumber, const char* text, double value,
                             std::uint32_t colour) {
    return gridfile::luAddGRCDictItem(grid, classNumber, text, value, colour);
}

LuErrorCode luCopyGRCDict(const GridHeader* source, GridHeader* destination) {
    return gridfile::luCopyGRCDict(source, destination);
}

LuErrorCode luUpdateClassString(GridHeader* grid, int classNumber, const char* text) {
    return gridfile::luUpdateClassString(grid, classNumber, text);
}

LuErrorCode luUpdateClassColor(GridHeader* grid, int classNumber, const std::uint8_t rgb[3]) {
    return gridfile::luUpdateClassColor(grid, classNumber, rgb);
}

LuErrorCode luSetZRange(GridHeader* grid, double zmin, double zmax) {
    return gridfile::luSetZRange(grid, zmin, zmax);
}

LuErrorCode luAddChecksum(GridHeader* grid) {
    return gridfile::luAddChecksum(grid);
}

LuErrorCode luAddMetaData(const char* tablePath, const char* key, const char* value) {
    return gridfile::luAddMetaData(tablePath, key, value);
}

LuErrorCode luGetNumMetaDataKeys(const char* tablePath, const char* prefix, std::int32_t* count) {
    return gridfile::luGetNumMetaDataKeys(tablePath, prefix, count);
}

LuErrorCode luGetMetaDataKeys(const char* tablePath, const char* prefix, char** keys, char** values) {
    return gridfile::luGetMetaDataKeys(tablePath, prefix, keys, values);
}

LuErrorCode luSetTransparent(const char* tablePath, int on, std::int32_t colour) {
    return gridfile::luSetTransparent(tablePath, on, colour);
}

const char* luGetCharSetName() {
    return gridfile::luGetCharSetName();
}

LuErrorCode luSetCharSetName(const char* name) {
    return gridfile::luSetCharSetName(name);
}

LuErrorCode luGetRGBColorForValue(const GridSurfaceInfo* surface, double z, std::uint8_t rgb[3]) {
    return gridfile::luGetRGBColorForValue(surface, z, rgb);
}

LuErrorCode luSetInflections(GridHeader* grid, int count, const ColourInflection* stops) {
    return gridfile::luSetInflections(grid, count, stops);
}

LuErrorCode LoadColourProfile(GridHeader* grid) {
    return gridfile::LoadColourProfile(grid);
}

LuErrorCode SetDefaultInflections(GridHeader* grid) {
    return gridfile::SetDefaultInflections(grid);
}

LuErrorCode luReadGridRGBRow(const GridHeader* grid, int row, int firstColumn, int count, RowDisplay mode,
                             std::uint32_t* colours) {
    return gridfile::luReadGridRGBRow(grid, row, firstColumn, count, mode, colours);
}

LuErrorCode luReadGridRGBBlock(const GridHeader* grid, int firstRow, int firstColumn, int rows, int columns,
                               RowDisplay mode, std::uint32_t* colours) {
    return gridfile::luReadGridRGBBlock(grid, firstRow, firstColumn, rows, columns, mode, colours);
}

LuErrorCode luHillShadeGRD(GridHeader* grid, double azimuth, double elevation, std::uint8_t brightness,
                           std::uint8_t contrast, platform::ProgressCallback progress) {
    return gridfile::luHillShadeGRD(grid, azimuth, elevation, brightness, contrast, progress);
}

LuErrorCode LoadHistogram(GridHeader* grid, int bits) {
    return gridfile::LoadHistogram(grid, bits);
}

LuErrorCode UnLoadHistogram(GridHeader* grid) {
    return gridfile::UnLoadHistogram(grid);
}

double luGetValueForPercentile(const ValueHistogram* histogram, float percent) {
    return gridfile::luGetValueForPercentile(histogram, percent);
}

LuErrorCode luGetGRCHistogram(const GridHeader* grid, std::int32_t* counts) {
    return gridfile::luGetGRCHistogram(grid, counts);
}

LuErrorCode luGetGridInfo(const char* path, double* xmin, double* xmax, double* ymin, double* ymax, double* zmin,
                          double* zmax, std::uint16_t* ncols, std::uint16_t* nrows, char* coordSys, char* description,
                          char* zUnits) {
    return gridfile::luGetGridInfo(path, xmin, xmax, ymin, ymax, zmin, zmax, ncols, nrows, coordSys, description,
                                   zUnits);
}

double luGetRevision() {
    return gridfile::luGetRevision();
}

int luCheckForDiskSpace(const char* path, std::uint64_t bytes) {
    return gridfile::luCheckForDiskSpace(path, bytes);
}

int luGetTmpFileName(char* path) {
    return gridfile::luGetTmpFileName(path);
}

LuErrorCode QxSingleToDouble(float value, double* widened) {
    return gridfile::QxSingleToDouble(value, widened);
}

LuErrorCode QxDoubleToSingle(double value, float* narrowed) {
    return gridfile::QxDoubleToSingle(value, narrowed);
}

LuErrorCode QxDoubleCharPtrToString(const char* const* text, char* buffer) {
    return gridfile::QxDoubleCharPtrToString(text, buffer);
}

LuErrorCode QxGetGridProps(const GridHeader* grid, QxGridProps* props) {
    return gridfile::QxGetGridProps(grid, props);
}

LuErrorCode QxSetGridProps(GridHeader* grid, const QxGridProps* props) {
    return gridfile::QxSetGridProps(grid, props);
}

LuErrorCode QxGetGRCDict(const GridHeader* grid, QxClassEntry* entries) {
    return gridfile::QxGetGRCDict(grid, entries);
}

LuErrorCode luGetGRCDictItem(const GridHeader* grid, int classNumber, QxClassEntry* entry) {
    return gridfile::luGetGRCDictItem(grid, classNumber, entry);
}

LuErrorCode QxUpdateClassColor(GridHeader* grid, int classNumber, std::int32_t colour) {
    return gridfile::QxUpdateClassColor(grid, classNumber, colour);
}

LuErrorCode QxSetInflections(GridHeader* grid, int count, const double* values, const std::int32_t* colours) {
    return gridfile::QxSetInflections(grid, count, values, colours);
}

LuErrorCode luSetInflectionsStdCall(GridHeader* grid, int count, PaddedInflection* stops) {
    return gridfile::luSetInflectionsStdCall(grid, count, stops);
}

LuErrorCode QxGetRGBColorForValue(const GridHeader* grid, double z, std::int32_t* colour) {
    return gridfile::QxGetRGBColorForValue(grid, z, colour);
}

LuErrorCode VBGetRGBColorForValueStdCall(const GridHeader* grid, double z, std::int16_t* red, std::int16_t* green,
                                         std::int16_t* blue) {
    return gridfile::VBGetRGBColorForValueStdCall(grid, z, red, green, blue);
}

LuErrorCode luUpdateChecksum() {
    return gridfile::status::ok;
}

LU_ALIAS(luReadGRCRow, luReadGRDRow);
LU_ALIAS(luReadGRXRow, luReadGRDRow);
LU_ALIAS(luReadGRCBlock, luReadGRDBlock);
LU_ALIAS(luWriteGRCNullRow, luWriteGRDNullRow);
LU_ALIAS(luSetRawNodeRows, luSetRawNodeRows32);
LU_ALIAS(GetGridInfo, luGetGridInfo);

LU_ALIAS(luAddGRCDictItemStdCall, luAddGRCDictItem);
LU_ALIAS(luAddMetaDataStdCall, luAddMetaData);
LU_ALIAS(luCancelGridCreateStdCall, luCancelGridCreate);
LU_ALIAS(luCloseGridStdCall, luCloseGrid);
LU_ALIAS(luCopyGRCDictStdCall, luCopyGRCDict);
LU_ALIAS(luCreateGridStdCall, luCreateGrid);
LU_ALIAS(luFastAccessStdCall, luFastAccess);
LU_ALIAS(luFinishGridCreateStdCall, luFinishGridCreate);
LU_ALIAS(luGetCharSetNameStdCall, luGetCharSetName);
LU_ALIAS(luGetErrorInfoStdCall, luGetErrorInfo);
LU_ALIAS(luGetErrorTextStdCall, luGetErrorText);
LU_ALIAS(luGetGRCDictItemStdCall, luGetGRCDictItem);
LU_ALIAS(luGetGRCHistogramStdCall, luGetGRCHistogram);
LU_ALIAS(luGetGridInfoStdCall, luGetGridInfo);
LU_ALIAS(luGetGridMultipleValuesStdCall, luGetGridMultipleValues);
LU_ALIAS(luGetGridValueStdCall, luGetGridValue);
LU_ALIAS(luGetMetaDataKeysStdCall, luGetMetaDataKeys);
LU_ALIAS(luGetNumGridsOpenStdCall, luGetNumGridsOpen);
LU_ALIAS(luGetNumMetaDataKeysStdCall, luGetNumMetaDataKeys);
LU_ALIAS(luGetOpenGridStructsStdCall, luGetOpenGridStructs);
LU_ALIAS(luGetRevisionStdCall, luGetRevision);
LU_ALIAS(luGetRGBColorForValueStdCall, luGetRGBColorForValue);
LU_ALIAS(luGridToWorldStdCall, luGridToWorld);
LU_ALIAS(luHillShadeGRDStdCall, luHillShadeGRD);
LU_ALIAS(luOpenGridStdCall, luOpenGrid);
LU_ALIAS(luReadGRCBlockStdCall, luReadGRDBlock);
LU_ALIAS(luReadGRCRowStdCall, luReadGRDRow);
LU_ALIAS(luReadGRDBlockStdCall, luReadGRDBlock);
LU_ALIAS(luReadGRDRowStdCall, luReadGRDRow);
LU_ALIAS(luReadGridRGBBlockStdCall, luReadGridRGBBlock);
LU_ALIAS(luReadGridRGBRowStdCall, luReadGridRGBRow);
LU_ALIAS(luSetCharSetNameStdCall, luSetCharSetName);
LU_ALIAS(luSetTransparentStdCall, luSetTransparent);
LU_ALIAS(luSetZRangeStdCall, luSetZRange);
LU_ALIAS(luUpdateClassColorStdCall, luUpdateClassColor);
LU_ALIAS(luUpdateClassStringStdCall, luUpdateClassString);
LU_ALIAS(luValidateGridStdCall, luValidateGrid);
LU_ALIAS(luWorldToGridStdCall, luWorldToGrid);
LU_ALIAS(luWriteGRCBlockStdCall, luWriteGRCBlock);
LU_ALIAS(luWriteGRCNullBlockStdCall, luWriteGRCNullBlock);
LU_ALIAS(luWriteGRCNullRowStdCall, luWriteGRDNullRow);
LU_ALIAS(luWriteGRCRowStdCall, luWriteGRCRow);
LU_ALIAS(luWriteGRDBlockStdCall, luWriteGRDBlock);
LU_ALIAS(luWriteGRDNullBlockStdCall, luWriteGRDNullBlock);
LU_ALIAS(luWriteGRDNullRowStdCall, luWriteGRDNullRow);
LU_ALIAS(luWriteGRDRowStdCall, luWriteGRDRow);
LU_ALIAS(VBDoubleCharPtrToStringStdCall, QxDoubleCharPtrToString);
LU_ALIAS(VBGetGridPropsStdCall, QxGetGridProps);
LU_ALIAS(VBSetGridPropsStdCall, QxSetGridProps);

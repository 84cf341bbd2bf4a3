// The plain C names of VKGridApi, for callers that bind at run time and take the types from here:
//
//     auto* open = module.proc<decltype(::luOpenGrid)>("luOpenGrid");
//
// Each does what the operation of its name in the namespace does. Several libraries export the same names, so they are
// never called through the linker.
#pragma once

#include <cstdint>

#include "gridfile/VKGridApi.h"
#include "gridfile/script_entries.h"
#include "platform/door.h"

// Declares functions at global scope largely by borrowing types: the first group, apart from two
// signatures written out in full, takes them by decltype from the namesakes in gridfile, and the
// second names and twins take theirs from the global declarations above. A signature changed in
// gridfile thus reaches the names derived from it, and the groups must keep their order. A lookup
// by plain name can't check parameters, so caller and library agree only through these types. A
// function type carries no default arguments, so a call through such a pointer has to pass every
// argument.
LU_EXPORT decltype(gridfile::luOpenGrid) luOpenGrid;
// Written out instead of taken by decltype, so a change to the function in gridfile does not reach
// this signature or its twin by itself. One integer, wide enough for a pointer, carries either an
// id or the address of a header; a caller with a header has to cast it.
LU_EXPORT gridfile::LuErrorCode luCloseGrid(std::intptr_t idOrHeader);
LU_EXPORT decltype(gridfile::luGetGridHeaderFromID) luGetGridHeaderFromID;
LU_EXPORT decltype(gridfile::luGetGridHeaderFromName) luGetGridHeaderFromName;
LU_EXPORT decltype(gridfile::luGetNumGridsOpen) luGetNumGridsOpen;
LU_EXPORT decltype(gridfile::luGetOpenGridStructs) luGetOpenGridStructs;
LU_EXPORT decltype(gridfile::luFastAccess) luFastAccess;
LU_EXPORT decltype(gridfile::luValidateGrid) luValidateGrid;
LU_EXPORT decltype(gridfile::luGetUnitsFromCoordSys) luGetUnitsFromCoordSys;
LU_EXPORT decltype(gridfile::luGetErrorInfo) luGetErrorInfo;
LU_EXPORT decltype(gridfile::luGetErrorText) luGetErrorText;
LU_EXPORT decltype(gridfile::luCreateGridVarA) luCreateGridVarA;
LU_EXPORT decltype(gridfile::luCreateGrid) luCreateGrid;
LU_EXPORT decltype(gridfile::luFinishGridCreate) luFinishGridCreate;
LU_EXPORT decltype(gridfile::luCancelGridCreate) luCancelGridCreate;
LU_EXPORT decltype(gridfile::luWriteGRDRow) luWriteGRDRow;
LU_EXPORT decltype(gridfile::luWriteGRDBlock) luWriteGRDBlock;
// Writing GRC rows and blocks has declarations of its own in gridfile, so these types may differ
// from the GRD ones. Reading differs: there the GRC names borrow the GRD types.
LU_EXPORT decltype(gridfile::luWriteGRCRow) luWriteGRCRow;
LU_EXPORT decltype(gridfile::luWriteGRCBlock) luWriteGRCBlock;
LU_EXPORT decltype(gridfile::luWriteGRDNullRow) luWriteGRDNullRow;
LU_EXPORT decltype(gridfile::luWriteGRDNullBlock) luWriteGRDNullBlock;
// Typed by its own function in gridfile, unlike luWriteGRCNullRow, which borrows the type of
// luWriteGRDNullRow.
LU_EXPORT decltype(gridfile::luWriteGRCNullBlock) luWriteGRCNullBlock;
LU_EXPORT decltype(gridfile::luSetRawNodeRows8) luSetRawNodeRows8;
LU_EXPORT decltype(gridfile::luSetRawNodeRows16) luSetRawNodeRows16;
// This type also serves the name without a number, luSetRawNodeRows, so a change here changes
// both.
LU_EXPORT decltype(gridfile::luSetRawNodeRows32) luSetRawNodeRows32;
LU_EXPORT decltype(gridfile::luReadGRDBlock) luReadGRDBlock;
// Five declarations hang on this one type: this one, luReadGRCRow, luReadGRXRow and the two
// StdCall twins for GRD and GRC. A parameter added for one kind of grid is added for all of them.
LU_EXPORT decltype(gridfile::luReadGRDRow) luReadGRDRow;
LU_EXPORT decltype(gridfile::luGetRawNode) luGetRawNode;
LU_EXPORT decltype(gridfile::luGetRawNodeRow) luGetRawNodeRow;
LU_EXPORT decltype(gridfile::luGetRawNodeRows8) luGetRawNodeRows8;
LU_EXPORT decltype(gridfile::luGetRawNodeRows16) luGetRawNodeRows16;
LU_EXPORT decltype(gridfile::luGetRawNodeRows32) luGetRawNodeRows32;
LU_EXPORT decltype(gridfile::luGetNonNullCorners) luGetNonNullCorners;
LU_EXPORT decltype(gridfile::luWorldToGrid) luWorldToGrid;
LU_EXPORT decltype(gridfile::luGridToWorld) luGridToWorld;
LU_EXPORT decltype(gridfile::luGetGridValue) luGetGridValue;
LU_EXPORT decltype(gridfile::luGetGridMultipleValues) luGetGridMultipleValues;
LU_EXPORT decltype(gridfile::UpdateGridFile) UpdateGridFile;
LU_EXPORT decltype(gridfile::luAddGRCDictItem) luAddGRCDictItem;
LU_EXPORT decltype(gridfile::luCopyGRCDict) luCopyGRCDict;
LU_EXPORT decltype(gridfile::luUpdateClassString) luUpdateClassString;
LU_EXPORT decltype(gridfile::luUpdateClassColor) luUpdateClassColor;
LU_EXPORT decltype(gridfile::luSetZRange) luSetZRange;
LU_EXPORT decltype(gridfile::luAddChecksum) luAddChecksum;
LU_EXPORT decltype(gridfile::luAddMetaData) luAddMetaData;
LU_EXPORT decltype(gridfile::luGetNumMetaDataKeys) luGetNumMetaDataKeys;
LU_EXPORT decltype(gridfile::luGetMetaDataKeys) luGetMetaDataKeys;
LU_EXPORT decltype(gridfile::luSetTransparent) luSetTransparent;
LU_EXPORT decltype(gridfile::luGetCharSetName) luGetCharSetName;
LU_EXPORT decltype(gridfile::luSetCharSetName) luSetCharSetName;
LU_EXPORT decltype(gridfile::luGetRGBColorForValue) luGetRGBColorForValue;
LU_EXPORT decltype(gridfile::luSetInflections) luSetInflections;
LU_EXPORT decltype(gridfile::LoadColourProfile) LoadColourProfile;
LU_EXPORT decltype(gridfile::SetDefaultInflections) SetDefaultInflections;
LU_EXPORT decltype(gridfile::luReadGridRGBRow) luReadGridRGBRow;
LU_EXPORT decltype(gridfile::luReadGridRGBBlock) luReadGridRGBBlock;
LU_EXPORT decltype(gridfile::luHillShadeGRD) luHillShadeGRD;
LU_EXPORT decltype(gridfile::LoadHistogram) LoadHistogram;
LU_EXPORT decltype(gridfile::UnLoadHistogram) UnLoadHistogram;
LU_EXPORT decltype(gridfile::luGetValueForPercentile) luGetValueForPercentile;
LU_EXPORT decltype(gridfile::luGetGRCHistogram) luGetGRCHistogram;
LU_EXPORT decltype(gridfile::luGetGridInfo) luGetGridInfo;
LU_EXPORT decltype(gridfile::luGetRevision) luGetRevision;
LU_EXPORT decltype(gridfile::luCheckForDiskSpace) luCheckForDiskSpace;
LU_EXPORT decltype(gridfile::luGetTmpFileName) luGetTmpFileName;
LU_EXPORT decltype(gridfile::QxSingleToDouble) QxSingleToDouble;
LU_EXPORT decltype(gridfile::QxDoubleToSingle) QxDoubleToSingle;
LU_EXPORT decltype(gridfile::QxDoubleCharPtrToString) QxDoubleCharPtrToString;
LU_EXPORT decltype(gridfile::QxGetGridProps) QxGetGridProps;
LU_EXPORT decltype(gridfile::QxSetGridProps) QxSetGridProps;
LU_EXPORT decltype(gridfile::QxGetGRCDict) QxGetGRCDict;
LU_EXPORT decltype(gridfile::luGetGRCDictItem) luGetGRCDictItem;
LU_EXPORT decltype(gridfile::QxUpdateClassColor) QxUpdateClassColor;
LU_EXPORT decltype(gridfile::QxSetInflections) QxSetInflections;
// Has a function of its own in gridfile, so its type does not follow luSetInflections as the twins
// further down follow their originals. A change to one has to be carried over to the other by
// hand.
LU_EXPORT decltype(gridfile::luSetInflectionsStdCall) luSetInflectionsStdCall;
LU_EXPORT decltype(gridfile::QxGetRGBColorForValue) QxGetRGBColorForValue;
// Also taken straight from gridfile, not from QxGetRGBColorForValue, so the two signatures can
// differ. The other VB names, at the end, borrow from their Qx counterparts.
LU_EXPORT decltype(gridfile::VBGetRGBColorForValueStdCall) VBGetRGBColorForValueStdCall;
/// Does nothing: the trailer is always zero.
LU_EXPORT gridfile::LuErrorCode luUpdateChecksum();

// Second names
LU_EXPORT decltype(luReadGRDRow) luReadGRCRow;
// Only the row reader has a GRX name; there is none for blocks.
LU_EXPORT decltype(luReadGRDRow) luReadGRXRow;
// Together with the twins, four names share the type of luReadGRDBlock, so its signature can't
// change for GRD alone.
LU_EXPORT decltype(luReadGRDBlock) luReadGRCBlock;
LU_EXPORT decltype(luWriteGRDNullRow) luWriteGRCNullRow;
// The name without a number means the 32 form. A caller with rows for the 8 or 16 form has to bind
// the numbered name, since the plain C name says nothing about the type expected.
LU_EXPORT decltype(luSetRawNodeRows32) luSetRawNodeRows;
LU_EXPORT decltype(luGetGridInfo) GetGridInfo;

// Twins for another calling convention, which is the same on this platform
LU_EXPORT decltype(luAddGRCDictItem) luAddGRCDictItemStdCall;
// A twin can't be assumed for every name: luCreateGridVarA, luGetRawNode and luAddChecksum, for
// instance, have none. Check this list before building a name by adding the suffix.
LU_EXPORT decltype(luAddMetaData) luAddMetaDataStdCall;
LU_EXPORT decltype(luCancelGridCreate) luCancelGridCreateStdCall;
// Follows the signature written out above for luCloseGrid, not the one in gridfile.
LU_EXPORT decltype(luCloseGrid) luCloseGridStdCall;
LU_EXPORT decltype(luCopyGRCDict) luCopyGRCDictStdCall;
LU_EXPORT decltype(luCreateGrid) luCreateGridStdCall;
LU_EXPORT decltype(luFastAccess) luFastAccessStdCall;
LU_EXPORT decltype(luFinishGridCreate) luFinishGridCreateStdCall;
LU_EXPORT decltype(luGetCharSetName) luGetCharSetNameStdCall;
LU_EXPORT decltype(luGetErrorInfo) luGetErrorInfoStdCall;
LU_EXPORT decltype(luGetErrorText) luGetErrorTextStdCall;
LU_EXPORT decltype(luGetGRCDictItem) luGetGRCDictItemStdCall;
LU_EXPORT decltype(luGetGRCHistogram) luGetGRCHistogramStdCall;
LU_EXPORT decltype(luGetGridInfo) luGetGridInfoStdCall;
LU_EXPORT decltype(luGetGridMultipleValues) luGetGridMultipleValuesStdCall;
LU_EXPORT decltype(luGetGridValue) luGetGridValueStdCall;
LU_EXPORT decltype(luGetMetaDataKeys) luGetMetaDataKeysStdCall;
LU_EXPORT decltype(luGetNumGridsOpen) luGetNumGridsOpenStdCall;
LU_EXPORT decltype(luGetNumMetaDataKeys) luGetNumMetaDataKeysStdCall;
LU_EXPORT decltype(luGetOpenGridStructs) luGetOpenGridStructsStdCall;
LU_EXPORT decltype(luGetRevision) luGetRevisionStdCall;
LU_EXPORT decltype(luGetRGBColorForValue) luGetRGBColorForValueStdCall;
LU_EXPORT decltype(luGridToWorld) luGridToWorldStdCall;
LU_EXPORT decltype(luHillShadeGRD) luHillShadeGRDStdCall;
LU_EXPORT decltype(luOpenGrid) luOpenGridStdCall;
// Borrows from the GRD reader directly; the type is the same as that of luReadGRCBlock, which
// borrows from it too.
LU_EXPORT decltype(luReadGRDBlock) luReadGRCBlockStdCall;
LU_EXPORT decltype(luReadGRDRow) luReadGRCRowStdCall;
LU_EXPORT decltype(luReadGRDBlock) luReadGRDBlockStdCall;
LU_EXPORT decltype(luReadGRDRow) luReadGRDRowStdCall;
LU_EXPORT decltype(luReadGridRGBBlock) luReadGridRGBBlockStdCall;
LU_EXPORT decltype(luReadGridRGBRow) luReadGridRGBRowStdCall;
LU_EXPORT decltype(luSetCharSetName) luSetCharSetNameStdCall;
LU_EXPORT decltype(luSetTransparent) luSetTransparentStdCall;
LU_EXPORT decltype(luSetZRange) luSetZRangeStdCall;
LU_EXPORT decltype(luUpdateClassColor) luUpdateClassColorStdCall;
LU_EXPORT decltype(luUpdateClassString) luUpdateClassStringStdCall;
LU_EXPORT decltype(luValidateGrid) luValidateGridStdCall;
LU_EXPORT decltype(luWorldToGrid) luWorldToGridStdCall;
LU_EXPORT decltype(luWriteGRCBlock) luWriteGRCBlockStdCall;
LU_EXPORT decltype(luWriteGRCNullBlock) luWriteGRCNullBlockStdCall;
// Takes the GRD type, as luWriteGRCNullRow does, while the twin for null blocks follows the
// separate GRC declaration.
LU_EXPORT decltype(luWriteGRDNullRow) luWriteGRCNullRowStdCall;
LU_EXPORT decltype(luWriteGRCRow) luWriteGRCRowStdCall;
LU_EXPORT decltype(luWriteGRDBlock) luWriteGRDBlockStdCall;
LU_EXPORT decltype(luWriteGRDNullBlock) luWriteGRDNullBlockStdCall;
LU_EXPORT decltype(luWriteGRDNullRow) luWriteGRDNullRowStdCall;
LU_EXPORT decltype(luWriteGRDRow) luWriteGRDRowStdCall;
// The prefix changes here as well as the suffix: the type comes from the Qx name, but the name to
// look up starts with VB.
LU_EXPORT decltype(QxDoubleCharPtrToString) VBDoubleCharPtrToStringStdCall;
LU_EXPORT decltype(QxGetGridProps) VBGetGridPropsStdCall;
LU_EXPORT decltype(QxSetGridProps) VBSetGridPropsStdCall;

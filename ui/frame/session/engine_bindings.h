#pragma once

#include <cstdint>

#include "gridfile/VKGridApi.h"
#include "platform/door.h"
#include "spatial/vkSpatial.h"

namespace gridman LU_DOOR {

using gridfile::LuErrorCode;

/// The procedures of the libraries that are loaded at the start, each under its own name. All are null while the
/// system is not started.
struct BoundProcedures {
    // From the grid file library
    decltype(gridfile::luAddGRCDictItem)* luAddGRCDictItem;
    decltype(gridfile::luOpenGrid)* luOpenGrid;
    decltype(gridfile::luAddMetaData)* luAddMetaData;
    decltype(gridfile::luCancelGridCreate)* luCancelGridCreate;
    LuErrorCode (*luCloseGrid)(std::intptr_t idOrHeader);
    decltype(gridfile::LoadHistogram)* LoadHistogram;
    decltype(gridfile::UpdateGridFile)* UpdateGridFile;
    decltype(gridfile::luHillShadeGRD)* luHillShadeGRD;
    decltype(gridfile::luGetValueForPercentile)* luGetValueForPercentile;
    decltype(gridfile::luGetUnitsFromCoordSys)* luGetUnitsFromCoordSys;
    decltype(gridfile::luCreateGrid)* luCreateGrid;
    decltype(gridfile::luFinishGridCreate)* luFinishGridCreate;
    decltype(gridfile::luGetErrorText)* luGetErrorText;
    decltype(gridfile::luGetGridValue)* luGetGridValue;
    decltype(gridfile::luGetRGBColorForValue)* luGetRGBColorForValue;
    decltype(gridfile::luUpdateClassColor)* luUpdateClassColor;
    decltype(gridfile::luUpdateClassString)* luUpdateClassString;
    decltype(gridfile::luGetGRCHistogram)* luGetGRCHistogram;
    decltype(gridfile::luReadGRDRow)* luReadGRCRow;
    decltype(gridfile::luWriteGRCRow)* luWriteGRCRow;

    // From the spatial library
    decltype(spatial::luSetHillShadeDisplay)* luSetHillShadeDisplay;
    decltype(spatial::luSetColorDisplay)* luSetColorDisplay;
    decltype(spatial::luGetRowID3DPointFile)* luGetRowID3DPointFile;
    decltype(spatial::GetLinearSpacedColorsFromGradient)* GetLinearSpacedColorsFromGradient;
    decltype(spatial::luGridQueryVarA)* luGridQueryVarA;
    decltype(spatial::luGRCRegionStats)* luGRCRegionStats;
    decltype(spatial::luPoly2PntVarA)* luPoly2PntVarA;
    decltype(spatial::luDoCoordSysMatch)* luDoCoordSysMatch;
    decltype(spatial::luCanTBXLOpenTable)* luCanTBXLOpenTable;
    decltype(spatial::luRegionToGridVarA)* luRegionToGridVarA;

    // Through the public API
    decltype(spatial::luAreGridsJoinable)* luAreGridsJoinable;
    decltype(spatial::luCalcSlopeAspectVarA)* luCalcSlopeAspect;
    decltype(spatial::luCheckReprojectParameters)* luCheckReprojectParameters;
    decltype(spatial::luGetUnitsNumFromCoordSys)* luGetUnitsNumFromCoordSys;
    decltype(spatial::luColorizeGRD)* luColorizeGRD;
    decltype(spatial::luExportGrid)* luExportGrid;
    decltype(spatial::luGetMappableTable3dPoints)* luGetMappableTable3dPoints;
    decltype(spatial::luGetUnmappableTable3dPoints)* luGetUnmappableTable3dPoints;
    decltype(spatial::luGridCalculator)* luGridCalculator;
    decltype(spatial::luInit)* luInit;
    decltype(spatial::luInterVisibility)* luInterVisibility;
    decltype(spatial::luPointInspectionVarA)* luPointInspection;
    decltype(spatial::luPoly2PntVarA)* luPoly2Pnt;
    decltype(spatial::luRegionInspection)* luRegionInspection;
    decltype(spatial::luRegionStats)* luRegionStats;
    decltype(spatial::luLineStats)* luLineStats;
    decltype(spatial::luLineInspection)* luLineInspection;
    decltype(spatial::luPointInspectionVarA)* luPointInspectionVarA;
    decltype(spatial::luRegionToGridVarA)* luRegionToGrid;
    decltype(spatial::luReprojectGrid)* luReprojectGrid;
    decltype(spatial::luResizeGrid)* luResizeGrid;
    decltype(spatial::luSpliceGrids)* luSpliceGrids;
    decltype(spatial::luTerm)* luTerm;
    decltype(spatial::luTrimGrid)* luTrimGrid;
    decltype(spatial::luViewShed)* luViewShed;
    decltype(spatial::luXSection)* luXSection;
    decltype(spatial::luCopyGrid)* luCopyGrid;
    decltype(spatial::luDeleteGrid)* luDeleteGrid;
    decltype(spatial::luCalcSlopeAspectVarA)* luCalcSlopeAspectVarA;
};

extern BoundProcedures EngineBindings;

/// Loads Tabrix, VKGridApi, vkSpatial, luApi and luGui from `ApplicationDirectory`, shows the splash screen and binds
/// all procedures. Not 0 after a failure, of which the user has been told.
int LoadEngineLibraries();
void closeSplashScreen();

/// Clears the bindings and frees Tabrix and luApi. The libraries that hold the grids stay.
void freeEngineLibraries();
void freeAboutLibrary();

}  // namespace gridman

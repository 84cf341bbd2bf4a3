#pragma once

#include <cstdint>

#include "gridfile/VKGridApi.h"
#include "platform/door.h"
#include "spatial/vkSpatial.h"

namespace gridman LU_DOOR {

using gridfile::LuErrorCode;

/// The library's own takes an id, or the address of a header.
using CloseGrid = LuErrorCode(std::intptr_t);

/// The procedures of the libraries that are loaded at the start: the library, the type, the name. Some have no caller
/// among the tools: a missing one tells at the start, and not in the middle of somebody's work, that the libraries are
/// of different versions.
#define LU_BOUND_PROCEDURES(ENTRY)                                                                                 \
    ENTRY(gridLibrary, decltype(gridfile::luAddGRCDictItem), luAddGRCDictItem)                                     \
    ENTRY(gridLibrary, decltype(gridfile::luOpenGrid), luOpenGrid)                                                 \
    ENTRY(gridLibrary, decltype(gridfile::luAddMetaData), luAddMetaData)                                           \
    ENTRY(gridLibrary, decltype(gridfile::luCancelGridCreate), luCancelGridCreate)                                 \
    ENTRY(gridLibrary, CloseGrid, luCloseGrid)                                                                     \
    ENTRY(gridLibrary, decltype(gridfile::LoadHistogram), LoadHistogram)                                           \
    ENTRY(gridLibrary, decltype(gridfile::UpdateGridFile), UpdateGridFile)                                         \
    ENTRY(gridLibrary, decltype(gridfile::luHillShadeGRD), luHillShadeGRD)                                         \
    ENTRY(gridLibrary, decltype(gridfile::luGetValueForPercentile), luGetValueForPercentile)                       \
    ENTRY(gridLibrary, decltype(gridfile::luGetUnitsFromCoordSys), luGetUnitsFromCoordSys)                         \
    ENTRY(gridLibrary, decltype(gridfile::luCreateGrid), luCreateGrid)                                             \
    ENTRY(gridLibrary, decltype(gridfile::luFinishGridCreate), luFinishGridCreate)                                 \
    ENTRY(gridLibrary, decltype(gridfile::luGetErrorText), luGetErrorText)                                         \
    ENTRY(gridLibrary, decltype(gridfile::luGetGridValue), luGetGridValue)                                         \
    ENTRY(gridLibrary, decltype(gridfile::luGetRGBColorForValue), luGetRGBColorForValue)                           \
    ENTRY(gridLibrary, decltype(gridfile::luUpdateClassColor), luUpdateClassColor)                                 \
    ENTRY(gridLibrary, decltype(gridfile::luUpdateClassString), luUpdateClassString)                               \
    ENTRY(gridLibrary, decltype(gridfile::luGetGRCHistogram), luGetGRCHistogram)                                   \
    ENTRY(gridLibrary, decltype(gridfile::luReadGRDRow), luReadGRCRow)                                             \
    ENTRY(gridLibrary, decltype(gridfile::luWriteGRCRow), luWriteGRCRow)                                           \
    ENTRY(spatialLibrary, decltype(spatial::luSetHillShadeDisplay), luSetHillShadeDisplay)                         \
    ENTRY(spatialLibrary, decltype(spatial::luSetColorDisplay), luSetColorDisplay)                                 \
    ENTRY(spatialLibrary, decltype(spatial::luGetRowID3DPointFile), luGetRowID3DPointFile)                         \
    ENTRY(spatialLibrary, decltype(spatial::GetLinearSpacedColorsFromGradient), GetLinearSpacedColorsFromGradient) \
    ENTRY(spatialLibrary, decltype(spatial::luGridQueryVarA), luGridQueryVarA)                                     \
    ENTRY(spatialLibrary, decltype(spatial::luGRCRegionStats), luGRCRegionStats)                                   \
    ENTRY(spatialLibrary, decltype(spatial::luClassStats), luClassStats)                                           \
    ENTRY(spatialLibrary, decltype(spatial::luPoly2PntVarA), luPoly2PntVarA)                                       \
    ENTRY(spatialLibrary, decltype(spatial::luDoCoordSysMatch), luDoCoordSysMatch)                                 \
    ENTRY(spatialLibrary, decltype(spatial::luCanTBXLOpenTable), luCanTBXLOpenTable)                               \
    ENTRY(spatialLibrary, decltype(spatial::luRegionToGridVarA), luRegionToGridVarA)                               \
    ENTRY(apiLibrary, decltype(spatial::luAreGridsJoinable), luAreGridsJoinable)                                   \
    ENTRY(apiLibrary, decltype(spatial::luCalcSlopeAspectVarA), luCalcSlopeAspect)                                 \
    ENTRY(apiLibrary, decltype(spatial::luCheckReprojectParameters), luCheckReprojectParameters)                   \
    ENTRY(apiLibrary, decltype(spatial::luGetUnitsNumFromCoordSys), luGetUnitsNumFromCoordSys)                     \
    ENTRY(apiLibrary, decltype(spatial::luColorizeGRD), luColorizeGRD)                                             \
    ENTRY(apiLibrary, decltype(spatial::luExportGrid), luExportGrid)                                               \
    ENTRY(apiLibrary, decltype(spatial::luGetMappableTable3dPoints), luGetMappableTable3dPoints)                   \
    ENTRY(apiLibrary, decltype(spatial::luGetUnmappableTable3dPoints), luGetUnmappableTable3dPoints)               \
    ENTRY(apiLibrary, decltype(spatial::luGridCalculator), luGridCalculator)                                       \
    ENTRY(apiLibrary, decltype(spatial::luInit), luInit)                                                           \
    ENTRY(apiLibrary, decltype(spatial::luInterVisibility), luInterVisibility)                                     \
    ENTRY(apiLibrary, decltype(spatial::luPointInspectionVarA), luPointInspection)                                 \
    ENTRY(apiLibrary, decltype(spatial::luPoly2PntVarA), luPoly2Pnt)                                               \
    ENTRY(apiLibrary, decltype(spatial::luRegionInspection), luRegionInspection)                                   \
    ENTRY(apiLibrary, decltype(spatial::luRegionStats), luRegionStats)                                             \
    ENTRY(apiLibrary, decltype(spatial::luLineStats), luLineStats)                                                 \
    ENTRY(apiLibrary, decltype(spatial::luLineInspection), luLineInspection)                                       \
    ENTRY(apiLibrary, decltype(spatial::luPointInspectionVarA), luPointInspectionVarA)                             \
    ENTRY(apiLibrary, decltype(spatial::luRegionToGridVarA), luRegionToGrid)                                       \
    ENTRY(apiLibrary, decltype(spatial::luReprojectGrid), luReprojectGrid)                                         \
    ENTRY(apiLibrary, decltype(spatial::luResizeGrid), luResizeGrid)                                               \
    ENTRY(apiLibrary, decltype(spatial::luSpliceGrids), luSpliceGrids)                                             \
    ENTRY(apiLibrary, decltype(spatial::luTerm), luTerm)                                                           \
    ENTRY(apiLibrary, decltype(spatial::luTrimGrid), luTrimGrid)                                                   \
    ENTRY(apiLibrary, decltype(spatial::luViewShed), luViewShed)                                                   \
    ENTRY(apiLibrary, decltype(spatial::luXSection), luXSection)                                                   \
    ENTRY(apiLibrary, decltype(spatial::luCopyGrid), luCopyGrid)                                                   \
    ENTRY(apiLibrary, decltype(spatial::luDeleteGrid), luDeleteGrid)                                               \
    ENTRY(apiLibrary, decltype(spatial::luCalcSlopeAspectVarA), luCalcSlopeAspectVarA)

/// Those procedures, each under its own name. All are null while the system is not started.
struct BoundProcedures {
#define LU_FIELD(library, Procedure, name) Procedure* name;
    LU_BOUND_PROCEDURES(LU_FIELD)
#undef LU_FIELD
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

#include "ui/frame/session/engine_bindings.h"

#include <stdexcept>

#include "about/luGui.h"
#include "platform/module.h"
#include "platform/ui/app.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using platform::freeModule;
using platform::Module;

Module tableLibrary;
Module gridLibrary;
Module spatialLibrary;
Module apiLibrary;
Module aboutLibrary;

bool load(Module& library, const char* fileName) {
    library = platform::loadModule(ApplicationDirectory + fileName);
    return static_cast<bool>(library);
}

/// What the user is to be told, or nothing when all five are loaded.
QString loadLibraries() {
    if (!load(tableLibrary, "Tabrix.dll")) return "Error loading Tabrix.DLL";
    if (!load(gridLibrary, "VKGridApi.dll")) return "Error loading VKGridApi.DLL";
    const bool hasSpatial = load(spatialLibrary, "vkSpatial.dll");
    if (!hasSpatial || !load(apiLibrary, "luApi.dll")) {
        const std::uint32_t cause = platform::lastError();
        freeModule(tableLibrary);
        freeModule(gridLibrary);
        return QString("Error loading %1.DLL (%2)").arg(hasSpatial ? "luApi" : "vkSpatial").arg(cause);
    }
    return load(aboutLibrary, "luGui.dll") ? QString() : "Error loading luGui.dll";
}

bool displaySplashScreen(about::SplashMode mode) {
    auto* display = aboutLibrary.proc<decltype(about::luDisplaySplashScreen)>("luDisplaySplashScreen");
    if (display) display(platform::ui::windowToken(platform::ui::hostWindow()), mode);
    return display != nullptr;
}

/// Answers with the name of the first procedure that is missing, or with null.
const char* bindAll(BoundProcedures& bound) {
    const char* missing = nullptr;
    const auto bind = [&missing]<class Procedure>(const Module& library, const char* name, Procedure*& variable) {
        variable = library.proc<Procedure>(name);
        if (!variable && !missing) missing = name;
    };
    bind(gridLibrary, "luAddGRCDictItem", bound.luAddGRCDictItem);
    bind(gridLibrary, "luOpenGrid", bound.luOpenGrid);
    bind(gridLibrary, "luAddMetaData", bound.luAddMetaData);
    bind(apiLibrary, "luAreGridsJoinable", bound.luAreGridsJoinable);
    bind(apiLibrary, "luCalcSlopeAspect", bound.luCalcSlopeAspect);
    bind(gridLibrary, "luCancelGridCreate", bound.luCancelGridCreate);
    bind(apiLibrary, "luCheckReprojectParameters", bound.luCheckReprojectParameters);
    bind(gridLibrary, "luCloseGrid", bound.luCloseGrid);
    bind(gridLibrary, "LoadHistogram", bound.LoadHistogram);
    bind(gridLibrary, "UpdateGridFile", bound.UpdateGridFile);
    bind(spatialLibrary, "luSetHillShadeDisplay", bound.luSetHillShadeDisplay);
    bind(spatialLibrary, "luSetColorDisplay", bound.luSetColorDisplay);
    bind(gridLibrary, "luHillShadeGRD", bound.luHillShadeGRD);
    bind(spatialLibrary, "luGetRowID3DPointFile", bound.luGetRowID3DPointFile);
    bind(spatialLibrary, "GetLinearSpacedColorsFromGradient", bound.GetLinearSpacedColorsFromGradient);
    bind(gridLibrary, "luGetValueForPercentile", bound.luGetValueForPercentile);
    bind(gridLibrary, "luGetUnitsFromCoordSys", bound.luGetUnitsFromCoordSys);
    bind(apiLibrary, "luGetUnitsNumFromCoordSys", bound.luGetUnitsNumFromCoordSys);
    bind(apiLibrary, "luColorizeGRD", bound.luColorizeGRD);
    bind(gridLibrary, "luCreateGrid", bound.luCreateGrid);
    bind(apiLibrary, "luExportGrid", bound.luExportGrid);
    bind(gridLibrary, "luFinishGridCreate", bound.luFinishGridCreate);
    bind(gridLibrary, "luGetErrorText", bound.luGetErrorText);
    bind(gridLibrary, "luGetGridValue", bound.luGetGridValue);
    bind(apiLibrary, "luGetMappableTable3dPoints", bound.luGetMappableTable3dPoints);
    bind(gridLibrary, "luGetRGBColorForValue", bound.luGetRGBColorForValue);
    bind(apiLibrary, "luGetUnmappableTable3dPoints", bound.luGetUnmappableTable3dPoints);
    bind(apiLibrary, "luGridCalculator", bound.luGridCalculator);
    bind(spatialLibrary, "luGridQueryVarA", bound.luGridQueryVarA);
    bind(spatialLibrary, "luGRCRegionStats", bound.luGRCRegionStats);
    bind(apiLibrary, "luInit", bound.luInit);
    bind(apiLibrary, "luInterVisibility", bound.luInterVisibility);
    bind(apiLibrary, "luPointInspection", bound.luPointInspection);
    bind(apiLibrary, "luPoly2Pnt", bound.luPoly2Pnt);
    bind(spatialLibrary, "luPoly2PntVarA", bound.luPoly2PntVarA);
    bind(apiLibrary, "luRegionInspection", bound.luRegionInspection);
    bind(apiLibrary, "luRegionStats", bound.luRegionStats);
    bind(apiLibrary, "luLineStats", bound.luLineStats);
    bind(apiLibrary, "luLineInspection", bound.luLineInspection);
    bind(apiLibrary, "luPointInspectionVarA", bound.luPointInspectionVarA);
    bind(apiLibrary, "luRegionToGrid", bound.luRegionToGrid);
    bind(apiLibrary, "luReprojectGrid", bound.luReprojectGrid);
    bind(apiLibrary, "luResizeGrid", bound.luResizeGrid);
    bind(apiLibrary, "luSpliceGrids", bound.luSpliceGrids);
    bind(apiLibrary, "luTerm", bound.luTerm);
    bind(apiLibrary, "luTrimGrid", bound.luTrimGrid);
    bind(gridLibrary, "luUpdateClassColor", bound.luUpdateClassColor);
    bind(gridLibrary, "luUpdateClassString", bound.luUpdateClassString);
    bind(apiLibrary, "luViewShed", bound.luViewShed);
    bind(apiLibrary, "luXSection", bound.luXSection);
    bind(spatialLibrary, "luDoCoordSysMatch", bound.luDoCoordSysMatch);
    bind(spatialLibrary, "luCanTBXLOpenTable", bound.luCanTBXLOpenTable);
    bind(apiLibrary, "luCopyGrid", bound.luCopyGrid);
    bind(apiLibrary, "luDeleteGrid", bound.luDeleteGrid);
    bind(apiLibrary, "luCalcSlopeAspectVarA", bound.luCalcSlopeAspectVarA);
    bind(gridLibrary, "luGetGRCHistogram", bound.luGetGRCHistogram);
    bind(gridLibrary, "luReadGRCRow", bound.luReadGRCRow);
    bind(gridLibrary, "luWriteGRCRow", bound.luWriteGRCRow);
    bind(spatialLibrary, "luRegionToGridVarA", bound.luRegionToGridVarA);
    return missing;
}

int fail(const QString& message) {
    closeSplashScreen();
    plainNotice(message);
    return 1;
}

}  // namespace

BoundProcedures EngineBindings{};

int LoadEngineLibraries() {
    if (const QString failure = loadLibraries(); !failure.isEmpty()) return fail(failure);
    if (!displaySplashScreen(about::SplashMode::Show)) {
        freeAboutLibrary();
        return fail("Error finding luDisplaySplashScreen");
    }
    if (const char* missing = bindAll(EngineBindings)) {
        freeEngineLibraries();
        return fail(QString("Error finding ") + missing);
    }
    return 0;
}

void closeSplashScreen() {
    displaySplashScreen(about::SplashMode::Close);
}

void freeEngineLibraries() {
    EngineBindings = {};
    freeModule(tableLibrary);
    freeModule(apiLibrary);
}

void freeAboutLibrary() {
    freeModule(aboutLibrary);
}

}  // namespace gridman

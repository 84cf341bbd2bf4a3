#include "desk/session/tool_catalogue.h"

#include <algorithm>

namespace desk {
namespace {

using enum Operand;

constexpr MenuTool createTools[] = {
    {"&Interpolate...", interpolateEntry},
    {"&Modelling...", "callModel"},
    {"Point &Density, Region Areas...", "callPointDensity"},
    {"Point Density, &Circular Area...", "callPointDensity2"},
    {"&Kernel Smoothing...", "callKernelSmoothing"},
    {},
    {"&Regions to Grid...", "callRegiontoGrid"},
    {"Grid &Buffer...", "callGridBuffer"},
    {"Im&port Grids...", "callGridImport"},
    {"C&onvert Grids...", "callConvertGrid"},
};

constexpr MenuTool pointTools[] = {
    {"&Simple Aggregation...", "callSimplePointAgg"},
    {"&Aggregation with Statistics...", "callComplexPointAgg"},
    {"&Voronoi Regions...", "callVoronoi"},
    {"Se&mivariogram Analysis...", "callsvariAnalysis"},
    {},
    {"&Columns to Points...", "callColumnsToPoints"},
    {"&Objects to Points...", "callpoly2point"},
    {"&Polygon Overlay...", "callPolygonOverlay"},
};

constexpr MenuTool gridTools[] = {
    {.caption = "&Show Grid Manager",
     .entry = "callGridManager",
     .id = command::gridManager,
     .beginsWithCurrentGrid = true},
    {.caption = "Show Gri&d Legend",
     .entry = "callQuickLegend",
     .id = command::gridLegends,
     .beginsWithCurrentGrid = true},
    {"I&nformation...", "callGridInformation", AnyGrid},
    {.caption = "&Colours...",
     .entry = "callColourizerGateMode",
     .operand = ContinuousGrid,
     .beginsWithCurrentGrid = true},
    {"Class Dictionar&y...", "callDictionaryEditorGateMode", ClassifiedGrid},
    {"Dra&w Legend...", "LuDrawLegend", CurrentGrid},
    {"&3-D View", "call3DViewGateMode", ContinuousGrid},
    {},
    {"C&ontour...", "callContourGateMode", ContinuousGrid},
    {"Classes to Re&gions...", "callContourGRCGateMode", ClassifiedGrid},
    {"Reclassify &Values...", "callReclassGateMode", ContinuousGrid},
    {"Reclassi&fy Classes...", "callReclassGRCGateMode", ClassifiedGrid},
    {"Fi&lter Classes...", "callFilterGateMode", ClassifiedGrid},
    {.caption = "S&mooth...", .entry = "luSmoothInitiator", .operand = ContinuousGrid, .beginsWithCurrentGrid = true},
    {"Edit Conto&ur Profile...", "callContourDialogMode1", ContourProfile},
    {"Edit Recl&ass Profile...", "callReclassDialogMode1", ReclassProfile},
    {},
    {"Repro&ject...", "callReprojectGateMode", AnyGrid},
    {"Resi&ze...", "callResizeGateMode", AnyGrid},
    {.caption = "S&plice...", .entry = "callSpliceGateMode", .operand = AnyGrid, .beginsWithCurrentGrid = true},
    {"&Trim...", "callTrimGateMode", AnyGrid},
    {"&Export...", "callExportGateMode", AnyGrid},
    {},
    {"P&references...", "callPreferences"},
};

constexpr MenuTool analysisTools[] = {
    {"&Calculator...", "callCalcGateMode", IgnoredPath},
    {"&Query...", "callQueryGateMode", IgnoredPath},
    {},
    {"&Slope and Aspect...", "callSlopeGateMode", ContinuousGrid},
    {"&Viewshed...", "callViewshedGateMode", ContinuousGrid},
    {"Point-&to-Point...", "callPTPGateMode", ContinuousGrid},
    {"Cr&oss Section...", "callCrossSectionGateMode", ContinuousGrid},
    {},
    {"&Point Inspection...", "callPointInspGateMode", AnyGrid},
    {"&Line Inspection...", "callLineInspGateMode", ContinuousGrid},
    {"&Region Inspection...", "callRegionInspGateMode", ContinuousGrid},
    {},
    {"Corr&elation...", "callCorrelation"},
    {"&Group Analysis...", "callGrouper"},
    {"Pr&incipal Components...", "callPC"},
    {"Sig&nificance Analysis...", "callSignificance"},
    {"Predictive &Analysis...", "callPA"},
};

constexpr MenuTool helpItems[] = {
    {"Lumatra &Help", "callLU2Help"},          {"&Tutorial", "callLUTutorial"},
    {"&Creating Grids", "callGridCreateHelp"}, {"Aggregating &Data", "callDataAggHelp"},
    {"&Voronoi Regions", "callVoronoiHelp"},   {},
    {"&About Lumatra", "callluAbout"},
};

constexpr ToolMenu menus[] = {
    {"&Create", createTools}, {"&Points", pointTools}, {"&Grid", gridTools}, {"&Analysis", analysisTools}};

constexpr MapTool tools[] = {
    {command::select, "Select", "Click an object or drag a box; Shift adds to the selection", Gesture::Select},
    {command::pan, "Pan", "Drag the map; the wheel zooms", Gesture::Pan},
    {command::zoom, "Zoom", "Click or drag a box to zoom in; Shift and click zooms out", Gesture::Zoom},
    {command::gridInfo, "Grid Info", "Click to see the values of the grids there", Gesture::Click, "callGridInfo"},
    {command::lineInfo, "Line Info", "Click a line to see the grid along it", Gesture::Click, "callLineInfo",
     ContinuousGrid},
    {command::regionInfo, "Region Info", "Click a region to see the grids in it", Gesture::Click, "callRegionInfo"},
    {command::crossSection, "Cross Section", "Click the corners of a line; a double click ends it", Gesture::Polyline,
     "callCrossSection"},
    {command::pointToPoint, "Point-to-Point", "Drag a line of sight, or click one", Gesture::Line, "callPointToPoint",
     HeightGrid},
    {command::viewshed, "Viewshed", "Click where the viewer stands", Gesture::Click, "callViewshed", HeightGrid},
    {command::trim, "Trim", "Click the region to which the grid is to be cut", Gesture::Click, "callGridTrim", AnyGrid},
    {command::drape, "Drape", "Click the map to make a drape file of it", Gesture::Click, "callMakeDrape",
     ContinuousGrid},
    {command::pick, "Pick", "Click the object that the open tool asks for; Escape gives up", Gesture::Click,
     "callLUPickTool"},
};

}  // namespace

std::span<const ToolMenu> toolMenus() {
    return menus;
}

std::span<const MenuTool> helpTools() {
    return helpItems;
}

const MenuTool* findMenuTool(std::string_view entry) {
    const auto findIn = [&](std::span<const MenuTool> items) {
        const auto found =
            std::ranges::find_if(items, [&](const MenuTool& item) { return item.entry && item.entry == entry; });
        return found == items.end() ? nullptr : &*found;
    };
    for (const ToolMenu& menu : menus) {
        if (const MenuTool* found = findIn(menu.tools)) return found;
    }
    return findIn(helpItems);
}

std::span<const MapTool> mapTools() {
    return tools;
}

const MapTool* findMapTool(int id) {
    const auto* found = std::ranges::find(tools, id, &MapTool::id);
    return found == std::end(tools) ? nullptr : found;
}

}  // namespace desk

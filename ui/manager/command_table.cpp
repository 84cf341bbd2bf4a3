#include "ui/manager/command_table.h"

#include <algorithm>

#include "ui/analysis/calculator/calculator_form.h"
#include "ui/analysis/inspection/line_inspection_form.h"
#include "ui/analysis/inspection/point_inspection_form.h"
#include "ui/analysis/inspection/region_inspection_form.h"
#include "ui/analysis/query/query_form.h"
#include "ui/analysis/reclass/filter_form.h"
#include "ui/analysis/reclass/range_form.h"
#include "ui/analysis/reclass/regroup_form.h"
#include "ui/analysis/terrain/cross_section_form.h"
#include "ui/analysis/terrain/point_to_point_form.h"
#include "ui/analysis/terrain/slope_form.h"
#include "ui/analysis/terrain/viewshed_form.h"
#include "ui/grids/classes/dictionary_editor.h"
#include "ui/grids/housekeeping/export_form.h"
#include "ui/grids/housekeeping/import_form.h"
#include "ui/grids/housekeeping/reproject_form.h"
#include "ui/grids/housekeeping/resizer_form.h"
#include "ui/grids/housekeeping/splicer_form.h"
#include "ui/grids/housekeeping/trim_grid.h"
#include "ui/grids/legends/grid_colouring.h"
#include "ui/grids/legends/quick_legend.h"
#include "ui/manager/grid_commands.h"
#include "ui/manager/open_grid_form.h"

namespace gridman {
namespace {

using enum Needs;
using Menu = std::vector<ManagerCommand>;

template <class Form>
void showForm() {
    Form().showModal();
}

template <auto command>
void onCurrentGrid() {
    command(*CurrentGrid());
}

void editColours(GridHeader& grid) {
    grid.isClassified() ? editClassDictionary(grid, {}) : colourGradient(grid);
}

Menu analysisMenu() {
    return {
        {"Calculator1", "&Calculator", ContinuousGrid, showForm<TGridMath>},
        {"GridQuery1", "Grid &Query", AnyGrid, showForm<TGridSelect>},
        {},
        {"PointtoPointVisibility1", "Point-to-Point Visi&bility", ContinuousGrid, openPointToPoint},
        {"Viewshed1", "&Viewshed Analysis", ContinuousGrid, OpenViewshedForCurrentGrid},
        {"SlopeAspect1", "Create &Slope && Aspect", ContinuousGrid, showForm<TSlopeandAspect>},
        {"CrossSection1", "Cr&oss Section", ContinuousGrid, CrossSectionFromSelection},
        {},
        {"PointInspection1", "&Point Inspection", AnyGrid, showInspection<TPointInspectionf>},
        {"LineInspection1", "&Line Inspection", ContinuousGrid, showInspection<TLineInspection>},
        {"RegionInspection1", "&Region Inspection", ContinuousGrid, showInspection<TRegionInspection>},
    };
}

Menu reclassMenu() {
    return {
        {"toNumericgrd1", "to &Numeric (.grd)", AnyGrid, convertClassesToNumbers},
        {"toClassifiedgrc1", "to &Classified (.grc)", AnyGrid, onCurrentGrid<regroupClasses>},
    };
}

Menu toolsMenu() {
    return {
        {"ChangeZDescription1", "&Alter Meta Data", AnyGrid, alterMetadata},
        {"Filter1", "&Classified Grid Filter", ClassifiedGrid, showForm<TGridFilter>},
        {"GridExport1", "&Export", AnyGrid, showForm<TGridExport>},
        {"Legend1", "&Grid Legends", AnyGrid, [] { quickLegendWindow.get()->showModeless(); }},
        {"Import1", "&Import", Nothing, [] { showGridImport("Error on GridImport."); }},
        {},
        {"ReclassGRC", "&Reclass", CurrentClassified, nullptr, reclassMenu()},
        {"ReClassGRD", "&Reclass", CurrentContinuous, showForm<Treclass2>},
        {"ReProject1", "Re&project", AnyGrid, showForm<TReproject>},
        {"Resize1", "Resi&zer", AnyGrid, showForm<TResizerForm>},
        {"Splicer1", "&Splicer", AnyGrid, showForm<TGridSplicerForm>},
        {"TrimGrid1", "&Trimmer", AnyGrid, onCurrentGrid<TrimGridToSelectedRegion>},
    };
}

Menu viewMenu() {
    return {
        {"MakeDrape1", "&Make 3D Drape File", ContinuousGrid, offerDrapeTool},
        {"Run3DViewer1", "&Run 3D Viewer", ContinuousGrid, onCurrentGrid<viewInThreeDimensions>},
    };
}

bool isMet(Needs needs) {
    const GridHeader* current = CurrentGrid();
    switch (needs) {
        case Nothing: return true;
        case AnyGrid: return current != nullptr;
        case ContinuousGrid: return openGrids().has(gridfile::GridType::Continuous);
        case ClassifiedGrid: return openGrids().has(gridfile::GridType::Classified);
        case CurrentContinuous: return current && current->isContinuous();
        case CurrentClassified: return current && current->isClassified();
    }
    return false;
}

}  // namespace

bool ManagerCommand::isEnabled() const {
    return isMet(needs) && (run || std::ranges::any_of(items, &ManagerCommand::isEnabled));
}

bool ManagerCommand::isShownInMenu() const {
    return needs != (isMet(CurrentClassified) ? CurrentContinuous : CurrentClassified);
}

const std::vector<ManagerButton>& fileButtons() {
    static const std::vector<ManagerButton> buttons{
        {"Open Grid", platform::ui::drawings::openFolder, {"ToolButton20", "Open", Nothing, showForm<TGridFiles>}},
        {"Close Grid",
         {platform::ui::drawings::closedFolder.plain, "M 7.5 9 11.5 13 M 11.5 9 7.5 13"},
         {"ToolButton21", "Close", AnyGrid, onCurrentGrid<closeGrid>}},
        {"Copy Grid As...",
         {"M 6.5 13.5 3.5 13.5 3.5 2.5 12.5 2.5 12.5 6", "M 7.5 6.5 16.5 6.5 16.5 17.5 7.5 17.5 Z"},
         {"ToolButton2", "", AnyGrid, onCurrentGrid<copyGrid>}},
        {"Delete Grid",
         {"M 3.5 5.5 16.5 5.5 M 7.5 5 8 2.5 12 2.5 12.5 5 M 5 6 6 17.5 14 17.5 15 6",
          "M 8.5 9 8.5 14 M 11.5 9 11.5 14"},
         {"ToolButton5", "", AnyGrid, onCurrentGrid<deleteGrid>}},
    };
    return buttons;
}

const std::vector<ManagerButton>& toolButtons() {
    static const std::vector<ManagerButton> buttons{
        {"Grid Colour Tool",
         {"O 6.8 12.6 4.6 O 13.2 12.6 4.6", "O 10 7 4.6"},
         {"ToolButton3", "&Colour", AnyGrid, onCurrentGrid<editColours>}},
        {"Grid View",
         {"M 2.5 6.5 2.5 14 10 18 17.5 14 17.5 6.5 M 10 10.5 10 18", "M 2.5 6.5 10 2.5 17.5 6.5 10 10.5 Z"},
         {"ToolButton4", "&3D View", Nothing, nullptr, viewMenu()}},
        {"Contour Grid",
         {"M 2 11 3.5 6.5 7.5 3.5 13 2.5 17 5 18 10 15.5 14.5 10 17 4.5 16 Z",
          "M 6 11 7.5 7.8 12 6 14.5 8 13.5 11.5 9.5 13.5 Z O 10.5 9.6 0.3"},
         {"ToolButton6", "Co&ntour", AnyGrid, onCurrentGrid<contourGrid>}},
        {"Analyse Grid",
         {"M 2.5 2.5 2.5 17.5 18 17.5", "M 6.5 14.5 6.5 10 M 10.5 14.5 10.5 4.5 M 14.5 14.5 14.5 8"},
         {"ToolButton7", "&Analysis", Nothing, nullptr, analysisMenu()}},
        {"Grid Tools",
         {"M 2.5 5 10.5 5 M 15.5 5 17.5 5 M 2.5 10 4 10 M 9 10 17.5 10 M 2.5 15 8.5 15 M 13.5 15 17.5 15",
          "O 13 5 1.8 O 6.5 10 1.8 O 11 15 1.8"},
         {"ToolButton8", "&Tools", Nothing, nullptr, toolsMenu()}},
    };
    return buttons;
}

}  // namespace gridman

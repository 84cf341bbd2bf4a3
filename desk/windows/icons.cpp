#include "desk/windows/icons.h"

#include <map>

#include "desk/session/tool_catalogue.h"
#include "platform/ui/drawn_icon.h"

namespace desk {
namespace {

namespace drawings = platform::ui::drawings;
using platform::ui::Drawing;

constexpr const char* lens = "O 8.5 8.5 5.5 M 12.6 12.6 17.5 17.5";
constexpr const char* frame = "M 2.5 3.5 17.5 3.5 17.5 16.5 2.5 16.5 Z";

const std::map<Sign, Drawing> signs = {
    {Sign::Open, drawings::openFolder},
    {Sign::Picture, {frame, "M 4.5 14 8 9 11 12.5 13 10.5 15.5 14 O 13.5 7 0.9"}},
    {Sign::ZoomIn, {lens, "M 6 8.5 11 8.5 M 8.5 6 8.5 11"}},
    {Sign::ZoomOut, {lens, "M 6 8.5 11 8.5"}},
    {Sign::ShowAll,
     {"M 2.5 6.5 2.5 2.5 6.5 2.5 M 13.5 2.5 17.5 2.5 17.5 6.5 M 17.5 13.5 17.5 17.5 13.5 17.5 M 6.5 17.5 2.5 17.5 2.5 "
      "13.5",
      "M 6.5 7.5 13.5 7.5 13.5 12.5 6.5 12.5 Z"}},
    {Sign::Map, {"M 2.5 5 7.5 3 12.5 5 17.5 3 17.5 15 12.5 17 7.5 15 2.5 17 Z", "M 7.5 3 7.5 15 M 12.5 5 12.5 17"}},
    {Sign::AddLayer, {"M 2.5 10.5 10 14.5 17.5 10.5 M 2.5 14 10 18 17.5 14", "M 2.5 6.5 10 2.5 17.5 6.5 10 10.5 Z"}},
    {Sign::Rows,
     {"M 2.5 3.5 17.5 3.5 17.5 16.5 2.5 16.5 Z M 2.5 12.5 17.5 12.5 M 7.5 8 7.5 16.5", "M 2.5 7.5 17.5 7.5"}},
    {Sign::Points, {"O 4.5 14.5 1.6 O 15.5 5 1.6", "O 7 5.5 1.6 O 13 13 1.6"}},
    {Sign::Lines, {"M 2.5 17 7 11.5 12 14.5 17.5 9.5", "M 2.5 10 7 4 12 7 17.5 2.5"}},
    {Sign::Regions, {"M 2.5 7 9 2.5 17.5 5 16 16 5 17.5 Z", "M 9 4 10 10 5.8 16 M 10 10 15.5 11"}},
    {Sign::Grid, drawings::grid},
    {Sign::Interpolate,
     {"O 3.5 14 1.6 O 9.5 5 1.6 O 16.5 11.5 1.6 M 2 18 18 18", "M 4.3 12.3 6.3 8 8.2 5.9 M 11 5.8 13 7.5 15.4 10.2"}},
    {Sign::List, {"M 8 5 17.5 5 M 8 10 17.5 10 M 8 15 17.5 15", "O 4 5 1.2 O 4 10 1.2 O 4 15 1.2"}},
    {Sign::Up, {"M 5 12.5 10 7.5 15 12.5", ""}},
    {Sign::Down, {"M 5 7.5 10 12.5 15 7.5", ""}},
    {Sign::Remove, {"M 5 10 15 10", ""}},
    {Sign::Close, {"M 6 6 14 14 M 14 6 6 14", ""}},
    // As the Grid Manager closes a grid. A cross alone would seem to close the panel.
    {Sign::CloseTable, {drawings::closedFolder.plain, "M 7.5 9 11.5 13 M 11.5 9 7.5 13"}},
};

const std::map<int, Drawing> toolDrawings = {
    {command::select, {"M 5 2.5 5 15.5 8.3 12.5 10.5 17.5 13 16.4 10.8 11.5 15.3 11.3 Z", ""}},
    {command::pan,
     {"M 10 3 10 17 M 3 10 17 10",
      "M 7.5 4.5 10 2 12.5 4.5 M 7.5 15.5 10 18 12.5 15.5 M 4.5 7.5 2 10 4.5 12.5 M 15.5 7.5 18 10 15.5 12.5"}},
    {command::zoom, {"O 11 11 4 M 14 14 18 18", "M 5 12.5 2.5 12.5 2.5 2.5 14.5 2.5 14.5 5"}},
    {command::gridInfo, drawings::info},
    {command::lineInfo, {"M 2.5 17 7 10 11 14 17.5 11", "M 14 5.5 14 8.5 O 14 2.8 0.3"}},
    {command::regionInfo, {"M 2.5 7 9 2.5 17.5 5 16 16 5 17.5 Z", "M 10 10 10 13.5 O 10 7 0.3"}},
    {command::crossSection, {"M 2.5 3 2.5 16.5 18 16.5", "M 4.5 13 8 6 11.5 11 14 8.5 17.5 13"}},
    {command::pointToPoint, {"O 4 15.5 2 O 16 4.5 2", "M 6 13.7 14 6.3"}},
    {command::viewshed, {"M 1.5 10 5 6 10 4.5 15 6 18.5 10 15 14 10 15.5 5 14 Z", "O 10 10 2.5"}},
    {command::trim, {"M 5.5 2 5.5 14.5 18 14.5", "M 2 5.5 14.5 5.5 14.5 18"}},
    {command::drape, {"M 2 17 7.5 9.5 11 13.5 13.5 11.5 18 17 Z", "M 2 9 7.5 3 11 7 13.5 5 18 9"}},
    {command::pick, {"O 10 10 5", "M 10 2 10 7 M 10 13 10 18 M 2 10 7 10 M 13 10 18 10"}},
};

Sign signOfFirstObject(const TableContents& contents) {
    for (int row = 1; row <= contents.rowCount(); ++row) {
        switch (contents.objects->typeOf(row)) {
            case ObjectType::None: continue;
            case ObjectType::Line:
            case ObjectType::Polyline:
            case ObjectType::Arc: return Sign::Lines;
            case ObjectType::Region:
            case ObjectType::Rectangle:
            case ObjectType::Ellipse: return Sign::Regions;
            default: return Sign::Points;
        }
    }
    return Sign::Points;
}

}  // namespace

QIcon iconOf(Sign sign) {
    return drawnIcon(signs.at(sign));
}

QIcon iconOfMapTool(int toolId) {
    return drawnIcon(toolDrawings.at(toolId));
}

QIcon iconOf(OpenTable& table) {
    return iconOf(table.raster() ? Sign::Grid : table.isMappable() ? signOfFirstObject(table.contents()) : Sign::Rows);
}

}  // namespace desk

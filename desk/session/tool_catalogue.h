// All that the desk offers of Lumatra. The window shows what the tools' library has of it.
#pragma once

#include <span>
#include <string_view>

namespace desk {

/// What an entry is given. A `CurrentGrid` is any grid, and is handed over by choosing it in the Grid Manager.
enum class Operand {
    None,
    AnyGrid,
    ContinuousGrid,
    HeightGrid,  ///< a continuous one whose values are lengths
    ClassifiedGrid,
    CurrentGrid,
    IgnoredPath,
    ContourProfile,
    ReclassProfile
};

/// A menu item; one without a caption is a line between groups.
struct MenuTool {
    const char* caption = nullptr;
    const char* entry = nullptr;
    Operand operand = Operand::None;
    int id = 0;  ///< under which the tools change its caption
    /// It begins with the Grid Manager's grid, or offers that one's legend, whatever path it is given.
    bool beginsWithCurrentGrid = false;

    bool needsProfile() const { return operand == Operand::ContourProfile || operand == Operand::ReclassProfile; }
    bool needsGrid() const { return operand != Operand::None && operand != Operand::IgnoredPath && !needsProfile(); }
};

struct ToolMenu {
    const char* title;
    std::span<const MenuTool> tools;
};

std::span<const ToolMenu> toolMenus();
std::span<const MenuTool> helpTools();
/// The menu item that calls an entry; null when no menu has it.
const MenuTool* findMenuTool(std::string_view entry);

constexpr const char* interpolateEntry = "callInterpolate";

/// What the user does on the map with a tool.
enum class Gesture { Select, Pan, Zoom, Click, Line, Polyline };

struct MapTool {
    int id;
    const char* caption;
    const char* hint;
    Gesture gesture;
    const char* entry = nullptr;      ///< null for the desk's own tools
    Operand operand = Operand::None;  ///< the kind of the one grid on which it works: the Grid Manager's
};

std::span<const MapTool> mapTools();
/// The map tool of that number; null when there is none.
const MapTool* findMapTool(int id);

/// The numbers of menu commands and map tools.
namespace command {
constexpr int openTable = 102;
constexpr int lineStyle = 501;
constexpr int regionStyle = 502;
constexpr int textStyle = 504;
constexpr int redraw = 610;
constexpr int gridInfo = 1111;
constexpr int pointToPoint = 1114;
constexpr int viewshed = 1115;
constexpr int pick = 1118;
constexpr int drape = 1119;
constexpr int crossSection = 1131;
constexpr int regionInfo = 1132;
constexpr int lineInfo = 1133;
constexpr int trim = 1134;
constexpr int select = 1701;
constexpr int pan = 1731;
constexpr int zoom = 1732;
constexpr int gridLegends = 120995;
constexpr int gridManager = 120997;
}  // namespace command

}  // namespace desk

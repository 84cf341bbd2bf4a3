#pragma once

#include <string_view>

#include "platform/door.h"

/// The host's own commands, and the buttons and menu items that it has for the tools, by their numbers.
namespace gridman LU_DOOR {

enum class HostCommand { OpenTable = 102, LineStyle = 501, RegionStyle = 502, TextStyle = 504, RedrawMaps = 610 };

/// Runs the command, with its dialog if it has one. What the host answers is passed on.
int runHostCommand(HostCommand command);

/// The tools with which the user clicks or draws in a map.
enum class MapTool { GridInfo = 1111, PointToPoint = 1114, Viewshed = 1115, Pick = 1118, Drape = 1119 };

/// Hands the user the tool.
void chooseMapTool(MapTool tool);
/// Gives the host its own tool back.
void chooseHostTool();
/// The pick tool can only be chosen while something waits for a click.
void enablePickTool();
void disablePickTool();

enum class HostMenuItem { GridLegend = 120995, GridManager = 120997 };

/// Without a host nothing happens.
void nameMenuItem(HostMenuItem item, std::string_view text);

}  // namespace gridman

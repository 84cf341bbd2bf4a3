#pragma once

#include <span>
#include <string>

#include "engines/contour/luContour.h"
#include "platform/door.h"
#include "ui/grids/legends/legend_subject.h"
#include "ui/grids/legends/legend_table.h"

/// Legends as objects of a new table in the host, shown in a map window of their own. Offsets say where texts begin if
/// there is room: a text is moved outwards rather than drawn over anything. When the host refuses a step these throw,
/// and leave no table.
namespace gridman LU_DOOR {

/// A ramp of 128 cells with ticks and labels for a continuous grid, a named box for each class of a classified one.
void drawRangeLegend(const LegendTable& table, const LegendSubject& subject, const LegendSettings& settings);

/// A box or a line for each contour level, the first on top, with its name.
void drawContourLegend(const LegendTable& table, const std::string& contourTable, std::span<const QString> names,
                       std::span<const contour::ContourLevel> levels, bool asRegions, const LegendSettings& settings);

}  // namespace gridman

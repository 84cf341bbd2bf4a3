#pragma once

#include <QPointF>
#include <string_view>

#include "platform/door.h"
#include "ui/frame/host/host_table.h"

/// The host takes and tells all coordinates in one system, which each tool chooses before it asks.
namespace gridman LU_DOOR {

class HostTable;

/// The system of a clause, "CoordSys Earth ...".
void useCoordSys(std::string_view clause);
void useCoordSysOf(const HostTable& table);
void useCoordSysOfFrontMap();
/// Longitude and latitude.
void useDegrees();

/// The distance on the ground between two places, in a unit such as "m".
double groundDistance(QPointF from, QPointF to, std::string_view unit);

}  // namespace gridman

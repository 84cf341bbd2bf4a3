#pragma once

#include "tables/geo/objects/map_object.h"

namespace tabrix::geo {

/// The area centroid where that lies inside the region, else the middle of the widest inside span of the level line
/// through the middle of its bounds, which must be set. Rings may run either way.
IntPoint regionCentre(const MapObject& region);

/// The point halfway along the longest section.
IntPoint polylineCentre(const MapObject& polyline);

}  // namespace tabrix::geo

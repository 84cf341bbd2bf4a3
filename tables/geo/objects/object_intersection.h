#pragma once

#include "platform/door.h"
#include "tables/geo/objects/map_object.h"

namespace tabrix LU_DOOR {
namespace geo {

/// Whether two objects on one grid share a point. Areas include their borders and go by the even-odd rule; curves are
/// followed in steps of one degree; a text counts as its frame. The tests themselves are exact.
bool TestObjectsIntersect(const MapObject& a, const MapObject& b);

}  // namespace geo
}  // namespace tabrix

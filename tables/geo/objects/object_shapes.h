#pragma once

// Arcs, ellipses, rounded corners and turned texts. Angles are tenths of a degree, counter-clockwise from +x; the point
// of an ellipse at t is its centre + (a cos t, b sin t).

#include <cstdint>
#include <vector>

#include "platform/door.h"
#include "tables/geo/objects/map_object.h"

namespace tabrix LU_DOOR {
namespace geo {

inline constexpr int fullTurnTenths = 3600;

/// An angle in tenths of a degree, rounded half away from zero and brought into 0..3599; 0 for what is no angle.
std::int16_t tenthsOfDegrees(double degrees);

/// Mirrors an arc's angles with its axes, then brings the start into 0..3599 and the end up to a full turn above it.
void NormalizeArcAngles(std::int16_t& start, std::int16_t& end, bool flipX, bool flipY);

/// Sets an arc's bounds from its two ends and every axis point between them.
void ArcQuadrantsFromAngles(MapObject& arc);

/// Sets a text's bounds to the box of its frame, turned about the lower left corner.
void RotateTextObject(MapObject& text);
inline const IntRect& GetTextFrameBounds(const MapObject& text) {
    return text.frame;
}

/// The vertices of a point, line, arc, rectangle, rounded rectangle or ellipse, or of a text's turned frame. Curves go
/// in steps of one degree; a ring lacks its closing point. Empty for the types that have sections or parts.
std::vector<IntPoint> outlineOf(const MapObject& object);

}  // namespace geo
}  // namespace tabrix

#pragma once

// An object's fields as a .MAP record holds them, packed in this order:
//
//     point              point, symbol
//     line               two points, pen
//     arc                rectangle, two int16 angles, pen
//     polyline           uint8 smooth, centre, pen, sections
//     region             centre, pen, brush, sections
//     text               frame, uint8 flags, int16 rotation, label end, pen, font, uint32 length, text
//     rectangle, ellipse rectangle, pen, brush
//     rounded rectangle  rectangle, corner width and height, pen, brush
//     multipoint         centre, symbol, uint32 count, points
//     collection         for region, polyline and multipoint: uint32 length (0: absent), that part's payload
//
// Sections are a uint32 count, the uint32 point count of each, then all points. Names are a uint8 length and bytes.

#include "platform/bytes.h"
#include "tables/geo/objects/map_object.h"
#include "tables/geo/store/crc32.h"

namespace tabrix::geo {

void appendPayload(platform::Bytes& bytes, const MapObject& object);

/// Fills an object that has been given its type. False when the payload is too short or makes no sense.
bool readPayload(ByteSpan payload, MapObject& object);

}  // namespace tabrix::geo

#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "platform/door.h"
#include "tables/geo/objects/object_styles.h"
#include "tables/geo/systems/plane.h"

namespace tabrix LU_DOOR {
namespace geo {

enum class ObjectType : std::uint8_t {
    None = 0,
    Point = 1,
    Line = 2,
    Arc = 3,
    Polyline = 4,
    Region = 5,
    Text = 6,
    Rectangle = 7,
    RoundedRectangle = 8,
    Ellipse = 9,
    Frame = 10,
    Multipoint = 13,
    Collection = 14,
};

/// Whether a number names a type.
constexpr bool isObjectType(std::uint32_t code) {
    return code <= 10 || code == 13 || code == 14;
}

/// Geometry and style of one row, on the integer grid of its store. A value that owns its data; used again and again
/// in a loop it allocates nothing.
struct MapObject {
    ObjectType type = ObjectType::None;
    IntRect bounds;
    TbxlPen pen = defaultPen;
    TbxlBrush brush = defaultBrush;
    SymbolStyle symbol;

    IntPoint first;   ///< a point; a line's start; a rounded rectangle's corner width and height
    IntPoint second;  ///< a line's end; the end of a text's label line
    IntRect frame;    ///< a rectangle; the box of an ellipse or of an arc's ellipse; a text's unrotated frame
    std::int16_t startTenths = 0;  ///< an arc's start, 0..3599; a text's rotation
    std::int16_t endTenths = 0;    ///< an arc's end, above its start by at most a full turn

    std::string text;  ///< lines end in LF
    std::uint8_t textFlags = 0;
    FontStyle font;

    bool smooth = false;
    IntPoint centre;
    std::vector<IntPoint> points;            ///< of all sections; rings lack their closing point
    std::vector<std::uint32_t> sectionEnds;  ///< where each section ends in `points`; a multipoint has one
    std::vector<MapObject> parts;            ///< of a collection: region, polyline, multipoint, each at most once

    std::size_t sectionCount() const { return sectionEnds.size(); }
    std::span<const IntPoint> section(std::size_t index) const {
        const std::size_t begin = index == 0 ? 0 : sectionEnds[index - 1];
        return std::span(points).subspan(begin, sectionEnds[index] - begin);
    }
    bool hasLabelLine() const { return textFlags >= 32; }

    friend bool operator==(const MapObject&, const MapObject&) = default;
};

/// Makes an empty object of a type with the default styles, keeping the room it has.
void InitObject(MapObject& object, ObjectType type);
inline void ResetObjectType(MapObject& object) {
    InitObject(object, ObjectType::None);
}
inline void CopyObject(const MapObject& source, MapObject& destination) {
    destination = source;
}
/// Empties the object and frees its memory.
inline void FreeObjectData(MapObject& object) {
    object = MapObject();
}

/// Appends to the last section, or begins the next one. False for any other section, for no points, and for a type
/// without sections.
bool AppendObjectPoints(MapObject& object, std::size_t section, std::span<const IntPoint> points);

/// Derives bounds and centre from the object's other fields. A region keeps a centre that lies within its bounds,
/// unless told that it was given none. Sections keep their order and direction.
void CompleteObject(MapObject& object, bool centreGiven = true);

/// Calls `visit(points)` for each section until it returns false; tells whether it went through.
template <typename Visit>
bool ForEachObjectSection(const MapObject& object, Visit visit) {
    for (std::size_t index = 0; index < object.sectionCount(); ++index) {
        if (!visit(object.section(index))) return false;
    }
    return true;
}

/// Puts a copy of a region, polyline or multipoint into a collection, in place of one of its type.
bool SetCollectionPart(MapObject& collection, const MapObject& part);
const MapObject* HasRegionPart(const MapObject& collection);
const MapObject* HasLinePart(const MapObject& collection);
const MapObject* HasPointPart(const MapObject& collection);

/// Turns each backslash-n, CR LF and CR into LF.
std::string NormalizeObjectText(std::string_view text);

// What decides the version that a table needs for an object. Collections count with all their parts.

std::size_t countObjectPoints(const MapObject& object);
std::size_t countObjectSections(const MapObject& object);
/// Whether the object has at most 32767 points.
bool IsClassicSizeObject(const MapObject& object);
bool IsLargeSizeObject(const MapObject& object);
constexpr std::uint64_t objectBlockSize(std::uint64_t pointCount, std::uint64_t sectionCount) {
    return 8 * pointCount + 28 * sectionCount;
}
std::uint64_t GetObjectBlockSizes(const MapObject& object);
bool UsesPointPenWidth(const MapObject& object);
/// Whether an object's points lie in one array, which they always do.
inline bool AreSectionsContiguous(const MapObject&) {
    return true;
}

}  // namespace geo
}  // namespace tabrix

/*
 * Resets, fills and completes map objects, and measures them for the choice of a table version. An
 * object starts with InitObject, gets its geometry from the caller or from AppendObjectPoints, and
 * ends with CompleteObject, which derives bounds and centre; after a later change to the geometry
 * it has to be completed again. A collection takes its bounds from its parts, so those must be
 * complete before it is.
 */
#include "tables/geo/objects/map_object.h"

#include <algorithm>

#include "tables/geo/objects/object_centre.h"
#include "tables/geo/objects/object_shapes.h"
#include "tables/text/charset.h"

namespace tabrix::geo {
namespace {

constexpr std::size_t mostClassicPoints = 32767;
constexpr std::int16_t widestPixelPen = 10;
// Serves both as the list of types with sections and as the order in which a collection keeps its
// parts.
constexpr std::array partTypes{ObjectType::Region, ObjectType::Polyline, ObjectType::Multipoint};

// The pointer leads into the collection's own vector, so it is good only until the parts change.
// Null means there is no such part.
const MapObject* partOf(const MapObject& collection, ObjectType type) {
    const auto part = std::ranges::find(collection.parts, type, &MapObject::type);
    return part == collection.parts.end() ? nullptr : &*part;
}

bool hasSections(ObjectType type) {
    return std::ranges::find(partTypes, type) != partTypes.end();
}

void completeSections(MapObject& object, bool centreGiven) {
    // Bounds come first, because the centre of a region or multipoint is worked out from them.
    // Without points the centre stays as it was.
    object.bounds = boxOf(object.points);
    if (object.points.empty()) return;
    if (object.type == ObjectType::Polyline) {
        object.centre = polylineCentre(object);
    } else if (object.type == ObjectType::Multipoint) {
        object.centre = GetRectCenter(object.bounds);
    } else if (!centreGiven || !object.bounds.contains(object.centre)) {
        object.centre = regionCentre(object);
    }
}

}  // namespace

// Clears each field in place instead of assigning a new object, so that the text and the vectors
// keep their capacity. A field added to MapObject has to be reset here as well, or it would carry
// over from the previous row.
void InitObject(MapObject& object, ObjectType type) {
    object.type = type;
    object.bounds = object.frame = {};
    object.pen = defaultPen;
    object.brush = defaultBrush;
    object.symbol = {};
    object.first = object.second = object.centre = {};
    object.startTenths = object.endTenths = 0;
    object.text.clear();
    object.textFlags = 0;
    object.font = {};
    object.smooth = false;
    object.points.clear();
    object.sectionEnds.clear();
    object.parts.clear();
}

bool AppendObjectPoints(MapObject& object, std::size_t section, std::span<const IntPoint> points) {
    // With two sections, index 1 extends the last one, 2 begins a third, and 0 or 3 is refused.
    const bool begins = section == object.sectionCount();
    if (!hasSections(object.type) || points.empty() || !(begins || section + 1 == object.sectionCount())) return false;
    if (object.type == ObjectType::Multipoint && section != 0) return false;
    // The span must not point into this object's own points, since the insertion may move them.
    object.points.insert(object.points.end(), points.begin(), points.end());
    if (begins) object.sectionEnds.emplace_back();
    object.sectionEnds.back() = static_cast<std::uint32_t>(object.points.size());
    return true;
}

void CompleteObject(MapObject& object, bool centreGiven) {
    switch (object.type) {
        case ObjectType::Point: object.bounds = MakeIntRect(object.first, object.first); break;
        case ObjectType::Line: object.bounds = MakeIntRect(object.first, object.second); break;
        case ObjectType::Arc: ArcQuadrantsFromAngles(object); break;
        case ObjectType::Polyline:
        case ObjectType::Region:
        case ObjectType::Multipoint: completeSections(object, centreGiven); break;
        case ObjectType::Text:
            RotateTextObject(object);
            // Widens the bounds that the rotation step leaves, so it has to follow that step.
            if (object.hasLabelLine()) ExtendIntRect(object.bounds, object.second);
            break;
        case ObjectType::Collection:
            // Starting afresh keeps the extent of a replaced part from lingering.
            object.bounds = {};
            for (const MapObject& part : object.parts) ExtendIntRect(object.bounds, part.bounds);
            break;
        default: object.bounds = object.frame;
    }
}

bool SetCollectionPart(MapObject& collection, const MapObject& part) {
    if (collection.type != ObjectType::Collection || !hasSections(part.type)) return false;
    MapObject copy = part;  // it may be the very part that it replaces
    // Parts have unique types, so the old one goes before the new one is added. The collection's
    // bounds are not touched here; CompleteObject has to follow.
    std::erase_if(collection.parts, [&](const MapObject& old) { return old.type == copy.type; });
    collection.parts.push_back(std::move(copy));
    // Restores the order of partTypes: a region added after a multipoint moves in front of it.
    std::ranges::sort(collection.parts, {},
                      [](const MapObject& each) { return std::ranges::find(partTypes, each.type); });
    return true;
}

const MapObject* HasRegionPart(const MapObject& collection) {
    return partOf(collection, ObjectType::Region);
}

const MapObject* HasLinePart(const MapObject& collection) {
    return partOf(collection, ObjectType::Polyline);
}

const MapObject* HasPointPart(const MapObject& collection) {
    return partOf(collection, ObjectType::Multipoint);
}

std::string NormalizeObjectText(std::string_view text) {
    std::string normal;
    while (!text.empty()) {
        // Looks only at the start of a character. A lead byte followed by a backslash and an n is
        // copied as two bytes, after which the n stands alone and stays. A lead byte at the very
        // end is taken by itself.
        const bool pair = text.starts_with("\\n") || text.starts_with("\r\n");
        // The second byte of a character may look like a backslash.
        const std::size_t length = pair || (IsDbcsLeadByte(text.front()) && text.size() > 1) ? 2 : 1;
        normal += pair || text.front() == '\r' ? "\n" : text.substr(0, length);
        text.remove_prefix(length);
    }
    return normal;
}

std::size_t countObjectPoints(const MapObject& object) {
    std::size_t count = object.points.size();
    for (const MapObject& part : object.parts) count += part.points.size();
    return count;
}

std::size_t countObjectSections(const MapObject& object) {
    // A multipoint has one entry in sectionEnds but counts as none; the recursion applies this to
    // parts too, so a region of two rings with a multipoint gives 2.
    std::size_t count = object.type == ObjectType::Multipoint ? 0 : object.sectionCount();
    for (const MapObject& part : object.parts) count += countObjectSections(part);
    return count;
}

bool IsClassicSizeObject(const MapObject& object) {
    // The limit holds for the sum over the parts: two parts of 20,000 points each make a large
    // object.
    return countObjectPoints(object) <= mostClassicPoints;
}

bool IsLargeSizeObject(const MapObject& object) {
    return !IsClassicSizeObject(object);
}

std::uint64_t GetObjectBlockSizes(const MapObject& object) {
    // A region of 100 points in two rings takes 8 * 100 + 28 * 2 = 856; a multipoint of 100 points
    // takes 800.
    return objectBlockSize(countObjectPoints(object), countObjectSections(object));
}

bool UsesPointPenWidth(const MapObject& object) {
    return object.pen.width > widestPixelPen || std::ranges::any_of(object.parts, UsesPointPenWidth);
}

}  // namespace tabrix::geo

#include "desk/data/shape.h"

#include <cmath>

#include "desk/data/host_error.h"
#include "platform/code_page.h"
#include "tables/geo/objects.h"

namespace desk {
namespace {

void addSections(Shape& shape, const geo::MapObject& object, const CoordSys& system) {
    const auto add = [&](std::span<const geo::IntPoint> points) {
        geo::MapToCoordPoints(points, shape.sections.emplace_back(points.size()).data(), system);
        return true;
    };
    if (const auto outline = geo::outlineOf(object); !outline.empty()) add(outline);
    geo::ForEachObjectSection(object, add);
    for (const geo::MapObject& part : object.parts) addSections(shape, part, system);
}

std::vector<geo::IntPoint> onGrid(const Path& path, const CoordSys& system) {
    std::vector<geo::IntPoint> points(path.size());
    if (!geo::CoordToMapPoints(path, points.data(), system)) {
        throw HostError("The object lies outside the bounds of the table.");
    }
    return points;
}

void placeText(geo::MapObject& object, const Path& corners, const CoordSys& system) {
    const Point origin = corners.at(0);
    const Point along{corners.at(1).x - origin.x, corners.at(1).y - origin.y};
    const double height = std::hypot(corners.at(3).x - origin.x, corners.at(3).y - origin.y);
    object.frame = geo::boxOf(onGrid({origin, {origin.x + std::hypot(along.x, along.y), origin.y + height}}, system));
    object.startTenths = geo::tenthsOfDegrees(std::atan2(along.y, along.x) / geo::radiansPerDegree);
}

}  // namespace

Extent Shape::extent() const {
    Extent box;
    for (const Path& section : sections) {
        for (const Point point : section) box.include(point);
    }
    return box;
}

Shape PlacedShape::in(const CoordSys& other) const {
    Shape moved = shape;
    for (Path& section : moved.sections) convertPoints(section, system, other);
    return moved;
}

Shape shapeOf(const geo::MapObject& object, const CoordSys& system) {
    Shape shape{object.type, {}, object.pen, object.brush, object.symbol, object.font};
    if (!object.text.empty()) shape.text = platform::CodePage::ansi().toUtf8(object.text);
    addSections(shape, object, system);
    return shape;
}

geo::MapObject objectOf(const Shape& shape, const CoordSys& system) {
    geo::MapObject object;
    geo::InitObject(object, shape.type);
    if (shape.type == ObjectType::None) return object;
    object.pen = shape.pen;
    object.brush = shape.brush;
    object.symbol = shape.symbol;
    object.font = shape.font;
    object.text = geo::NormalizeObjectText(platform::CodePage::ansi().fromUtf8(shape.text));

    const std::vector<geo::IntPoint> first = onGrid(shape.sections.at(0), system);
    switch (shape.type) {
        case ObjectType::Line: object.second = first.at(1); [[fallthrough]];
        case ObjectType::Point: object.first = first.at(0); break;
        case ObjectType::Rectangle: object.frame = geo::boxOf(first); break;
        case ObjectType::Text: placeText(object, shape.sections[0], system); break;
        default:
            for (const Path& section : shape.sections) {
                if (geo::AppendObjectPoints(object, object.sectionCount(), onGrid(section, system))) continue;
                throw HostError(std::string("Such an object cannot be made: ") + nameOf(shape.type));
            }
    }
    geo::CompleteObject(object, false);
    return object;
}

const char* nameOf(ObjectType type) {
    switch (type) {
        case ObjectType::Point: return "Point";
        case ObjectType::Line: return "Line";
        case ObjectType::Arc: return "Arc";
        case ObjectType::Polyline: return "Polyline";
        case ObjectType::Region: return "Region";
        case ObjectType::Text: return "Text";
        case ObjectType::Rectangle: return "Rectangle";
        case ObjectType::RoundedRectangle: return "Rounded Rectangle";
        case ObjectType::Ellipse: return "Ellipse";
        case ObjectType::Frame: return "Frame";
        case ObjectType::Multipoint: return "Multipoint";
        case ObjectType::Collection: return "Collection";
        case ObjectType::None: break;
    }
    return "";
}

Path rectangleRing(Point a, Point b) {
    return {a, {b.x, a.y}, b, {a.x, b.y}};
}

}  // namespace desk

#pragma once

#include <string>
#include <vector>

#include "desk/data/coord_system.h"
#include "tables/geo/objects.h"

namespace desk {

using geo::ObjectType;
using Pen = tabrix::TbxlPen;
using Brush = tabrix::TbxlBrush;
using Font = geo::FontStyle;
using Symbol = geo::SymbolStyle;
using Path = std::vector<Point>;

/// An object in real coordinates, reduced to its vertices: the form in which objects are drawn, measured and made.
/// Rings lack their closing point. A text has the four corners of its turned frame, from the lower left on.
struct Shape {
    ObjectType type = ObjectType::None;
    std::vector<Path> sections = {};
    Pen pen = geo::defaultPen;
    Brush brush = geo::defaultBrush;
    Symbol symbol = {};
    Font font = {};
    std::string text = {};  ///< UTF-8

    bool isPoints() const { return type == ObjectType::Point || type == ObjectType::Multipoint; }
    bool isLinear() const {
        return type == ObjectType::Line || type == ObjectType::Polyline || type == ObjectType::Arc;
    }
    Extent extent() const;
};

/// A shape that knows its system.
struct PlacedShape {
    Shape shape;
    CoordSys system;

    Shape in(const CoordSys& other) const;
};

/// An object as a shape. A collection gives a shape of its type with the sections of all its parts.
Shape shapeOf(const geo::MapObject& object, const CoordSys& system);
/// A shape as an object: a point, line, polyline, region, rectangle or text. Throws for a vertex out of bounds.
geo::MapObject objectOf(const Shape& shape, const CoordSys& system);

/// The name of a type: "Point", "Polyline", "Region" ...; empty for none.
const char* nameOf(ObjectType type);

Path rectangleRing(Point a, Point b);

}  // namespace desk

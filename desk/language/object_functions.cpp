#include <QFontMetricsF>
#include <cmath>

#include "desk/language/functions.h"
#include "desk/map/qt_styles.h"

namespace desk {
namespace {

const PlacedShape& drawnObject(const Value& value) {
    const PlacedShape& object = value.object();
    if (object.shape.sections.empty()) throw HostError("There is no object.");
    return object;
}

Value createPoint(Session& session, Arguments arguments) {
    const Point point{arguments[0].number(), arguments[1].number()};
    return PlacedShape{{ObjectType::Point, {Path{point}}}, session.system};
}

/// CreateText(window, x, y, text, angle, anchor, offset). The text has the font's size at the window's present scale.
/// Anchors 1 to 8 say where the text stands from its point, row by row from the top left; 0 centres it.
Value createText(Session& session, Arguments arguments) {
    constexpr Point directions[] = {{0, 0}, {-1, 1}, {0, 1}, {1, 1}, {-1, 0}, {1, 0}, {-1, -1}, {0, -1}, {1, -1}};
    const int anchor = arguments[5].integer();
    if (anchor < 0 || anchor >= std::ssize(directions)) throw HostError(arguments[5].text() + " is not an anchor.");
    const Map& map = session.map(arguments[0].integer());
    const Viewport view = map.page();
    const Point place = converted(Point{arguments[1].number(), arguments[2].number()}, session.system, map.system());

    Shape text{.type = ObjectType::Text, .font = session.styles.font, .text = arguments[3].text()};
    const QSizeF size = QFontMetricsF(toQFont(text.font)).size(0, platform::ui::toQt(text.text));
    const double offset = arguments[6].number() * pixelsPerPoint;
    const Point half{size.width() / 2, size.height() / 2};
    const Point middle{directions[anchor].x * (half.x + offset), directions[anchor].y * (half.y + offset)};
    const double angle = arguments[4].number() * geo::radiansPerDegree;
    Path corners = rectangleRing({middle.x - half.x, middle.y - half.y}, {middle.x + half.x, middle.y + half.y});
    for (Point& corner : corners) {
        corner = {place.x + (corner.x * std::cos(angle) - corner.y * std::sin(angle)) * view.xPerPixel,
                  place.y + (corner.x * std::sin(angle) + corner.y * std::cos(angle)) * view.yPerPixel};
    }
    text.sections = {corners};
    return PlacedShape{text, map.system()};
}

/// Items 1 to 4: the ends of a line, and the corners of the box around any other object.
Value objectGeography(Session& session, Arguments arguments) {
    const int item = arguments[1].integer();
    if (item < 1 || item > 4) throw unknownItem("ObjectGeography", arguments[1]);
    const Shape shape = drawnObject(arguments[0]).in(session.system);
    const Extent box = shape.extent();
    const Path ends =
        shape.type == ObjectType::Line ? shape.sections[0] : Path{{box.xMin, box.yMin}, {box.xMax, box.yMax}};
    const Point end = item <= 2 ? ends.front() : ends.back();
    return item % 2 == 1 ? end.x : end.y;
}

/// A ring is told with its closing node.
int nodeCount(const Shape& shape, const Path& section) {
    return static_cast<int>(section.size()) + (shape.isLinear() || shape.isPoints() ? 0 : 1);
}

Value objectInfo(Session&, Arguments arguments) {
    enum Item { BorderPen = 2, SectionCount = 21 };
    const Shape& shape = drawnObject(arguments[0]).shape;
    const int item = arguments[1].integer();
    if (item == BorderPen) return shape.pen;
    if (item == SectionCount) return static_cast<int>(shape.sections.size());
    if (item < SectionCount || item - SectionCount > std::ssize(shape.sections)) {
        throw unknownItem("ObjectInfo", arguments[1]);
    }
    return nodeCount(shape, shape.sections[item - SectionCount - 1]);
}

Point objectNode(const Session& session, Arguments arguments) {
    const PlacedShape& object = drawnObject(arguments[0]);
    const int section = arguments[1].integer();
    const int node = arguments[2].integer();
    if (section >= 1 && section <= std::ssize(object.shape.sections)) {
        const Path& nodes = object.shape.sections[section - 1];
        if (node >= 1 && node <= nodeCount(object.shape, nodes)) {
            return converted(nodes[(node - 1) % nodes.size()], object.system, session.system);
        }
    }
    throw HostError("The object has no node " + std::to_string(node) + " in section " + std::to_string(section) + ".");
}

Value objectLength(Session&, Arguments arguments) {
    const PlacedShape& object = drawnObject(arguments[0]);
    const int unit = distanceUnit(arguments[1].text());
    double length = 0;
    if (!object.shape.isLinear()) return length;
    for (const Path& section : object.shape.sections) {
        for (std::size_t node = 1; node < section.size(); ++node) {
            length += groundDistance(section[node - 1], section[node], object.system, unit);
        }
    }
    return length;
}

Value distance(Session& session, Arguments arguments) {
    return groundDistance({arguments[0].number(), arguments[1].number()},
                          {arguments[2].number(), arguments[3].number()}, session.system,
                          distanceUnit(arguments[4].text()));
}

constexpr Function functions[] = {
    {"CreatePoint", 2, 2, createPoint},
    {"CreateText", 7, 7, createText},
    {"ObjectGeography", 2, 2, objectGeography},
    {"ObjectInfo", 2, 2, objectInfo},
    {"ObjectNodeX", 3, 3, [](Session& session, Arguments node) -> Value { return objectNode(session, node).x; }},
    {"ObjectNodeY", 3, 3, [](Session& session, Arguments node) -> Value { return objectNode(session, node).y; }},
    {"ObjectLen", 2, 2, objectLength},
    {"Distance", 5, 5, distance},
};

}  // namespace

std::span<const Function> objectFunctions() {
    return functions;
}

}  // namespace desk

#include "desk/language/statements.h"
#include "desk/map/map_picture.h"

namespace desk {
namespace {

/// A length with `Units "name"` behind it, or else in `unit`.
double takeMetres(Parser& parser, int unit) {
    const double length = parser.expression().number();
    return length * geo::metresPerUnit(parser.accept("Units") ? distanceUnit(parser.expression().text()) : unit);
}

/// A length on paper, by default in inches.
double takePixels(Parser& parser) {
    return takeMetres(parser, geo::unit::inch) / geo::metresPerUnit(geo::unit::inch) * pixelsPerInch;
}

/// Takes a Width or a Height into `size`; false when neither stands next.
bool acceptSide(Parser& parser, QSize& size) {
    constexpr double longestSide = 32767;
    const bool isWidth = parser.accept("Width");
    if (!isWidth && !parser.accept("Height")) return false;
    const double pixels = takePixels(parser);
    if (!(pixels > 0 && pixels <= longestSide)) throw HostError("A window or picture cannot have that size.");
    (isWidth ? size.rwidth() : size.rheight()) = std::max(1, qRound(pixels));
    return true;
}

bool takeSwitch(Parser& parser) {
    if (parser.accept("Off")) return false;
    parser.expect("On");
    return true;
}

Map& takeMap(Parser& parser) {
    return parser.session.map(parser.accept("Window") ? std::optional(parser.expression().integer()) : std::nullopt);
}

void setLayer(Parser& parser, Map& map) {
    Layer& layer = map.layer(parser.expression().integer());
    while (true) {
        if (parser.accept("Arrows")) {
            layer.showsArrows = takeSwitch(parser);
        } else if (parser.accept("Editable")) {
            const bool isEditable = takeSwitch(parser);
            for (Layer& other : map.layers) other.isEditable = other.isEditable && !isEditable;
            layer.isEditable = isEditable;
        } else if (parser.accept("Display Graphic")) {
            layer.isVisible = true;
        } else if (parser.accept("Display Off")) {
            layer.isVisible = false;
        } else {
            return;
        }
    }
}

/// False when no clause of Set Map stands next.
bool acceptMapClause(Parser& parser, Map& map) {
    if (parser.accept("Layer")) {
        setLayer(parser, map);
    } else if (parser.sees("CoordSys")) {
        map.setSystem(parser.coordSys());
    } else if (parser.accept("XY Units")) {
        map.xyUnit = distanceUnit(parser.expression().text());
    } else if (parser.accept("Distance Units")) {
        distanceUnit(parser.expression().text());  // The scale bar chooses its own unit.
    } else if (parser.accept("Center")) {
        const double scale = map.metresPerPixel();
        map.centreOn(converted(parser.point(), parser.session.system, map.system()));
        map.setMetresPerPixel(scale);
    } else if (parser.accept("Zoom Entire")) {
        map.showAll();
    } else if (parser.accept("Zoom")) {
        map.setPageWidthOnGround(takeMetres(parser, geo::unit::metre));
    } else if (parser.accept("Scale")) {
        const double pixels = takePixels(parser);
        parser.expect("For");
        map.setMetresPerPixel(takeMetres(parser, geo::unit::metre) / pixels);
    } else if (parser.accept("Borrowed")) {
        map.setBorrowed(takeSwitch(parser));
    } else {
        return parser.accept("Display Position");  // It is always shown.
    }
    return true;
}

void setMap(Parser& parser) {
    Map& map = takeMap(parser);
    if (!acceptMapClause(parser, map)) parser.refuse("what to set of the map");
    while (acceptMapClause(parser, map)) {
    }
    Q_EMIT parser.session.windows.changed();
}

void setWindow(Parser& parser) {
    WindowList& windows = parser.session.windows;
    const DocumentRef document = windows.byId(parser.expression().integer());
    QSize size = document->map ? document->map->page().size : QSize();
    while (true) {
        if (parser.accept("Title")) {
            document->title = parser.expression().text();
        } else if (parser.accept("Front")) {
            windows.raise(document);
        } else if (!acceptSide(parser, size)) {
            break;
        } else if (document->map) {
            document->map->setPageSize(size);
        }
    }
    Q_EMIT windows.changed();
}

void saveWindow(Parser& parser) {
    const Map& map = parser.session.map(parser.expression().integer());
    parser.expect("As");
    const std::string path = parser.expression().text();
    const std::string format = parser.accept("Type") ? parser.expression().text() : "";
    QSize size = map.page().size;
    while (acceptSide(parser, size)) {
    }
    savePictureFile(drawPage(map, size), path, format);
}

void addMapLayer(Parser& parser) {
    Map& map = takeMap(parser);
    parser.expect("Layer");
    map.addLayer(parser.table());
    Q_EMIT parser.session.windows.changed();
}

constexpr Statement statements[] = {
    {"Map From", [](Parser& parser) { parser.session.windows.openMap(parser.table()); }},
    {"Browse * From", [](Parser& parser) { parser.session.windows.openBrowser(parser.table()); }},
    {"Add Map", addMapLayer},
    {"Set Map", setMap},
    {"Set Window", setWindow},
    {"Save Window", saveWindow},
};

}  // namespace

std::span<const Statement> windowStatements() {
    return statements;
}

}  // namespace desk

#include "ui/interpolation/wizard/method_picture.h"

#include <QPainter>
#include <QPainterPath>
#include <algorithm>
#include <vector>

#include "platform/ui/look.h"

namespace gridman {
namespace {

namespace colours = platform::ui::colours;
using Points = std::vector<QPointF>;

// The sketch has its own units, with the cell in question at the origin.
constexpr QRectF sheet(-160, -90, 320, 180);
constexpr QPointF cell(0, 0);
constexpr double cellSide = 12;
constexpr double searchRadius = 74;
constexpr QColor cellColour(0xe0, 0x7b, 0x1a);

const Points scattered{{-34, -22}, {30, -30},  {14, 36},  {-46, 38},   {62, 12},  {-8, -66},
                       {-88, -4},  {-78, -62}, {76, -60}, {72, 68},    {-6, 76},  {-98, 66},
                       {116, -10}, {136, -68}, {134, 56}, {-138, -48}, {-140, 26}};

Points inRows() {
    Points points;
    for (int x = -134; x < 150; x += 54) {
        for (int y = -72; y < 90; y += 48) points.emplace_back(x, y + (x + 134) / 27);
    }
    return points;
}

double distance(QPointF a, QPointF b) {
    return QLineF(a, b).length();
}

QColor tint(QColor colour, int alpha) {
    colour.setAlpha(alpha);
    return colour;
}

/// What is nearer to `site` than to any other of the points.
QPolygonF regionOf(QPointF site, const Points& points) {
    constexpr double far = 1000;
    QPolygonF region(sheet);
    for (const QPointF other : points) {
        if (other == site) continue;
        const QPointF middle = (site + other) / 2;
        const QPointF inwards = (site - other) * far / distance(site, other);
        const QPointF along(-inwards.y(), inwards.x());
        region = region.intersected(
            QPolygonF({middle + along, middle + along + inwards, middle - along + inwards, middle - along}));
    }
    return region;
}

/// Whether no point lies inside the circle through the three (B. Delaunay, 1934).
bool isMeshTriangle(QPointF a, QPointF b, QPointF c) {
    const auto bisector = [](QPointF from, QPointF to) { return QLineF((from + to) / 2, to).normalVector(); };
    QPointF centre;
    if (bisector(a, b).intersects(bisector(a, c), &centre) == QLineF::NoIntersection) return false;
    const double radius = distance(centre, a);
    const auto isInside = [&](QPointF point) { return distance(centre, point) < radius - 1e-6; };
    return radius < sheet.height() && std::ranges::none_of(scattered, isInside);
}

void drawTriangles(QPainter& painter) {
    painter.setPen(QPen(colours::accent, 1));
    for (auto a = scattered.begin(); a != scattered.end(); ++a) {
        for (auto b = a + 1; b != scattered.end(); ++b) {
            for (auto c = b + 1; c != scattered.end(); ++c) {
                if (!isMeshTriangle(*a, *b, *c)) continue;
                const QPolygonF triangle({*a, *b, *c});
                painter.setBrush(tint(colours::accent, triangle.containsPoint(cell, Qt::OddEvenFill) ? 90 : 16));
                painter.drawPolygon(triangle);
            }
        }
    }
}

void drawRegions(QPainter& painter) {
    painter.setPen(QPen(colours::accent, 1));
    painter.setBrush(tint(colours::accent, 16));
    for (const QPointF site : scattered) painter.drawPolygon(regionOf(site, scattered));
    painter.setPen(QPen(cellColour, 1.5));
    painter.setBrush(tint(cellColour, 70));
    painter.drawPolygon(regionOf(cell, scattered));
}

void drawSpoke(QPainter& painter, QPointF point, double width) {
    painter.setPen(QPen(colours::accent, width, Qt::SolidLine, Qt::RoundCap));
    painter.drawLine(cell, point);
}

/// The search area is a circle as `shape` maps it. Spokes are the thicker the more their point weighs.
void drawSearch(QPainter& painter, const QTransform& shape, bool weighsByDistance) {
    QPainterPath circle;
    circle.addEllipse(cell, searchRadius, searchRadius);
    painter.setPen(QPen(colours::accent, 1, Qt::DashLine));
    painter.setBrush(tint(colours::accent, 30));
    painter.drawPath(shape.map(circle));
    for (const QPointF point : scattered) {
        const double nearness = 1 - distance(cell, shape.inverted().map(point)) / searchRadius;
        if (nearness > 0) drawSpoke(painter, point, weighsByDistance ? 0.5 + 8 * nearness : 1.5);
    }
}

void drawQuadrants(QPainter& painter, Points points) {
    painter.setPen(QPen(colours::accent, 1, Qt::DashLine));
    painter.drawLine(QLineF(sheet.left(), 0, sheet.right(), 0));
    painter.drawLine(QLineF(0, sheet.top(), 0, sheet.bottom()));
    std::ranges::sort(points, {}, [](QPointF point) { return distance(cell, point); });
    for (int quadrant = 0; quadrant < 4; ++quadrant) drawSpoke(painter, points[quadrant], 2.5);
}

void drawLattice(QPainter& painter) {
    constexpr int reach = 14;
    painter.setPen(QPen(tint(colours::line, 130), 0));
    for (int line = -reach; line < reach; ++line) {
        const double at = (line + 0.5) * cellSide;
        painter.drawLine(QLineF(at, sheet.top(), at, sheet.bottom()));
        painter.drawLine(QLineF(sheet.left(), at, sheet.right(), at));
    }
}

void drawMethod(QPainter& painter, InterpolationMethod method, const Points& points) {
    switch (method) {
        case InterpolationMethod::Triangulation: return drawTriangles(painter);
        case InterpolationMethod::InverseDistance: return drawSearch(painter, {}, true);
        case InterpolationMethod::SimpleNaturalNeighbour:
        case InterpolationMethod::AdvancedNaturalNeighbour: return drawRegions(painter);
        case InterpolationMethod::Rectangular: return drawQuadrants(painter, points);
        case InterpolationMethod::Kriging: return drawSearch(painter, QTransform().rotate(-32).scale(1.8, 0.7), true);
        case InterpolationMethod::CustomEstimation: return drawSearch(painter, {}, false);
    }
}

}  // namespace

MethodPicture::MethodPicture(QWidget* parent) : QWidget(parent) {
    setMinimumSize(sheet.size().toSize());
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void MethodPicture::setMethod(InterpolationMethod method) {
    method_ = method;
    update();
}

void MethodPicture::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const double scale = std::min(width() / sheet.width(), height() / sheet.height());
    painter.translate(QRectF(rect()).center());
    painter.scale(scale, scale);
    painter.setClipRect(sheet);
    painter.fillRect(sheet, Qt::white);
    drawLattice(painter);

    const Points points = method_ == InterpolationMethod::Rectangular ? inRows() : scattered;
    drawMethod(painter, method_, points);
    painter.setPen(QPen(Qt::white, 1));
    painter.setBrush(colours::text);
    for (const QPointF point : points) painter.drawEllipse(point, 3.5, 3.5);
    painter.setBrush(cellColour);
    painter.drawRect(QRectF(-cellSide / 2, -cellSide / 2, cellSide, cellSide));
}

}  // namespace gridman

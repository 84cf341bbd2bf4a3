/*
 * Paints a compass rose from a copy of the directions and the index of the active one.
 * setDirections stores both and asks for a repaint; paintEvent then draws from back to front:
 * disc, axes, hatched sectors, active sector, arrows. The active index goes into the direction
 * arrays without a check, so it must be a valid place in them.
 */
#include "ui/interpolation/variogram/direction_rose.h"

#include <QPainter>
#include <algorithm>

#include "platform/ui/look.h"

namespace gridman {
namespace {

constexpr double circleInset = 10;
constexpr double sectorInset = 15;

/// An arrow along a bearing through the painter's origin, between two distances from it.
void paintArrow(QPainter& painter, double bearing, double from, double to, const QPen& pen) {
    // The head grows with the pen: 7 long for a width of 1, 10 for a width of 2. The shaft ends at
    // its base, so the line does not blunt the tip.
    const double head = 4 + 3 * pen.widthF();
    painter.save();
    // QPainter turns clockwise in degrees, and up is negative y, so a bearing from north needs no
    // conversion.
    painter.rotate(bearing);
    painter.setPen(pen);
    painter.drawLine(QLineF(0, -from, 0, head - to));
    painter.setPen(Qt::NoPen);
    painter.setBrush(pen.color());
    painter.drawPolygon(QPolygonF{{0, -to}, {0.42 * head, head - to}, {-0.42 * head, head - to}});
    painter.restore();
}

QColor withAlpha(QColor colour, int alpha) {
    colour.setAlpha(alpha);
    return colour;
}

}  // namespace

DirectionRose::DirectionRose(QWidget* parent) : QWidget(parent) {
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void DirectionRose::setDirections(const Directions& directions, int active) {
    directions_ = directions;
    active_ = active;
    update();
}

void DirectionRose::paintEvent(QPaintEvent*) {
    constexpr double north = 0;
    constexpr double east = 90;
    const double half = std::min(width(), height()) / 2.0;
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(rect().center() + QPointF(0.5, 0.5));  // the middle of a pixel, where the axes are sharp

    painter.setPen(platform::ui::colours::border);
    painter.setBrush(Qt::white);
    painter.drawEllipse(QPointF(), half - circleInset, half - circleInset);
    for (const double axis : {north, east}) paintArrow(painter, axis, -half, half, QPen(Qt::black, 1));

    for (int index = 0; index < directions_.count; ++index) {
        if (index != active_) paintSector(painter, index, half - sectorInset);
    }
    // Comes after the others so that its fill lies over their hatching. Before directions are set
    // its tolerance is 0 and nothing is drawn.
    paintSector(painter, active_, half - sectorInset);
    for (int index = 0; index < directions_.count; ++index) {
        paintArrow(painter, directions_.DirectionAngles[index], 0, half - circleInset,
                   QPen(directionInk(index + 1), 2));
    }
}

void DirectionRose::paintSector(QPainter& painter, int index, double radius) const {
    constexpr int stepsPerDegree = 16;
    const int tolerance = directions_.DirectionTolerances[index];
    if (tolerance == 0) return;

    // Qt counts anticlockwise from the right. The sector lets its arrow, and those beneath it, show through.
    const int start = 90 - directions_.DirectionAngles[index] - tolerance;
    const QColor ink = directionInk(index + 1);
    painter.setPen(ink);
    painter.setBrush(index == active_ ? QBrush(withAlpha(DirectionColour(index + 1), 110))
                                      : QBrush(withAlpha(ink, 130), Qt::DiagCrossPattern));
    // Angles go to Qt in sixteenths of a degree: bearing 90 with tolerance 45 starts at -45, hence
    // -720, and spans 1440.
    painter.drawPie(QRectF(-radius, -radius, 2 * radius, 2 * radius), stepsPerDegree * start,
                    stepsPerDegree * 2 * tolerance);
}

}  // namespace gridman

#pragma once

#include <QPolygonF>
#include <QRectF>
#include <vector>

#include "platform/door.h"

/// The geometry of a chart's lines.
namespace platform {
namespace ui LU_DOOR {

/// How many straight pieces `splineThrough` puts between two points.
constexpr int splinePieces = 12;

/// A smooth line through `points` that swings beyond none of them (Fritsch and Butland, 1984).
QPolygonF splineThrough(const QPolygonF& points);

/// The polynomial of at most `degree` that fits `points` best in y, drawn over the part of their width that lies
/// between `left` and `right`. Empty when they have no width.
QPolygonF bestFit(const QPolygonF& points, int degree, double left, double right);

/// The stretches of `line` that lie inside `box` (Liang and Barsky, 1984).
std::vector<QPolygonF> clippedLine(const QPolygonF& line, const QRectF& box);

/// The part of `shape` inside `box` (Sutherland and Hodgman, 1974).
QPolygonF clippedShape(QPolygonF shape, const QRectF& box);

}  // namespace ui
}  // namespace platform

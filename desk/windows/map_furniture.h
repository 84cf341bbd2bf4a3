// What a map window shows besides the map.
#pragma once

#include <QString>

class QPainter;
class QRect;

namespace desk {

/// A length with at most three digits: "250 m", "12.5 km".
QString lengthText(double metres);

/// Draws a bar of a round length, in the lower left corner.
void paintScaleBar(QPainter& painter, const QRect& area, double metresPerPixel);

/// Draws a warning in a strip along the top.
void paintWarning(QPainter& painter, const QRect& area, const QString& text);

}  // namespace desk

// What a map window shows besides the map.
#pragma once

#include <QString>

class QPainter;
class QRect;

namespace desk {

/// "250 m", "12.5 km": three digits at most.
QString lengthText(double metres);

/// A bar of a round length, in the lower left corner.
void paintScaleBar(QPainter& painter, const QRect& area, double metresPerPixel);

/// A strip along the top.
void paintWarning(QPainter& painter, const QRect& area, const QString& text);

}  // namespace desk

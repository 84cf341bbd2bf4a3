#pragma once

#include <QColor>
#include <QPointF>
#include <QString>
#include <map>
#include <optional>
#include <string>

#include "platform/door.h"
#include "ui/frame/host/host_object.h"
#include "ui/frame/session/open_grids.h"

namespace gridman LU_DOOR {

using gridfile::PointStatus;

/// What a grid holds at a point.
struct GridReading {
    const GridHeader* grid = nullptr;
    PointStatus status = PointStatus::Outside;
    double value = 0;
    QString className = {};
    QColor colour = {};    ///< of the value or class; else invalid
    QString failure = {};  ///< why the grid cannot be read; else empty

    /// Those of `decimalsFor`, but `DecimalPlaces` for what storage makes of 0.
    int decimals() const;
    /// The value, the class, or why there is none.
    QString valueText() const;
    QString unitText() const;
};

/// Where the user has just clicked with a map tool, as `MapPoint` takes it.
QPointF clickedPoint();

/// An angle in degrees, minutes and seconds: "-0° 15' 0.0""
QString angleText(double degrees);

/// A point of the front map, in the map's own coordinates or, when it shows degrees, as longitude and latitude. The
/// host converts it, once for each system that is asked for. The map stays as it is.
class MapPoint {
public:
    explicit MapPoint(QPointF place);

    QPointF place() const { return place_; }
    /// Both coordinates as the map writes them.
    const QString& text() const { return text_; }

    /// What a grid holds here.
    GridReading read(const GridHeader& grid);

private:
    /// The point in a grid's system; nothing where that doesn't reach.
    std::optional<QPointF> inSystemOf(const GridHeader& grid);

    QPointF place_;
    HostVariable point_;
    QString text_;
    std::map<std::string, std::optional<QPointF>> inSystems_;
};

}  // namespace gridman

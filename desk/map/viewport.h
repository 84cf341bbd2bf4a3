#pragma once

#include <QPointF>
#include <QSize>

#include "desk/data/coord_system.h"

namespace desk {

/// Pixels of an inch, for sizes given in inches or points.
constexpr double pixelsPerInch = 96;
constexpr double pixelsPerPoint = pixelsPerInch / 72;

/// The part of a map that a picture shows. Pixels count from its top left corner.
struct Viewport {
    Point centre{};
    double xPerPixel = 1;
    double yPerPixel = 1;
    QSize size;
    double pixelRatio = 1;  ///< pixels of the picture for one pixel of a style

    QPointF toPixel(Point p) const {
        return {(p.x - centre.x) / xPerPixel + size.width() / 2.0, (centre.y - p.y) / yPerPixel + size.height() / 2.0};
    }
    Point toWorld(QPointF p) const {
        return {centre.x + (p.x() - size.width() / 2.0) * xPerPixel,
                centre.y - (p.y() - size.height() / 2.0) * yPerPixel};
    }
    /// What lies within so many pixels of a point.
    Extent around(Point p, double pixels) const {
        return Extent{p.x, p.y, p.x, p.y}.widened(pixels * xPerPixel, pixels * yPerPixel);
    }
    Extent extent(double marginPixels = 0) const {
        return around(centre, marginPixels).widened(size.width() * xPerPixel / 2, size.height() * yPerPixel / 2);
    }
    /// The same view with `ratio` times as many pixels each way.
    Viewport refined(double ratio) const {
        return {centre, xPerPixel / ratio, yPerPixel / ratio, size * ratio, pixelRatio * ratio};
    }

    bool operator==(const Viewport&) const = default;
};

}  // namespace desk

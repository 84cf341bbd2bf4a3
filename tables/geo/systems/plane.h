#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <numbers>
#include <span>

namespace tabrix {

/// A point in the units of a coordinate system; in degrees, x is the longitude and y the latitude.
struct TbxlPoint {
    double x;
    double y;

    friend bool operator==(const TbxlPoint&, const TbxlPoint&) = default;
};

/// A rectangle in the units of a coordinate system. The library gives rectangles with their ends in order, and
/// accepts them either way round.
struct TbxlRect {
    double xMin;
    double yMin;
    double xMax;
    double yMax;

    friend bool operator==(const TbxlRect&, const TbxlRect&) = default;
};

namespace geo {

inline constexpr double radiansPerDegree = std::numbers::pi / 180;

inline bool isFinite(TbxlPoint point) {
    return std::isfinite(point.x) && std::isfinite(point.y);
}

/// A point on the integer grid of a coordinate system, where objects are stored.
struct IntPoint {
    std::int32_t x = 0;
    std::int32_t y = 0;

    friend bool operator==(const IntPoint&, const IntPoint&) = default;
};

/// A rectangle on the integer grid, edges included. It starts empty.
struct IntRect {
    std::int32_t xMin = std::numeric_limits<std::int32_t>::max();
    std::int32_t yMin = std::numeric_limits<std::int32_t>::max();
    std::int32_t xMax = std::numeric_limits<std::int32_t>::min();
    std::int32_t yMax = std::numeric_limits<std::int32_t>::min();

    bool empty() const { return xMin > xMax || yMin > yMax; }
    bool contains(IntPoint point) const {
        return xMin <= point.x && point.x <= xMax && yMin <= point.y && point.y <= yMax;
    }
    bool meets(const IntRect& other) const {
        return std::max(xMin, other.xMin) <= std::min(xMax, other.xMax) &&
               std::max(yMin, other.yMin) <= std::min(yMax, other.yMax);
    }

    friend bool operator==(const IntRect&, const IntRect&) = default;
};

inline void NormalizeRect(TbxlRect& rect) {
    if (rect.xMin > rect.xMax) std::swap(rect.xMin, rect.xMax);
    if (rect.yMin > rect.yMax) std::swap(rect.yMin, rect.yMax);
}

inline IntRect MakeIntRect(IntPoint a, IntPoint b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

inline void ExtendIntRect(IntRect& rect, const IntRect& other) {
    rect = {std::min(rect.xMin, other.xMin), std::min(rect.yMin, other.yMin), std::max(rect.xMax, other.xMax),
            std::max(rect.yMax, other.yMax)};
}

inline void ExtendIntRect(IntRect& rect, IntPoint point) {
    ExtendIntRect(rect, IntRect{point.x, point.y, point.x, point.y});
}

inline IntRect boxOf(std::span<const IntPoint> points) {
    IntRect box;
    for (const IntPoint point : points) ExtendIntRect(box, point);
    return box;
}

inline IntPoint GetRectCenter(const IntRect& rect) {
    return {static_cast<std::int32_t>((std::int64_t{rect.xMin} + rect.xMax) / 2),
            static_cast<std::int32_t>((std::int64_t{rect.yMin} + rect.yMax) / 2)};
}

}  // namespace geo
}  // namespace tabrix

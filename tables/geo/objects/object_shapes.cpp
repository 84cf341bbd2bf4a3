/*
 * Turns shapes kept as a frame, two points or angles into lists of grid points. Curves are
 * computed in doubles by Ellipse and rounded one vertex at a time, and outlineOf picks the builder
 * by type. The functions that set bounds box the points of these same builders, so frame and
 * angles must be set before them.
 */
#include "tables/geo/objects/object_shapes.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace tabrix::geo {
namespace {

constexpr int halfTurn = fullTurnTenths / 2;
constexpr int quarterTurn = fullTurnTenths / 4;
constexpr int oneDegree = 10;

// A remainder takes the sign of its dividend, so a full turn is added before the second one: -1
// gives 3599, and 3600 gives 0.
int withinTurn(long tenths) {
    return static_cast<int>((tenths % fullTurnTenths + fullTurnTenths) % fullTurnTenths);
}

double radiansOf(int tenths) {
    return tenths * radiansPerDegree / oneDegree;
}

/// Only a turned text can reach beyond the grid, and is cut there.
IntPoint nearestOnGrid(double x, double y) {
    using Limits = std::numeric_limits<std::int32_t>;
    // The clamp comes before the cast, because casting a double beyond the 32-bit range is
    // undefined.
    const auto nearest = [](double value) {
        return static_cast<std::int32_t>(std::clamp<double>(std::round(value), Limits::min(), Limits::max()));
    };
    return {nearest(x), nearest(y)};
}

struct Ellipse {
    TbxlPoint centre;
    TbxlPoint radii;

    IntPoint at(int tenths) const {
        const double angle = radiansOf(tenths);
        return nearestOnGrid(centre.x + radii.x * std::cos(angle), centre.y + radii.y * std::sin(angle));
    }

    /// Both ends, and every multiple of `step` between them.
    void trace(int start, int end, int step, std::vector<IntPoint>& points) const {
        points.push_back(at(start));
        // Begins at the first multiple strictly above start and stops short of end, so neither is
        // added twice: 300 to 1200 in steps of 900 gives 300, 900, 1200. The division cuts towards
        // zero, so start must not be negative.
        for (int angle = (start / step + 1) * step; angle < end; angle += step) points.push_back(at(angle));
        points.push_back(at(end));
    }
};

Ellipse ellipseWithin(const IntRect& rect) {
    const double width = static_cast<double>(rect.xMax) - rect.xMin;
    const double height = static_cast<double>(rect.yMax) - rect.yMin;
    return {{rect.xMin + width / 2, rect.yMin + height / 2}, {width / 2, height / 2}};
}

std::vector<IntPoint> arcOutline(const MapObject& arc, int step) {
    std::vector<IntPoint> points;
    ellipseWithin(arc.frame).trace(arc.startTenths, arc.endTenths, step, points);
    return points;
}

/// `corner` holds the width and height of the ellipse whose quarters round the corners.
std::vector<IntPoint> roundedOutline(const IntRect& rect, TbxlPoint corner) {
    const Ellipse whole = ellipseWithin(rect);
    const TbxlPoint radii{std::min(corner.x / 2, whole.radii.x), std::min(corner.y / 2, whole.radii.y)};
    const TbxlPoint inset{whole.radii.x - radii.x, whole.radii.y - radii.y};
    std::vector<IntPoint> points;
    int start = 0;
    for (const TbxlPoint side : {TbxlPoint{1, 1}, TbxlPoint{-1, 1}, TbxlPoint{-1, -1}, TbxlPoint{1, -1}}) {
        const Ellipse quarter{{whole.centre.x + side.x * inset.x, whole.centre.y + side.y * inset.y}, radii};
        quarter.trace(start, start + quarterTurn, oneDegree, points);
        start += quarterTurn;
    }
    // Quarters that touch repeat their common point, and small radii round many angles to one
    // point. With zero corners on a rectangle from (0, 0) to (10, 20), each quarter gives 91 equal
    // points, and (10, 20), (0, 20), (0, 0), (10, 0) remain.
    points.erase(std::unique(points.begin(), points.end()), points.end());
    if (points.size() > 1 && points.back() == points.front()) points.pop_back();
    return points;
}

std::vector<IntPoint> turnedFrame(const IntRect& frame, int tenths) {
    const double sin = std::sin(radiansOf(tenths));
    const double cos = std::cos(radiansOf(tenths));
    const TbxlPoint half = ellipseWithin(frame).radii;
    const auto corner = [&](double x, double y) {
        return nearestOnGrid(frame.xMin + x * cos - y * sin, frame.yMin + x * sin + y * cos);
    };
    return {corner(0, 0), corner(2 * half.x, 0), corner(2 * half.x, 2 * half.y), corner(0, 2 * half.y)};
}

}  // namespace

std::int16_t tenthsOfDegrees(double degrees) {
    if (!std::isfinite(degrees)) return 0;
    // The remainder by 360 keeps lround in range. Rounding can still reach a full turn: 359.96
    // becomes 3600, then 0.
    return static_cast<std::int16_t>(withinTurn(std::lround(std::fmod(degrees, 360) * oneDegree)));
}

void NormalizeArcAngles(std::int16_t& start, std::int16_t& end, bool flipX, bool flipY) {
    std::pair<int, int> angles{start, end};
    // Mirroring reverses the direction of travel, so the ends change places too: 0 to 900 flipped
    // in x becomes 900 to 1800.
    if (flipX) angles = {halfTurn - angles.second, halfTurn - angles.first};
    if (flipY) angles = {-angles.second, -angles.first};
    start = static_cast<std::int16_t>(withinTurn(angles.first));
    // Taking one off before the remainder and adding it after keeps the span within 1..3600, so
    // equal angles mean a full turn, not an empty arc.
    end = static_cast<std::int16_t>(start + withinTurn(angles.second - angles.first - 1) + 1);
}

void ArcQuadrantsFromAngles(MapObject& arc) {
    // An ellipse is widest and highest on its axes, so quarter steps find the whole box.
    arc.bounds = boxOf(arcOutline(arc, quarterTurn));
}

void RotateTextObject(MapObject& text) {
    text.bounds = boxOf(turnedFrame(text.frame, text.startTenths));
}

std::vector<IntPoint> outlineOf(const MapObject& object) {
    constexpr double wholeSide = std::numeric_limits<double>::infinity();
    switch (object.type) {
        case ObjectType::Point: return {object.first};
        case ObjectType::Line: return {object.first, object.second};
        case ObjectType::Arc: return arcOutline(object, oneDegree);
        case ObjectType::Text: return turnedFrame(object.frame, object.startTenths);
        case ObjectType::Frame:
        case ObjectType::Rectangle: return turnedFrame(object.frame, 0);
        case ObjectType::RoundedRectangle:
            return roundedOutline(object.frame,
                                  {static_cast<double>(object.first.x), static_cast<double>(object.first.y)});
        // Infinite corners are cut to half of each side, which leaves no inset and joins the
        // quarters into the ellipse.
        case ObjectType::Ellipse: return roundedOutline(object.frame, {wholeSide, wholeSide});
        default: return {};
    }
}

}  // namespace tabrix::geo

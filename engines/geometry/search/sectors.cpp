/*
 * Sorts offsets into equal wedges numbered anticlockwise, largely without arc tangents. The
 * constructor reduces the turn to less than one wedge and, unless signs alone decide, tabulates
 * the sectors of 2048 thin slices of the circle. A lookup moves the offset off the axes, reads its
 * slice, and falls back on the arc tangent where a border is near.
 */
#include "engines/geometry/search/sectors.h"

#include <cmath>
#include <numbers>

#include "engines/geometry/search/metric.h"

namespace geometry {
namespace {

constexpr double fullTurn = 2 * std::numbers::pi;
constexpr double unturnedBelowRadians = 0.0001;
constexpr int slicesPerQuadrant = 512;

/// Grows with the angle from east, by 1 for each quadrant.
double quarterTurnsOf(Point2 offset) {
    const double eastward = offset.x / (std::abs(offset.x) + std::abs(offset.y));
    return offset.y < 0 ? 3 + eastward : 1 - eastward;
}

Point2 offsetAt(double quarterTurns) {
    const double turns = std::fmod(quarterTurns + 4, 4);
    const double eastward = turns <= 2 ? 1 - turns : turns - 3;
    const double northward = 1 - std::abs(eastward);
    return {eastward, turns <= 2 ? northward : -northward};
}

Point2 directionAt(double angle) {
    return {std::cos(angle), std::sin(angle)};
}

}  // namespace

Sectors::Sectors(std::size_t count, double orientationDegrees, double axisMargin)
    : width_(fullTurn / static_cast<double>(count)),
      orientation_(std::fmod(radiansOf(orientationDegrees), width_)),
      axisMargin_(axisMargin) {
    // The remainder keeps the sign of the angle: with 4 sectors, -30 degrees stay -30 here and
    // become 60, which has the same borders.
    if (orientation_ < 0) orientation_ += width_;
    quadrants_ = count == 4 && orientation_ < unturnedBelowRadians;
    if (quadrants_) orientation_ = 0;

    for (std::size_t sector = 0; sector < count; ++sector) {
        const double start = orientation_ + static_cast<double>(sector) * width_;
        outlines_.push_back({directionAt(start + fullTurn / 4), directionAt(start + width_ - fullTurn / 4),
                             directionAt(start + width_ / 2)});
    }
    // The table is filled through byArcTangent(), which takes count() from the outlines, so these
    // must be complete first.
    if (count > 1 && !quadrants_) fillSlices();
}

void Sectors::fillSlices() {
    for (int slice = 0; slice < 4 * slicesPerQuadrant; ++slice) {
        // Probing a quarter slice beyond both ends keeps rounding in byAngle() from landing in a
        // slice with the wrong sector.
        const std::size_t before = byArcTangent(offsetAt((slice - 0.25) / slicesPerQuadrant));
        const std::size_t after = byArcTangent(offsetAt((slice + 1.25) / slicesPerQuadrant));
        slices_.push_back(before == after ? static_cast<std::int32_t>(before) : -1);
    }
}

std::size_t Sectors::byAngle(Point2 offset) const {
    if (std::abs(offset.x) < axisMargin_) {
        offset.x += offset.x > 0 ? axisMargin_ : -axisMargin_;
    } else if (std::abs(offset.y) < axisMargin_) {
        offset.y += offset.y > 0 ? axisMargin_ : -axisMargin_;
    }
    const double turns = quarterTurnsOf(offset);
    // A zero offset gives NaN, and one barely below east may round up to 4. Both fail this test
    // and skip the table.
    if (turns < 4) {
        const std::int32_t sector = slices_[static_cast<std::size_t>(turns * slicesPerQuadrant)];
        if (sector >= 0) return static_cast<std::size_t>(sector);
    }
    return byArcTangent(offset);
}

std::size_t Sectors::byArcTangent(Point2 offset) const {
    double angle = std::atan2(offset.y, offset.x) - orientation_;
    while (angle < 0) angle += fullTurn;
    const double sector = angle / width_;
    // A tiny negative angle plus a full turn can round to the full turn, which gives count() and
    // belongs to sector 0.
    return sector < static_cast<double>(count()) ? static_cast<std::size_t>(sector) : 0;
}

}  // namespace geometry

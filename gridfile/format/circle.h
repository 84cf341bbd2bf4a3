// Directions, which come round at 360 degrees: halfway between 355 and 5 lies 0, not 180.
#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "gridfile/format/units.h"

namespace gridfile {

/// In degrees.
inline constexpr double fullCircle = 360;

/// Values that come round after some length.
struct Circle {
    double length = fullCircle;

    /// The value, moved by whole turns to within half a turn of another.
    double nearest(double value, double other) const { return other + std::remainder(value - other, length); }

    /// How far two values lie apart the short way round. Both lie within one turn.
    double gapBetween(double a, double b) const {
        const double plain = std::abs(a - b);
        return std::min(plain, length - plain);
    }

    /// The value from 0 up to the length.
    double wrapped(double value) const {
        const double within = value - length * std::floor(value / length);
        return within >= length ? 0 : within;
    }

    double radiansOf(double value) const { return value * (2 * std::numbers::pi / length); }
    double ofRadians(double angle) const { return angle * (length / (2 * std::numbers::pi)); }
};

/// Whether values of a kind and range are directions, from 0 to 360 degrees. `slack` is for a range that may be a
/// little wider than that of the data that it stands for.
constexpr bool holdsDirections(GridUnitCode kind, double least, double most, double slack = 0) {
    return kind == GridUnitCode::Degrees && least >= -slack && most <= fullCircle + slack;
}

/// How much wider than that of the data a range may be, in degrees.
inline constexpr double rangeSlack = 0.01;

/// The circle on which values of a kind and range lie, counted in `unit` degrees; none when they can be taken as plain
/// numbers. That holds for directions that all lie within half a circle, too; and for slopes, which must not pass from
/// 0 to 359.
inline std::optional<Circle> circleOf(GridUnitCode kind, double least, double most, double unit = 1) {
    const bool comesRound = holdsDirections(kind, least, most, rangeSlack) && most - least > fullCircle / 2;
    return comesRound ? std::optional(Circle{fullCircle / unit}) : std::nullopt;
}

/// The kind of a grid's values beside those of others: plain degrees from less than half a circle may be directions,
/// which come round only together.
inline GridUnitCode kindBesideOthers(GridUnitCode kind, double least, double most) {
    constexpr GridUnitCode degrees = GridUnitCode::Degrees;
    const bool fits = kind == GridUnitCode::PlainDegrees && holdsDirections(degrees, least, most, rangeSlack);
    return fits && !circleOf(degrees, least, most) ? degrees : kind;
}

/// The direction in degrees of an arrow from its two parts.
inline double directionOf(double sine, double cosine) {
    const Circle circle;
    return circle.wrapped(circle.ofRadians(std::atan2(sine, cosine)));
}

/// The weighted mean of values on a circle: the direction of the sum of their arrows.
class MeanOnCircle {
public:
    explicit MeanOnCircle(Circle circle) : circle_(circle) {}

    void add(double value, double weight = 1) {
        const double angle = circle_.radiansOf(value);
        cosines_ += weight * std::cos(angle);
        sines_ += weight * std::sin(angle);
    }

    /// From 0 up to the circle's length.
    double value() const { return circle_.wrapped(circle_.ofRadians(std::atan2(sines_, cosines_))); }
    /// The length of that sum: next to 0 where the arrows cancel out, and have no mean.
    double strength() const { return std::hypot(sines_, cosines_); }

private:
    Circle circle_;
    double cosines_ = 0;
    double sines_ = 0;
};

}  // namespace gridfile

#pragma once

#include <cmath>
#include <limits>

/// The two questions on which all geometry here is decided, answered exactly for all finite doubles.
///
/// Each is first evaluated in floating point, with a bound on the rounding error after J. R. Shewchuk, "Adaptive
/// precision floating-point arithmetic and fast robust geometric predicates" (1997). Only where that leaves the sign in
/// doubt, overflow and underflow included, is it evaluated again in whole numbers.
namespace geometry {

/// A place in the plane; y points upwards.
struct Point2 {
    double x;
    double y;

    friend bool operator==(const Point2&, const Point2&) = default;
};

inline Point2 operator+(Point2 a, Point2 b) {
    return {a.x + b.x, a.y + b.y};
}

inline Point2 operator-(Point2 a, Point2 b) {
    return {a.x - b.x, a.y - b.y};
}

inline Point2 operator*(double factor, Point2 a) {
    return {factor * a.x, factor * a.y};
}

inline double dot(Point2 a, Point2 b) {
    return a.x * b.x + a.y * b.y;
}

/// Positive when b points to the left of a. Rounded: for measuring, not for deciding.
inline double cross(Point2 a, Point2 b) {
    return a.x * b.y - a.y * b.x;
}

inline double squaredDistance(Point2 a, Point2 b) {
    return dot(a - b, a - b);
}

/// `orientation` and `inCircle` without their shortcut: the same answers, some fifty times slower.
int exactOrientation(Point2 a, Point2 b, Point2 c);
int exactInCircle(Point2 a, Point2 b, Point2 c, Point2 d);

/// 1 when a, b, c turn anticlockwise (c lies left of the line from a to b), -1 when clockwise, 0 when on one line.
inline int orientation(Point2 a, Point2 b, Point2 c) {
    constexpr double relativeError = 2 * std::numeric_limits<double>::epsilon();
    constexpr double underflowError = std::numeric_limits<double>::min();
    const double left = (a.x - c.x) * (b.y - c.y);
    const double right = (a.y - c.y) * (b.x - c.x);
    const double determinant = left - right;
    if (std::abs(determinant) > relativeError * (std::abs(left) + std::abs(right)) + underflowError) [[likely]] {
        return determinant > 0 ? 1 : -1;
    }
    return exactOrientation(a, b, c);
}

/// For a, b, c in clockwise order, as the triangles of a mesh are: 1 when d lies inside the circle through them, -1
/// when outside, 0 when on it. The anticlockwise order reverses the sign.
inline int inCircle(Point2 a, Point2 b, Point2 c, Point2 d) {
    // Shewchuk's bound is 5 epsilon times a sum that never exceeds a third of the squared sum of the three lifts.
    constexpr double relativeError = 2 * std::numeric_limits<double>::epsilon();
    constexpr double underflowError = std::numeric_limits<double>::min();
    const Point2 toA = a - d;
    const Point2 toB = b - d;
    const Point2 toC = c - d;
    const double liftA = dot(toA, toA);
    const double liftB = dot(toB, toB);
    const double liftC = dot(toC, toC);
    const double determinant = liftA * cross(toC, toB) + liftB * cross(toA, toC) + liftC * cross(toB, toA);
    const double lifts = liftA + liftB + liftC;
    if (std::abs(determinant) > relativeError * (lifts * lifts) + underflowError) [[likely]] {
        return determinant > 0 ? 1 : -1;
    }
    return exactInCircle(a, b, c, d);
}

}  // namespace geometry

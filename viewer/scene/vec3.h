#pragma once

#include <cmath>
#include <numbers>

namespace viewer {

/// A point or direction: x to the east, y to the north, z up.
struct Vec3 {
    double x = 0;
    double y = 0;
    double z = 0;

    bool operator==(const Vec3&) const = default;
};

inline Vec3 operator+(Vec3 a, Vec3 b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}
inline Vec3 operator-(Vec3 a, Vec3 b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}
inline Vec3 operator*(Vec3 a, double factor) {
    return {a.x * factor, a.y * factor, a.z * factor};
}
inline double dot(Vec3 a, Vec3 b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
inline Vec3 cross(Vec3 a, Vec3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline double length(Vec3 a) {
    return std::sqrt(a.x * a.x + a.y * a.y + a.z * a.z);
}
/// The vector of length 1 in the same direction; the zero vector stays as it is.
inline Vec3 normalised(Vec3 a) {
    const double size = length(a);
    return size > 0 ? a * (1 / size) : a;
}

constexpr double toRadians(double degrees) {
    return degrees * (std::numbers::pi / 180);
}
constexpr double toDegrees(double radians) {
    return radians * (180 / std::numbers::pi);
}

}  // namespace viewer

/*
 * Makes point sets for tests and combines them. Some functions generate points; the others take a
 * set by value and return it changed, so that calls can be nested. Random steps use fixed seeds,
 * which lets a failing set be built again.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>
#include <vector>

#include "engines/geometry/predicates.h"

namespace geometry::samples {

using Points = std::vector<Point2>;

/// Uniform over the unit square.
inline Points scattered(int count, unsigned seed = 1) {
    // The same seed gives the same sequence, so a smaller set is the beginning of a larger one.
    std::mt19937_64 random(seed);
    std::uniform_real_distribution<double> unit;
    Points points(count);
    for (Point2& point : points) point = {unit(random), unit(random)};
    return points;
}

inline Points lattice(int columns, int rows) {
    Points points;
    for (int i = 0; i < columns * rows; ++i) points.push_back({double(i % columns), double(i / columns)});
    return points;
}

/// Circles of radius 1, 2, ... around the origin, clockwise.
inline Points polar(int bearings, int circles = 1) {
    Points points;
    for (int i = 0; i < bearings * circles; ++i) {
        // Sine for x and cosine for y make each circle start in the north.
        const double angle = 2 * std::numbers::pi * (i % bearings) / bearings;
        points.push_back((1 + i / bearings) * Point2{std::sin(angle), std::cos(angle)});
    }
    return points;
}

inline Points placed(Points points, double scale, Point2 origin = {0, 0}) {
    for (Point2& point : points) point = origin + scale * point;
    return points;
}

inline Points jittered(Points points, double reach) {
    // A seed other than the default keeps the noise independent of scattered points. It is never
    // negative, so points move only up and to the right.
    const Points noise = scattered(int(points.size()), 7);
    for (std::size_t i = 0; i < points.size(); ++i) points[i] = points[i] + reach * noise[i];
    return points;
}

inline Points joined(Points points, const Points& more) {
    points.insert(points.end(), more.begin(), more.end());
    return points;
}

inline Points shuffled(Points points) {
    std::shuffle(points.begin(), points.end(), std::mt19937(3));
    return points;
}

}  // namespace geometry::samples

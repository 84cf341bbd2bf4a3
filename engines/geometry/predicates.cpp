/*
 * Settles both questions in whole numbers, so no rounding can turn a sign. Each function first
 * returns 0 for ties that plain comparisons of coordinates reveal. Otherwise a CommonUnit, built
 * from all points of the question, turns the coordinates into BigIntegers, whose differences enter
 * the same determinant as in the floating-point version; only its sign is returned.
 */
#include "engines/geometry/predicates.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <initializer_list>

#include "engines/geometry/big_integer.h"

namespace geometry {
namespace {

/// A finite double as mantissa × 2^exponent, up to a power of two that is the same for all.
struct Binary {
    std::int64_t mantissa;
    int exponent;
};

Binary decompose(double value) {
    constexpr int fractionBits = std::numeric_limits<double>::digits - 1;
    constexpr std::int64_t hiddenBit = std::int64_t{1} << fractionBits;
    const auto bits = std::bit_cast<std::int64_t>(std::abs(value));
    const int exponent = static_cast<int>(bits >> fractionBits);
    const std::int64_t fraction = bits & (hiddenBit - 1);
    // Subnormals have a zero exponent field and no hidden bit, but share the scale of field 1,
    // hence the raised exponent below. 1.0 gives the mantissa 2^52 and the exponent 1023.
    const std::int64_t magnitude = exponent == 0 ? fraction : fraction | hiddenBit;
    return {value < 0 ? -magnitude : magnitude, std::max(exponent, 1)};
}

struct ExactVector {
    BigInteger x;
    BigInteger y;
};

/// A unit of length in which the coordinates of some points are all whole numbers.
class CommonUnit {
public:
    CommonUnit(std::initializer_list<Point2> points) {
        for (const Point2 point : points) {
            if (point.x != 0) exponent_ = std::min(exponent_, decompose(point.x).exponent);
            if (point.y != 0) exponent_ = std::min(exponent_, decompose(point.y).exponent);
        }
    }

    ExactVector difference(Point2 a, Point2 b) const { return {whole(a.x) - whole(b.x), whole(a.y) - whole(b.y)}; }

private:
    BigInteger whole(double coordinate) const {
        const Binary binary = decompose(coordinate);
        // The shift is not negative for points given to the constructor, since exponent_ is their
        // minimum. Zero was left out of that minimum, so beside 1.0 it would otherwise ask for a
        // shift of 1 - 1023.
        return {binary.mantissa, coordinate == 0 ? 0 : binary.exponent - exponent_};
    }

    int exponent_ = std::numeric_limits<int>::max();
};

BigInteger cross(const ExactVector& a, const ExactVector& b) {
    return a.x * b.y - a.y * b.x;
}

BigInteger lift(const ExactVector& a) {
    return a.x * a.x + a.y * a.y;
}

/// Corners of an upright rectangle, in any order: the tie that every cell of a lattice brings.
bool formRectangle(Point2 a, Point2 b, Point2 c, Point2 d) {
    // One diagonal fixes the other two corners: (0, 0) and (1, 1) demand (0, 1) and (1, 0), in
    // either order.
    const auto areDiagonals = [](Point2 from, Point2 to, Point2 left, Point2 right) {
        const Point2 first{from.x, to.y};
        const Point2 second{to.x, from.y};
        return (left == first && right == second) || (left == second && right == first);
    };
    return areDiagonals(a, b, c, d) || areDiagonals(a, c, b, d) || areDiagonals(a, d, b, c);
}

}  // namespace

int exactOrientation(Point2 a, Point2 b, Point2 c) {
    const bool alongAxis = (a.x == b.x && b.x == c.x) || (a.y == b.y && b.y == c.y);
    if (alongAxis || a == b || b == c || c == a) return 0;
    const CommonUnit unit{a, b, c};
    return cross(unit.difference(a, c), unit.difference(b, c)).sign();
}

int exactInCircle(Point2 a, Point2 b, Point2 c, Point2 d) {
    // The corners of a rectangle share a circle, so the long products can be spared.
    if (formRectangle(a, b, c, d)) return 0;
    const CommonUnit unit{a, b, c, d};
    const ExactVector toA = unit.difference(a, d);
    const ExactVector toB = unit.difference(b, d);
    const ExactVector toC = unit.difference(c, d);
    return (lift(toA) * cross(toC, toB) + lift(toB) * cross(toA, toC) + lift(toC) * cross(toB, toA)).sign();
}

}  // namespace geometry

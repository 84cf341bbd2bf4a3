/*
 * Builds the inputs that the geo tests share: a started library, coordinate systems from short
 * text, and completed map objects. The builders follow one order, InitObject, then the geometry,
 * then CompleteObject, so tests get objects whose derived fields are filled in.
 */
#pragma once

#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "tables/geo/objects/map_object.h"
#include "tables/geo/systems/coordsys_context.h"
#include "tables/tests/sample_tables.h"

namespace tabrix::geo {

/// A test that runs with the library started.
class StartedLibrary : public testing::Test {
    // As a member it lives exactly as long as the fixture, which googletest makes anew for each
    // test.
    LibraryUse library_;
};

/// The system of the values behind "Earth Projection".
inline TbxlCoordSys earth(const std::string& values) {
    return samples::coordSysOf("Earth Projection " + values);
}

/// Metres on a grid of millimetres.
inline CoordSysContext plane() {
    return contextOf(samples::coordSysOf());
}

using Sections = std::vector<std::vector<IntPoint>>;

inline MapObject shapeOf(ObjectType type, const Sections& sections) {
    MapObject object;
    InitObject(object, type);
    // The current section count as index puts each list into a new section.
    for (const auto& points : sections) AppendObjectPoints(object, object.sectionCount(), points);
    CompleteObject(object, false);
    return object;
}

inline MapObject pointOf(std::int32_t x, std::int32_t y) {
    MapObject object;
    InitObject(object, ObjectType::Point);
    object.first = {x, y};
    CompleteObject(object);
    return object;
}

// Four corners without a repeat of the first, so as a polyline it stays open on the left side.
inline std::vector<IntPoint> square(std::int32_t low, std::int32_t high) {
    return {{low, low}, {high, low}, {high, high}, {low, high}};
}

// Found by googletest through the namespace of IntPoint, so it must stay in this one.
inline void PrintTo(const IntPoint& point, std::ostream* out) {
    *out << '(' << point.x << ", " << point.y << ')';
}

// The tolerance applies to x and y separately, not to the distance.
MATCHER_P2(IsNear, expected, tolerance, "") {
    *result_listener << "off by " << arg.x - expected.x << ", " << arg.y - expected.y;
    return std::abs(arg.x - expected.x) <= tolerance && std::abs(arg.y - expected.y) <= tolerance;
}

}  // namespace tabrix::geo

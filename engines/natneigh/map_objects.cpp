/*
 * Fills in the tabrix structures that the engine's tables are written from: a coordinate system,
 * field descriptions, and point, circle and polygon objects. It also rounds numbers for display.
 * The functions keep no state, but a PolygonObject owns the memory its object points into, so it
 * must outlive every use of what get() returns.
 */
#include "engines/natneigh/map_objects.h"

#include <cmath>

#include "engines/geometry/clause_bounds.h"
#include "engines/natneigh/status.h"
#include "platform/numbers.h"
#include "spatial/vkSpatial.h"

namespace natneigh {
namespace {

constexpr std::uint32_t symbolColour = 0xFF50FF;
constexpr std::int16_t symbolSize = 5;
constexpr std::uint32_t solidLine = 2;

constexpr tabrix::TbxlBrush brushOf(Fill fill) {
    return {
        .pattern = static_cast<std::uint32_t>(fill), .foreground = 0xFF8020, .background = 0xFFFFFF, .transparent = 0};
}

}  // namespace

tabrix::TbxlCoordSys coordSysHolding(const std::string& clause, const Box& reach) {
    tabrix::TbxlCoordSys system;
    const bool isParsed = spatial::luCoordString2CoordStruct(withBoundsAround(clause, reach).c_str(), &system) != 0;
    gridfile::require(isParsed, status::badCoordSys, clause);
    return system;
}

tabrix::TbxlFieldInfo namedField(int textNumber, tabrix::FieldType type) {
    return tabrix::makeFieldInfo(spatial::luApiGetString(textNumber), type);
}

double withoutFalseDigits(double value) {
    // Whole numbers are counts or their sums, and all their digits are true.
    if (value == std::trunc(value)) return value;
    // The text of the float ends where its true digits end, and reading it back gives the nearest
    // double: 0.1F widened is 0.10000000149 and becomes 0.1. A whole number must not come this
    // way, as a float holds 24 bits and would turn 16777217 into 16777216.
    return platform::leadingReal(platform::formatExact(static_cast<float>(value)));
}

tabrix::TbxlObject pointObject(Point2 place, Symbol symbol) {
    tabrix::TbxlObject object;
    object.type = tabrix::TbxlObjectType::Point;
    object.point = {{place.x, place.y}, {.vector = {static_cast<std::int16_t>(symbol), symbolColour, symbolSize}}};
    return object;
}

tabrix::TbxlObject circleObject(Point2 centre, double radius, std::uint32_t lineColour) {
    tabrix::TbxlObject object;
    object.type = tabrix::TbxlObjectType::Ellipse;
    object.rectangle = {.rect = {centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius},
                        .pen = {.width = 1, .pattern = solidLine, .thirdWord = 1, .colour = lineColour},
                        .brush = brushOf(Fill::None)};
    return object;
}

// The pointers run from object_ to section_ to corners_, so corners_ must be complete before
// data() is taken, and nothing may be added to it afterwards.
PolygonObject::PolygonObject(std::span<const Point2> corners, Point2 centre, Fill fill) {
    for (const Point2 corner : corners) corners_.push_back({corner.x, corner.y});
    section_ = {static_cast<std::int32_t>(corners_.size()), corners_.data()};
    object_.type = tabrix::TbxlObjectType::Region;
    object_.region = {.sectionCount = 1,
                      .pen = {.width = 1, .pattern = solidLine, .thirdWord = 0, .colour = 0},
                      .brush = brushOf(fill),
                      .centre = {centre.x, centre.y},
                      .sections = &section_};
}

}  // namespace natneigh

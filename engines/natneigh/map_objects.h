// What the engine's tables have in common: their coordinate system, their objects and their numbers.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engines/natneigh/frame.h"
#include "tables/row_writer.h"

namespace natneigh {

/// The system of a clause, with room for objects anywhere in `reach`. Throws status::badCoordSys.
tabrix::TbxlCoordSys coordSysHolding(const std::string& clause, const Box& reach);

/// A field that is named by one of the system's texts.
tabrix::TbxlFieldInfo namedField(int textNumber, tabrix::FieldType type = tabrix::FieldType::Float);

/// A number that came from single-precision values, as a table should show it: 0.1, not 0.10000000149.
double withoutFalseDigits(double value);

enum class Symbol : std::int16_t { Centre = 33, Point = 34 };

tabrix::TbxlObject pointObject(Point2 place, Symbol symbol = Symbol::Point);
tabrix::TbxlObject circleObject(Point2 centre, double radius, std::uint32_t lineColour);

enum class Fill : std::uint32_t { None = 1, Solid = 2 };

/// A region of one polygon with a thin black outline.
class PolygonObject {
public:
    PolygonObject(std::span<const Point2> corners, Point2 centre, Fill fill);
    PolygonObject(const PolygonObject&) = delete;
    PolygonObject& operator=(const PolygonObject&) = delete;

    const tabrix::TbxlObject* get() const { return &object_; }

private:
    std::vector<tabrix::TbxlPoint> corners_;
    tabrix::TbxlSection section_;
    tabrix::TbxlObject object_;
};

}  // namespace natneigh

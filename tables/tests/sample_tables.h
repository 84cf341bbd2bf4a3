// Small tables and objects for the tests of every library that reads or writes tables.
//
//     const std::string path = writePointTable(folder.path("wells.TAB"), {{0, 0, 12.5}, {10, 0, 14}});
//     EXPECT_THAT(rowTexts(path), ElementsAre("12.5", "14"));
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "tables/Tabrix.h"
#include "tables/row_writer.h"

namespace tabrix::samples {

inline constexpr const char* planeClause =
    R"(CoordSys NonEarth Units "m" Bounds (-1000000, -1000000) (1000000, 1000000))";
inline constexpr const char* longLatClause = "CoordSys Earth Projection 1, 104";

inline TbxlCoordSys coordSysOf(const std::string& clause = planeClause) {
    const LibraryUse library;
    TbxlCoordSys system;
    checkResult(TbxlParseCoordSys(clause.c_str(), &system));
    return system;
}

inline TbxlObject pointAt(double x, double y) {
    TbxlObject object;
    object.type = TbxlObjectType::Point;
    object.point = {{x, y}, {.vector = {34, 0, 5}}};
    return object;
}

using Path = std::vector<TbxlPoint>;

inline Path rectangleRing(double xMin, double yMin, double xMax, double yMax) {
    return {{xMin, yMin}, {xMax, yMin}, {xMax, yMax}, {xMin, yMax}};
}

/// A region or a polyline together with the points that its record points at.
class Shape {
public:
    static Shape region(std::vector<Path> rings) { return {TbxlObjectType::Region, std::move(rings)}; }
    static Shape polyline(std::vector<Path> sections) { return {TbxlObjectType::MultiPolyline, std::move(sections)}; }

    /// Valid until the next call, and while the shape lives.
    const TbxlObject* object() const {
        sections_.clear();
        for (const Path& path : paths_) sections_.push_back({static_cast<std::int32_t>(path.size()), path.data()});
        const auto count = static_cast<std::int32_t>(sections_.size());
        const TbxlPen pen{1, 2, 0, 0};
        if (object_.type == TbxlObjectType::Region) {
            object_.region = {count, pen, {2, 0xFFFFFF, 0xFFFFFF, 0}, {1e300, 1e300}, sections_.data()};
        } else {
            object_.multiPolyline = {count, 0, pen, {}, sections_.data()};
        }
        return &object_;
    }

private:
    Shape(TbxlObjectType type, std::vector<Path> paths) : paths_(std::move(paths)) { object_.type = type; }

    std::vector<Path> paths_;
    mutable std::vector<TbxlSection> sections_;
    mutable TbxlObject object_;
};

struct PointRow {
    double x, y, value;
};

/// A table of points with the one Float field "Value". Like the other writers it returns `path`.
inline std::string writePointTable(const std::string& path, const std::vector<PointRow>& rows,
                                   const std::string& clause = planeClause) {
    RowWriter writer(path, {{makeFieldInfo("Value", FieldType::Float)}, coordSysOf(clause)});
    for (const PointRow& row : rows) {
        const TbxlObject point = pointAt(row.x, row.y);
        writer.add({row.value}, &point);
    }
    writer.finish();
    return path;
}

struct ShapeRow {
    Shape shape;
    double value = 0;
    std::string name{};
};

/// A table of regions or polylines with the fields "Value" (Float) and "Name" (Char 40).
inline std::string writeShapeTable(const std::string& path, const std::vector<ShapeRow>& rows,
                                   const std::string& clause = planeClause) {
    RowWriter writer(path, {{makeFieldInfo("Value", FieldType::Float), makeFieldInfo("Name", FieldType::Char, 40)},
                            coordSysOf(clause)});
    for (const ShapeRow& row : rows) writer.add({row.value, row.name}, row.shape.object());
    writer.finish();
    return path;
}

/// A table without objects, from row texts.
inline std::string writePlainTable(const std::string& path, std::vector<TbxlFieldInfo> fields,
                                   const std::vector<std::string>& rows, int kind = nativeKind) {
    RowWriter writer(path, {.fields = std::move(fields), .kind = kind});
    for (const std::string& row : rows) writer.addText(row);
    writer.finish();
    return path;
}

/// All rows of a table as texts.
inline std::vector<std::string> rowTexts(const std::string& path) {
    Table table = Table::open(path);
    std::vector<std::string> rows;
    for (int row = 1; row <= table.rowCount(); ++row) {
        if (table.fetch(row)) rows.push_back(table.rowText());
    }
    return rows;
}

}  // namespace tabrix::samples

#pragma once

#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engines/contour/luContour.h"
#include "tables/row_writer.h"

namespace contour {

using Outline = std::vector<tabrix::TbxlPoint>;

/// A grid's coordinate system; longitude and latitude for a grid that names none.
std::string coordSysOf(const gridfile::GridHeader& grid);

/// Bounds for a table of a grid's cells, when its clause has none and the usual ones cannot hold or resolve them.
std::optional<tabrix::TbxlRect> boundsForCells(const gridfile::GridHeader& grid);

/// Refuses a table that would take the place of the grid's raster table.
void requireOtherTable(const std::string& path, const gridfile::GridHeader& grid);

tabrix::TbxlPen penOf(const ContourLevel& level);
tabrix::TbxlBrush brushOf(const ContourLevel& level);

/// A table of contours being written. Failures are thrown as tabrix::TableError or gridfile::StatusError.
class ContourTable {
public:
    /// Begins the table; `bounds` replace those of the coordinate system.
    ContourTable(const std::string& path, std::vector<tabrix::TbxlFieldInfo> fields, const std::string& coordSys,
                 std::optional<tabrix::TbxlRect> bounds);

    /// From now on a cancel or failure leaves the table with the rows it has, unless an older one stands in its place.
    void keepRows();

    void addPolyline(double value, const Outline& points, const tabrix::TbxlPen& pen, bool smooth);
    /// Appends a region, its outer ring first. Without a centre the table finds one inside it.
    void addRegion(std::initializer_list<tabrix::Cell> cells, std::span<const Outline> rings,
                   const tabrix::TbxlPen& pen, const tabrix::TbxlBrush& brush,
                   std::optional<tabrix::TbxlPoint> centre = std::nullopt);

    void finish() { writer_.finish(); }

private:
    tabrix::LibraryUse library_;
    bool replaces_;
    tabrix::RowWriter writer_;
};

}  // namespace contour

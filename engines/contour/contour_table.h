#pragma once

#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engines/contour/luContour.h"
#include "platform/progress.h"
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

/// A table of contours being written. Unless it is finished it leaves nothing, but after a cancel it stays with the
/// rows so far when no older one stands in its place. Failures are thrown as tabrix::TableError or
/// gridfile::StatusError.
class ContourTable {
public:
    /// Begins the table; `bounds` replace those of the coordinate system. `progress` is that of the work, and outlives
    /// it.
    ContourTable(const std::string& path, std::vector<tabrix::TbxlFieldInfo> fields, const std::string& coordSys,
                 std::optional<tabrix::TbxlRect> bounds, const platform::Progress& progress);
    ~ContourTable();

    void addPolyline(double value, const Outline& points, const tabrix::TbxlPen& pen, bool smooth);
    /// Appends a region, its outer ring first. Without a centre the table finds one inside it.
    void addRegion(std::initializer_list<tabrix::Cell> cells, std::span<const Outline> rings,
                   const tabrix::TbxlPen& pen, const tabrix::TbxlBrush& brush,
                   std::optional<tabrix::TbxlPoint> centre = std::nullopt);

    void finish() { writer_.finish(); }

private:
    tabrix::LibraryUse library_;
    bool replaces_;
    const platform::Progress& progress_;
    tabrix::RowWriter writer_;
};

}  // namespace contour

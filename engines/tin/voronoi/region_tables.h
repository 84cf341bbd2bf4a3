#pragma once

#include <optional>
#include <vector>

#include "engines/geometry/ring.h"
#include "engines/tin/tin_file.h"
#include "engines/tin/voronoi/voronoi.h"
#include "tables/column_update.h"
#include "tables/row_writer.h"

// Where regions go. Failures are thrown as StatusError or TableError.
namespace tin {

/// The region of one vertex, in normalised coordinates.
struct Region {
    int row;  ///< of its point in the point table
    geometry::Point2 site;
    std::vector<geometry::Ring> pieces;  ///< clockwise; none when the vertex has no region
};

/// A new table of regions with the rows of their points. Nothing is left of it without `finish`.
class RegionTable {
public:
    /// Begins the table; `reach` holds all regions to come.
    RegionTable(const VoronoiSettings& settings, const TinFileHeader& header, const geometry::Box& reach);

    void add(const Region& region);
    void finish() { writer_.finish(); }

private:
    tabrix::TableLayout layout(const geometry::Box& reach);

    const TinFileHeader& header_;
    tabrix::LibraryUse library_;
    std::optional<tabrix::Table> pointTable_;
    tabrix::RowWriter writer_;
    tabrix::TbxlObject object_;
    std::vector<tabrix::Cell> cells_;
    std::vector<tabrix::TbxlPoint> points_;
    std::vector<tabrix::TbxlSection> sections_;
};

/// The last column of the point table, which gets all its areas at once. Without `finish` the table stays as it was.
class AreaColumn {
public:
    AreaColumn(const VoronoiSettings& settings, const TinFileHeader& header);

    void add(const Region& region);
    void finish() { column_.finish(); }

private:
    double squaredScale_;
    tabrix::ColumnUpdate column_;
};

}  // namespace tin

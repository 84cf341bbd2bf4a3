#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engines/geometry/ring.h"
#include "engines/tin/tin_file.h"
#include "engines/tin/voronoi/voronoi.h"
#include "platform/progress.h"
#include "tables/access/row_writer.h"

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
    /// `reach` holds all regions to come.
    RegionTable(const VoronoiSettings& settings, const TinFileHeader& header, const geometry::Box& reach);

    void add(const Region& region);
    void finish() { writer_.finish(); }

private:
    tabrix::TableLayout layout(const geometry::Box& reach) const;

    const TinFileHeader& header_;
    tabrix::LibraryUse library_;
    std::optional<tabrix::Table> pointTable_;
    tabrix::RowWriter writer_;
    tabrix::TbxlObject object_;
    std::vector<tabrix::Cell> cells_;
    std::vector<tabrix::TbxlPoint> points_;
    std::vector<tabrix::TbxlSection> sections_;
};

/// The last column of the point table, which stays as it is until all areas are known.
class AreaColumn {
public:
    AreaColumn(const VoronoiSettings& settings, const TinFileHeader& header);

    void add(const Region& region);

    /// Writes the areas. After a cancel, which gives false, or a failure the old values are put back.
    bool finish(platform::Progress& progress);

private:
    struct Change {
        int row;
        double area;
        double oldValue;
    };

    void restore(std::span<const Change> changes);

    double squaredScale_;
    tabrix::Table table_;
    int field_;
    std::vector<Change> changes_;
};

}  // namespace tin

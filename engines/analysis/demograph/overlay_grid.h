#pragma once

#include <span>
#include <vector>

#include "engines/analysis/demograph/overlay_polygon.h"
#include "engines/analysis/demograph/stretch_row.h"
#include "engines/analysis/region_table.h"
#include "engines/geometry/box.h"
#include "gridfile/format/lattice.h"
#include "platform/progress.h"

namespace demograph {

/// The values of a table's regions, spread over cells in memory. The cells' edges start from the south-west corner of
/// all regions; only those that meet the extent are kept. Failures and cancels are thrown.
class OverlayGrid {
public:
    struct Settings {
        int valueColumn;
        geometry::Box extent;
        double cellSize;
        double sliverThreshold;
    };

    /// Whether an extent can have cells of that size.
    static bool hasRoomFor(const geometry::Box& extent, double cellSize);

    /// Spreads the values. It reads the table twice, while the progress runs from 0 to `endPercent`.
    OverlayGrid(analysis::RegionTable& regions, const Settings& settings, platform::Progress& progress,
                double endPercent);

    /// The centres of the cells. A single column or row has a null one added in the east or north.
    const gridfile::Lattice& lattice() const { return lattice_; }
    /// The rows of cells, from the north.
    std::span<const StretchRow> rows() const { return rows_; }

    /// Makes the cells whose centres lie in a region null, and returns the sum of the values that they had.
    double take(std::span<const geometry::Ring> region);

private:
    struct Run {
        int row;
        int first;
        int end;
    };

    /// The cells of a polygon.
    struct Marks {
        double count = 0;
        /// Those of them that meet the extent.
        std::vector<Run> runs;
    };

    void placeWindow(const geometry::Box& regions, const Settings& settings);
    void spread(const OverlayPolygon& polygon, double value, platform::Progress& progress);
    Marks marksOf(const OverlayPolygon& polygon, platform::Progress& progress) const;
    void markInside(std::span<const geometry::Ring> rings, double northward, Marks& marks,
                    platform::Progress& progress) const;
    void mark(double row, double first, double end, Marks& marks) const;

    gridfile::Lattice lattice_;
    /// The part of the lattice that meets the extent.
    gridfile::CellBlock window_;
    std::vector<StretchRow> rows_;
};

}  // namespace demograph

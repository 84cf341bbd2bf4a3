#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "gridfile/format/lattice.h"
#include "platform/door.h"
#include "tables/geo/records.h"

namespace spatial LU_DOOR {

using gridfile::Lattice;

using Point = tabrix::TbxlPoint;
using Ring = std::vector<Point>;
using Rings = std::vector<Ring>;

/// Copies the rings of a region object, each with its first point repeated at its end (tables store rings without
/// it). Any other kind of object has no rings.
Rings regionRings(const tabrix::TbxlObject& object);

/// The columns `first` to `end - 1` of one row.
struct CellRun {
    std::int64_t first = 0;
    std::int64_t end = 0;
};

/// Finds the nodes inside a region, row by row from the north, in O(vertices + rows).
///
///     for (RegionScan scan(rings, lattice); scan.next();)
///         for (const CellRun run : scan.runs()) fill(scan.row(), run.first, run.end);
///
/// A node on an edge (within a millionth of a cell) belongs to the region on its east or north side only, so
/// adjoining regions share no node and leave none out. Rings may come with or without their closing point.
class RegionScan {
public:
    enum class Reach {
        WithinGrid,  ///< only the lattice's own rows and columns
        BeyondGrid,  ///< the lattice continued in all directions: rows and columns may be negative or too large
    };

    enum class Rule {
        EvenOdd,  ///< a ring within a ring is a hole
        NonZero,  ///< inside is all that the rings wind around, however often
    };

    RegionScan(const Rings& rings, const Lattice& lattice, Reach reach = Reach::WithinGrid, Rule rule = Rule::EvenOdd);

    /// Moves to the next row that has nodes inside; false when there is none.
    bool next();

    std::int64_t row() const { return row_; }
    /// The row's runs of nodes inside: never empty, ordered from west to east, and not overlapping.
    std::span<const CellRun> runs() const { return runs_; }
    /// The share of the region's rows that lies behind, 0 to 1.
    double fractionDone() const;

private:
    /// An edge in cell units, x counted from the western and y from the southern node.
    struct Edge {
        Point south;
        Point north;
        std::int64_t firstRow;
        std::int64_t lastRow;
        int winding;  ///< 1 when its ring runs northwards along it, else -1
    };

    struct Crossing {
        std::int64_t column;
        int winding;
    };

    void addEdge(Point from, Point to);
    void findRuns();

    Rule rule_;
    int rows_;
    CellRun columnLimits_;
    CellRun rowLimits_;
    std::vector<Edge> edges_;  ///< by first row
    std::size_t nextEdge_ = 0;
    std::vector<Edge> active_;
    std::vector<Crossing> crossings_;
    std::vector<CellRun> runs_;
    std::int64_t row_ = 0;
    std::int64_t lastRow_ = 0;
};

}  // namespace spatial

// Coordinate systems between their two forms, the clause and the table library's record. Each function starts the
// table library for itself.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "gridfile/format/clause_bounds.h"
#include "gridfile/format/grid_header.h"
#include "spatial/coordinates/shapes.h"
#include "tables/geo/systems.h"

namespace spatial {

using tabrix::TbxlCoordSys;

/// Parses a clause; nothing for a text that names no system. A NonEarth clause without Bounds gets wide ones.
std::optional<TbxlCoordSys> parseClause(std::string_view clause);
/// The same, but it throws status::badCoordSys for such a text.
TbxlCoordSys systemOf(std::string_view clause);

/// The clause of a system, in at most 255 bytes; without Bounds unless the system is NonEarth.
std::string clauseOf(const TbxlCoordSys& system);

using gridfile::hasBounds;
using gridfile::withoutBounds;
std::string withBounds(std::string_view clause, const tabrix::TbxlRect& bounds);

/// Whether two clauses name one system, Bounds aside. False when one cannot be parsed, unless they are the same text.
bool isSameSystem(std::string_view firstClause, std::string_view secondClause);

/// The host's number for the unit of the coordinates.
int unitsOf(const TbxlCoordSys& system);

/// Takes points and shapes from one system to another.
class Reprojection {
public:
    /// Throws a TableError when there is no way from one to the other.
    Reprojection(const TbxlCoordSys& from, const TbxlCoordSys& to);

    /// Converts points in place; those that cannot be converted become NaN. Any thread may call it.
    void convertEach(std::span<Point> points) const { transform_.convertEach(points); }
    /// Converts points in place, and throws a TableError at the first that cannot be converted.
    void convertAll(std::span<Point> points) const;
    /// Converts lines or closed rings for a grid, and leaves out what has no place in its system; that may be all.
    /// Straight edges bend, so they are first cut into pieces of at most a hundredth of the whole shape's extent,
    /// though not much shorter than a tenth of a cell of the grid in the other system. A line in degrees that jumps at
    /// the date line goes on the shorter way, as a ship's track does.
    void convertShape(Rings& parts, const gridfile::GridHeader& grid, bool isLine) const;

private:
    double longestPiece(const Extent& shape, double cellSize) const;

    TbxlCoordSys from_;
    TbxlCoordSys to_;
    tabrix::geo::CoordTransform transform_;
};

}  // namespace spatial

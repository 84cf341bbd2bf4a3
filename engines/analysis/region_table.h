#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engines/geometry/ring.h"
#include "tables/Tabrix.h"

namespace analysis {

/// The clause of a table's coordinate system. Throws for a table that holds no objects.
std::string clauseOfTable(const tabrix::Table& table);

/// A table opened for reading, whose regions are delivered in a given coordinate system. Failures are thrown.
///
///     RegionTable regions(path, grid.coordSys);
///     for (int row = 1; row <= regions.table().rowCount(); ++row) use(regions.readRings(row));
class RegionTable {
public:
    RegionTable(const std::string& path, const std::string& clause);

    /// The open table, whose current row is that of the last readRings.
    const tabrix::Table& table() const { return table_; }
    const tabrix::TbxlCoordSys& system() const { return system_; }

    /// The rings of a row's region; none for a deleted row and for any object but a region.
    std::vector<geometry::Ring> readRings(int row);

    /// The number that a field of the current row is or begins with, else 0, also for a missing one.
    double numberIn(int column) const;

private:
    tabrix::Table table_;
    tabrix::TbxlCoordSys system_;
    /// The table's own system, when it is another one.
    std::optional<tabrix::TbxlCoordSys> source_;
    bool holdsObjects_;
};

}  // namespace analysis

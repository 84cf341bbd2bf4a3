// The work of the polygon overlay on the host's tables. Whatever stops it has been told to the user, or is thrown.
#pragma once

#include <optional>
#include <string>

namespace gridman {

/// Tables and columns by their names in the host.
struct OverlayJob {
    std::string updateTable;
    std::string updateColumn;
    bool addsColumn = false;
    std::string dataTable;
    std::string dataColumn;
    double cellSize = 0;  ///< in the update table's unit
    bool makesProblemTable = false;
    bool fillsOwnCopy = false;  ///< the update table was made for this, so the user is not asked before it changes
};

/// How many polygons of the data table are too small or too thin for the cell size.
std::optional<int> countProblemRegions(const OverlayJob& job);

/// Fills the update column and shows the table, which the host has closed meanwhile and always opens again. An existing
/// column is replaced only after the user has agreed to it by its name. False when it was not filled; a new one is then
/// taken away.
bool runOverlay(const OverlayJob& job);

/// Does the same in a copy of the update table, which lies beside it in that coordinate system. Unless the column was
/// filled, no copy stays.
bool runOverlayOnCopy(OverlayJob job, const std::string& coordSys);

}  // namespace gridman

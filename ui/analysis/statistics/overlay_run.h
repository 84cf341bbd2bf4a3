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
};

/// How many polygons of the data table are too small or too thin for the cell size.
std::optional<int> countProblemRegions(const OverlayJob& job);

enum class OverlayEnd {
    Over,     ///< done, failed or given up
    Refused,  ///< nothing has changed, and another choice may succeed
};

/// Fills the update column and shows the table, which the host has closed meanwhile and always opens again. A new
/// column that could not be filled is taken away.
OverlayEnd runOverlay(const OverlayJob& job);

}  // namespace gridman

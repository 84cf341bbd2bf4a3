#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "gridfile/grid_creation.h"
#include "platform/door.h"
#include "spatial/text_numbers.h"

namespace spatial LU_DOOR {

/// The metadata that tells how a grid was made, in the order of adding. Keys are numbers of the system's texts.
///
///     GridHistory("Grid Resize", {source.tablePath}).addReal(text::CellSizeKey, cellSize).signInto(grid);
class GridHistory {
public:
    GridHistory() = default;
    /// Begins with the method and the files that it read.
    GridHistory(std::string_view method, const std::vector<std::string>& sources);

    GridHistory& add(text::Number key, std::string_view value);
    /// Adds a value under a key that is none of the system's texts.
    GridHistory& add(std::string key, std::string_view value);
    /// Adds a value that is one of the system's texts.
    GridHistory& addText(text::Number key, int value);
    /// Adds a number, written as "%g".
    GridHistory& addReal(text::Number key, double value);
    GridHistory& addCount(text::Number key, int value);
    /// Adds the table and the column that points came from, as the header of a file of points or triangles names them.
    template <class Header>
    GridHistory& addSource(const Header& points, text::Number columnKey = text::ZColumnKey) {
        return add(text::SourceFileKey, points.sourceTable).add(columnKey, points.valueColumn);
    }

    /// Adds by how much the values that a grid takes over from others may be off.
    GridHistory& addRoundingOf(const std::vector<const gridfile::GridHeader*>& sources);

    /// Hands all to the grid, followed by the time and the user's name.
    void signInto(gridfile::GridCreation& grid) const;

private:
    std::vector<std::pair<std::string, std::string>> entries_;
};

}  // namespace spatial

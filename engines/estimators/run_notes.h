#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "gridfile/grid_creation.h"
#include "spatial/point_file.h"
#include "spatial/text_numbers.h"

namespace estimators {

/// The metadata that tells how a grid was made, in the order of adding. Keys are numbers of the system's texts.
class RunNotes {
public:
    using Text = spatial::text::Number;

    RunNotes& add(Text key, std::string_view value);
    /// A value that is one of the system's texts.
    RunNotes& addText(Text key, Text value);
    /// Written as "%g".
    RunNotes& addReal(Text key, double value);
    RunNotes& addCount(Text key, int value);
    /// The table and the column that the points came from.
    RunNotes& addSource(const spatial::PointFileHeader& points, Text columnKey = spatial::text::ZColumnKey);

    /// Hands all to the grid, followed by the time and the user's name.
    void signInto(gridfile::GridCreation& grid) const;

private:
    std::vector<std::pair<Text, std::string>> entries_;
};

}  // namespace estimators

#pragma once

#include <span>
#include <vector>

#include "platform/door.h"

namespace spatial LU_DOOR {

/// The horizon of every cell in one quadrant around an eye, row by row away from it.
///
/// The model is that of the radial sweep (M. van Kreveld, "Variations on sweep algorithms", 1996): a cell is a square
/// with one gradient as seen from the eye, and a cell's horizon is the largest gradient among the cells that the ray to
/// its centre crosses before it. A ray that passes exactly through corners counts as passing on the more open side of
/// them, so a diagonal wall has no leaks. Instead of turning a ray over sorted events this class keeps the horizon of
/// the rows behind it as a step function of the direction. The result is exactly the same, and rows are wanted in the
/// order of the file. A row costs its cells plus the steps: one to four a cell on hills, some tens on a wide tilted
/// plane seen from just above it.
class HorizonSweep {
public:
    /// Takes the next row, the eye's own first. Cell 0 of a row lies in the eye's column; all rows are equally long.
    /// A NaN gradient hides nothing. A cell with nothing before it gets the horizon minus infinity.
    void advance(std::span<const double> gradients, std::span<double> horizons);

private:
    /// The horizon is `gradient` from the end of the step before up to the direction `end`. A direction is columns per
    /// row: a quotient of small whole numbers, so equal directions are equal doubles.
    struct Step {
        double end;
        double gradient;
    };
    using Skyline = std::vector<Step>;

    void measureRow(std::span<const double> gradients);
    void findHorizons(std::span<double> horizons);
    void outlineRow();
    void mergeRow(double lastDirection);

    int row_ = 0;
    Skyline skyline_;  ///< of the rows taken so far
    Skyline rowOutline_;
    Skyline merged_;
    std::vector<double> gradients_;
    std::vector<double> starts_;  ///< the directions of each cell's first corner, centre and last corner
    std::vector<double> centres_;
    std::vector<double> ends_;
    std::vector<int> window_;
};

}  // namespace spatial

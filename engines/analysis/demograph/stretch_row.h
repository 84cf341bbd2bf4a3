#pragma once

#include <span>
#include <vector>

namespace demograph {

/// A row of cells kept as stretches of one value, so that time and memory follow the number of stretches. Cells outside
/// all of them are null.
class StretchRow {
public:
    /// The cells `first` to `end` - 1.
    struct Stretch {
        int first;
        int end;
        double value;
    };

    /// The stretches, from west to east.
    std::span<const Stretch> stretches() const { return stretches_; }

    /// Makes the cells null and returns the sum of the values that they had.
    double take(int first, int end);
    /// Adds a stretch, whose cells must be null so far.
    void put(const Stretch& stretch);

private:
    std::vector<Stretch>::iterator firstEndingBehind(int cell);

    std::vector<Stretch> stretches_;
};

}  // namespace demograph

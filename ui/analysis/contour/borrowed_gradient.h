#pragma once

#include <algorithm>
#include <vector>

#include "gridfile/format/grid_header.h"

namespace gridman {

/// While this lives a continuous grid's gradient may be changed at will. Afterwards the record is as it was, and has
/// nothing more to save than before.
class BorrowedGradient {
public:
    explicit BorrowedGradient(gridfile::GridHeader& grid)
        : grid_(grid), stops_(currentStops()), flags_(grid.flags), dirty_(grid.dirty) {}

    ~BorrowedGradient() {
        std::ranges::copy(stops_, grid_.surface->inflections);
        grid_.surface->inflectionCount = static_cast<std::uint16_t>(stops_.size());
        grid_.flags = flags_;
        grid_.dirty = dirty_;
    }

    BorrowedGradient(const BorrowedGradient&) = delete;
    BorrowedGradient& operator=(const BorrowedGradient&) = delete;

    std::vector<gridfile::ColourInflection> currentStops() const {
        const auto stops = grid_.surface->stops();
        return {stops.begin(), stops.end()};
    }

private:
    gridfile::GridHeader& grid_;
    const std::vector<gridfile::ColourInflection> stops_;
    const std::uint8_t flags_;
    const std::uint8_t dirty_;
};

}  // namespace gridman

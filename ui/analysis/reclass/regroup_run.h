#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "gridfile/format/grid_header.h"
#include "platform/door.h"

namespace gridman LU_DOOR {

enum class RunOutcome;

/// The classes of a regrouped grid, in the order of their numbers.
struct RegroupPlan {
    struct NewClass {
        std::string text;
        std::uint32_t colour;                       ///< 0x00BBGGRR
        std::vector<std::uint16_t> originals = {};  ///< the numbers of the classes that go into it
    };

    std::vector<NewClass> classes;
    gridfile::StorageKind storage = gridfile::StorageKind::Classes16;
};

/// Writes a classified grid anew, under the progress window. A cell whose class goes into no new one becomes null.
/// After a failure or a cancel nothing is left of the new grid.
RunOutcome runRegrouping(const gridfile::GridHeader& source, const RegroupPlan& plan, const std::string& table);

}  // namespace gridman

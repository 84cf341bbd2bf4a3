#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "gridfile/grid_creation.h"
#include "platform/progress.h"
#include "spatial/region_scan.h"

namespace spatial {

/// Fills runs of cells of a grid being made, later ones over earlier ones. A write for each short run would cost far
/// more than its cells, so up to two million wait, and are then written in whole bands of rows on all cores.
class RunPainter {
public:
    RunPainter(gridfile::GridCreation& grid, platform::Progress& progress);

    /// Fills a run with `cell`: a value, a class number or null. A cancel shows in the progress.
    void paint(int row, CellRun run, float cell);
    /// Writes what still waits, as the present stage of the progress. False after a cancel.
    [[nodiscard]] bool finish() { return write(progress_); }

private:
    struct Run {
        std::uint16_t first;
        std::uint16_t end;
        float cell;
    };

    bool write(platform::Progress& progress);

    gridfile::GridCreation& grid_;
    platform::Progress& progress_;
    std::vector<std::vector<Run>> runsOfRow_;
    std::size_t waiting_ = 0;
    bool isBlank_ = true;
};

}  // namespace spatial

#include "ui/frame/session/closed_grid.h"

#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_table.h"

namespace gridman {

ClosedGrid::ClosedGrid(const GridHeader& grid)
    : row_(openGrids().rowOf(&grid)),
      gridCount_(openGrids().count()),
      wasCurrent_(&grid == CurrentGrid()),
      wasActive_(row_ >= 0 && openGrids().box(row_, GridBox::Active).isTicked) {
    for (const std::string& path : rasterTablesOf(grid)) {
        const std::optional<int> number = findHostTable(path);
        if (!number) continue;
        if (!session_) session_.emplace(HostDispatch);
        session_->closeTable(HostTable(*number).text(TableInfo::Name));
    }
}

ClosedGrid::~ClosedGrid() {
    if (!session_) return;
    session_.reset();
    // Opened again, it is listed last, and the next command would hit a neighbour.
    if (row_ < 0 || openGrids().count() != gridCount_) return;
    openGrids().move(gridCount_ - 1, row_);
    openGrids().setTicked(row_, GridBox::Active, wasActive_);
    if (wasCurrent_) openGrids().setCurrent(row_);
}

}  // namespace gridman

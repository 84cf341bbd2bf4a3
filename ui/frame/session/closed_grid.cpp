#include "ui/frame/session/closed_grid.h"

#include "platform/path.h"
#include "ui/frame/host/host_dispatch.h"

namespace gridman {

ClosedGrid::ClosedGrid(const GridHeader& grid)
    : row_(openGrids().rowOf(&grid)), gridCount_(openGrids().count()), wasCurrent_(&grid == CurrentGrid()) {
    for (const std::string& path : rasterTablesOf(grid)) {
        const std::optional<int> number = findHostTable(path);
        if (!number) continue;
        tables_.push_back({path, MapPlace(path)});
        HostTable(HostTable(*number).text(TableInfo::Name)).close();
    }
}

ClosedGrid::~ClosedGrid() {
    const bool wasOpen = !tables_.empty();
    // Backwards, since each place was noted when the tables before had left the maps.
    while (!tables_.empty()) {
        try {
            reopenLast();
        } catch (const platform::DispatchError&) {
            continue;
        }
    }
    // Opened again, it is listed last, and the next command would hit a neighbour.
    if (!wasOpen || row_ < 0 || openGrids().count() != gridCount_) return;
    openGrids().move(gridCount_ - 1, row_);
    if (wasCurrent_) openGrids().setCurrent(row_);
}

void ClosedGrid::reopenLast() {
    const Table table = std::move(tables_.back());
    tables_.pop_back();
    if (!platform::fileExists(platform::resolvePath(table.path))) return;
    HostDispatch.openTable(table.path);
    table.place.putBack();
}

}  // namespace gridman

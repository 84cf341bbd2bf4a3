// Each workload draws the 30 pictures of one second's panning and zooming: below a second, the map is fluid.
#include "desk/data/table_list.h"
#include "desk/map/map_picture.h"
#include "gridfile/tests/test_grids.h"
#include "harness/workload.h"
#include "platform/ui/app.h"
#include "tables/tests/sample_tables.h"

namespace desk {
namespace {

constexpr int picturesPerSecond = 30;
constexpr QSize windowSize{1600, 1000};

void measureFlight(const harness::Run& run, const std::string& path) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    platform::ui::ensureApplication();
    keepPictureMemory();
    const tabrix::LibraryUse library;
    TableList tables;
    Map map(tables.open(path));
    map.setWindowSize(windowSize);
    run.measure(
        [&] {
            double sum = 0;
            for (int picture = 0; picture < picturesPerSecond; ++picture) {
                map.pan({7, -4});
                map.zoom(1.06, {700, 450});
                sum += qGray(drawMap(map, map.viewport()).image.pixel(800, 500));
            }
            return sum;
        },
        [&] { map.showAll(); });
}

const harness::Workload grid("map-grid", {"10k"}, "200", [](harness::Run& run) {
    const auto side = static_cast<int>(run.size());
    const auto lattice = gridfile::Lattice::fromCorner(0, 0, harness::benchExtent / side, side, side);
    measureFlight(run, testgrids::makeGrid(run.folder().path("dem.tab"), lattice, run.heights()));
});

const harness::Workload points("map-points", {"1m"}, "2k", [](harness::Run& run) {
    std::vector<tabrix::samples::PointRow> rows;
    for (const auto [x, y, z] : run.points()) rows.push_back({x, y, z});
    measureFlight(run, tabrix::samples::writePointTable(run.folder().path("points.tab"), rows));
});

}  // namespace
}  // namespace desk

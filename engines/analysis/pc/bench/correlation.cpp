// The correlation matrix of six grids of SIZE x SIZE cells, from their files to the finished table.
#include "engines/analysis/pc/luPC.h"
#include "engines/analysis/tests/shifted_heights.h"
#include "tables/Tabrix.h"

namespace pc {
namespace {

const harness::Workload correlation("correlation", {"4000"}, "200", [](harness::Run& run) {
    const analysis::ShiftedHeights input(run);
    int round = 0;
    run.measure([&] {
        const std::string path = run.folder().path("matrix" + std::to_string(++round) + ".tab");
        gridfile::throwIfFailed(
            luCorrelationGRD(input.count, input.grids(), nullptr, path.c_str(), 0, 0, 100, nullptr));
        tabrix::Table table = tabrix::Table::open(path);
        return table.fetch(1) ? table.number(3).value_or(0) : 0;
    });
});

}  // namespace
}  // namespace pc

// The outlines of the cells of odd class among SIZE x SIZE, with their lines and single cells, in memory.
#include <stdexcept>

#include "engines/analysis/tests/height_bands.h"
#include "engines/analysis/vectorize/Vectorize.h"

namespace vectorize {
namespace {

const harness::Workload outlines("outlines", {"4000"}, "200", [](harness::Run& run) {
    const int side = int(run.size());
    const std::vector<std::uint16_t> classes = analysis::heightBands(run);
    std::vector<std::uint8_t> odd((classes.size() + 7) / 8);
    for (int row = 0; row < side; ++row)
        for (int column = 0; column < side; ++column)
            estimators::SetCellBit(odd, side, row, column, classes[std::size_t(row) * side + column] % 2 == 1);

    std::vector<std::uint8_t> raster;
    const auto countOutlines = [&] {
        std::int32_t *x = nullptr, *y = nullptr, count = 0;
        if (Vectorize(side, side, raster.data(), WithLines, x, y, count) != 0) throw std::runtime_error("No outlines");
        const auto found = 1 + std::count(x, x + count, separator);
        delete_xy_bounds(x, y);
        return double(found);
    };
    run.measure(countOutlines, [&] { raster = odd; });
});

}  // namespace
}  // namespace vectorize

// Spots of at most 10 cells recoloured in a grid of SIZE x SIZE, from its file to the finished result.
#include "engines/analysis/classfilter/luClassFilter.h"
#include "engines/analysis/tests/height_bands.h"
#include "gridfile/tests/test_grids.h"
#include "platform/path.h"

namespace classfilter {
namespace {

// The classified grid is built before the measuring starts, so the measured work is opening it,
// filtering it and writing the result.
const harness::Workload spots("spots", {"4000"}, "200", [](harness::Run& run) {
    const int side = int(run.size());
    gridfile::GridCreation bands({run.folder().path("bands.tab"), testgrids::planeInMetres,
                                  gridfile::Lattice::fromCorner(0, 0, harness::benchExtent / side, side, side),
                                  gridfile::GridType::Classified, gridfile::StorageKind::Classes8});
    for (int band = 1; band <= analysis::bandCount; ++band) bands.addClass(std::to_string(band), {});
    // The rows hold class numbers, so the classes 1 to bandCount are added first.
    bands.writeRows(0, analysis::heightBands(run));
    bands.finish();

    int round = 0;
    run.measure([&] {
        // A new name for each round, filtered1.tab and then filtered2.tab, so no round has to
        // replace the result of another. The buffer must be writable, as the filter may write the
        // table's name back into it.
        std::string output = run.folder().path("filtered" + std::to_string(++round) + ".tab");
        const ClassFilterParams parameters{.area = 10, .level = 0};
        gridfile::throwIfFailed(ApplyFilter(bands.tablePath().c_str(), output.data(), &parameters, nullptr));
        return double(platform::fileSize(platform::replaceExtension(output, ".grc")).value());
    });
});

}  // namespace
}  // namespace classfilter

#include <string>
#include <vector>

#include "gridfile/format/status.h"
#include "harness/workload.h"
#include "import/luImp.h"
#include "platform/file.h"
#include "platform/numbers.h"
#include "platform/parallel.h"
#include "platform/path.h"

namespace {

/// Heights with two decimals, a row to a line.
std::string asciiGridOf(const std::vector<float>& heights, std::size_t side) {
    const std::string nodes = std::to_string(side);
    std::string text = "ncols " + nodes + "\nnrows " + nodes + "\nxllcorner 0\nyllcorner 0\ncellsize 25\n";
    for (std::size_t i = 0; i < heights.size(); ++i) {
        text += platform::formatFixed(heights[i], 2) + (i % side == side - 1 ? '\n' : ' ');
    }
    return text;
}

/// From the text file to the finished grid, on one core. The check value is the file's size in MB.
const harness::Workload asciiImport("import-ascii", {"4000"}, "200", [](harness::Run& run) {
    const std::string input = run.folder().write("terrain.txt", asciiGridOf(run.heights(), run.size()));
    const double megabytes = static_cast<double>(platform::fileSize(input).value()) / 1e6;
    const platform::WorkerLimit oneCore(1);
    run.measure(
        [&] {
            using namespace gridimport;
            gridfile::throwIfFailed(luImportVarA(importMode, nullptr, input.c_str(), "", nullptr, nullptr), input);
            return megabytes;
        },
        [&] {
            platform::removeFile(run.folder().path("terrain.grd"));
            platform::removeFile(run.folder().path("terrain.tab"));
        });
});

}  // namespace

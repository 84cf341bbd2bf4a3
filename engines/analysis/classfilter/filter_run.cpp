// The filter from an open grid to the finished one.
#include <algorithm>
#include <cstring>
#include <optional>
#include <string>

#include "engines/analysis/classfilter/luClassFilter.h"
#include "engines/analysis/classfilter/spot_filter.h"
#include "gridfile/grid_creation.h"
#include "gridfile/input_guard.h"
#include "gridfile/open_grid.h"
#include "platform/numbers.h"
#include "platform/parallel.h"
#include "spatial/operation.h"

namespace classfilter {
namespace {

using gridfile::require;
using platform::Progress;

enum class Stage { Counting, Filtering };
/// Hears that a stage begins, and gives it its reporter.
using Stages = std::function<Progress(Stage)>;

// Writes the map's cells in parallel, each band from its own part of the span, so the workers
// share no rows.
void writeCells(gridfile::GridCreation& output, ClassMap& map, Progress& progress) {
    const std::size_t columns = map.columns();
    const bool done = platform::parallelFor(map.rows(), (1 << 17) / columns, progress, [&](platform::Share band) {
        output.writeRows(int(band.begin), map.cells().subspan(band.begin * columns, (band.end - band.begin) * columns));
    });
    // A cancel throws here, so filterInto does not reach output.finish().
    require(done, status::cancelled);
}

// Does the whole work in a fixed order: check the input, set up the output, read the map, recolour
// it in place, write it, finish. An exception on the way skips the finish.
void filterInto(const std::string& table, const gridfile::GridHeader& input, int area, double level,
                const Stages& begin) {
    require(input.isClassified(), status::wrongGridType, input.gridPath);
    gridfile::GridCreation output({table, input.coordSys, input.lattice(), gridfile::GridType::Classified,
                                   input.storage, "Best Server Filtered Grid"});
    // Both files of the result are compared with those of the input before any cell is written,
    // since the input is still to be read.
    gridfile::refuseToReplace(output.tablePath(), input.tablePath);
    gridfile::refuseToReplace(output.header().finalGridPath, input.gridPath);
    output.copyMeaningOf(input, {});

    Progress progress = begin(Stage::Counting);
    ClassMap map(gridfile::GridReader(input), progress);

    // A new reporter, so the percentages start again from 0: the search takes them to 90, and the
    // writing to 100.
    progress = begin(Stage::Filtering);
    progress.setStage(0, 90);
    SpotFilter(map, area, level, progress).run();
    progress.setStage(90, 100);
    writeCells(output, map, progress);

    const std::string key = R"(\BestServer Filtered Grid)";
    output.addMetadata(key, "");
    output.addMetadata(key + R"(\Maximal Removed Spot (in cells)=)", std::to_string(area));
    output.addMetadata(key + R"(\Uniformity Level (in %)=)", platform::formatFixed(level, 6));
    output.finish();
}

/// Every failure counts as status::filterFailed, and keeps the words that name its file.
LuErrorCode filter(const gridfile::GridHeader* input, char* output, int area, double level, const Stages& stages) {
    return spatial::runOperation(status::filterFailed, [&] {
        try {
            const std::string table = spatial::tablePathOf(output);
            filterInto(table, spatial::given(input), area, level, stages);
            // The size of the caller's buffer is unknown, so the name is copied only if it is
            // exactly as long as the one given: result.grc can become result.tab. The terminating
            // zero stays where it is.
            if (table.size() == std::strlen(output)) std::ranges::copy(table, output);
        } catch (const std::runtime_error& error) {
            const gridfile::LuErrorCode code = gridfile::statusOfCurrentException();
            // A cancel is returned as a plain code and not thrown on with a text, unlike the
            // failures below.
            if (code == status::cancelled) return status::filterCancelled;
            // In this case the result exists, only under another name, so the caller must be able
            // to tell it from a failure.
            const bool isThere = code == status::savedUnderOtherName;
            throw gridfile::StatusError(isThere ? code : status::filterFailed, error.what());
        }
        return status::ok;
    });
}

}  // namespace

LuErrorCode luClassGridFilter(const gridfile::GridHeader* grid, char* output, int area, double level,
                              platform::ProgressCallback progress, platform::ProgressTextCallback progressText) {
    // The text is sent only when the second run of percentages begins; during counting the caller
    // hears numbers alone.
    return filter(grid, output, area, level, [=](Stage stage) {
        if (stage == Stage::Filtering && progressText) progressText("Processing");
        return Progress(progress);
    });
}

LuErrorCode ApplyFilter(const char* input, char* output, const ClassFilterParams* parameters, StageCallback progress) {
    if (!parameters) return gridfile::reported(status::filterFailed);
    // The optional lets the grid be opened inside the guard and still stay open until the filter
    // has returned.
    std::optional<gridfile::OpenGrid> grid;
    if (gridfile::guarded([&] { grid.emplace(spatial::textOf(input)); }) != 0)
        return gridfile::reported(status::inputNotOpened);

    return filter(grid->get(), output, parameters->area, parameters->level, [=](Stage stage) {
        const char* text = stage == Stage::Counting ? "Find Distribution of Classes" : "Filtering Best Server Grid";
        // A callback that returns 0 becomes false here, which cancels. Without a callback the
        // reporter is an empty one.
        return progress ? Progress::calling([=](int percent) { return progress(percent, text) != 0; }) : Progress();
    });
}

}  // namespace classfilter

/*
 * Traces the bands between contour levels into a work file of rings, has luSortRegions make the
 * new table from it, then tidies that table in the host application if one is running.
 * luRegionContour drives these steps; they fail by throwing, and its caller gets a status code.
 * The writer must have finished and closed the work file before the sorting opens it by path, and
 * the file is removed before the host opens the table.
 */
#include <algorithm>

#include "engines/contour/band_file.h"
#include "engines/contour/contour_table.h"
#include "engines/contour/status.h"
#include "platform/file.h"
#include "platform/host_link.h"
#include "platform/path.h"
#include "platform/work_names.h"

namespace contour {
namespace {

constexpr int percentOfTracing = 50;

/// The name of a band file beside the new table. Of a large grid it holds gigabytes, and the folder for temporary files
/// is often a small disk in memory.
class BandFileName {
public:
    explicit BandFileName(const std::string& table)
        : path_(platform::workPathOf(platform::replaceExtension(table, ".bands"))) {
        platform::removeLeftover(path_);
    }
    ~BandFileName() { platform::removeFile(path_); }
    // A copy would remove the file on its own destruction, while the first object still needs it.
    BandFileName(const BandFileName&) = delete;
    BandFileName& operator=(const BandFileName&) = delete;

    const std::string& path() const { return path_; }

private:
    std::string path_;
};

void traceIntoBandFile(const gridfile::GridHeader& grid, std::span<const ContourLevel> records, const std::string& path,
                       ProgressCallback callback) {
    const gridfile::GridReader reader =
        failingAs(status::bandsCannotOpenGrid, [&] { return gridfile::GridReader(grid); });
    const Surface surface = Surface::of(reader);
    const auto [lowest, highest] = std::minmax_element(
        records.begin(), records.end(), [](const ContourLevel& a, const ContourLevel& b) { return a.value < b.value; });
    // Compared as floats, like the surface's own range: the double 0.1 is slightly less than the
    // float 0.1, so without the cast a level of 0.1 would miss a surface that is 0.1 throughout.
    gridfile::require(float(highest->value) >= surface.zmin && float(lowest->value) <= surface.zmax,
                      status::levelsMissGrid);

    const LevelSet levels(records, surface.zmin, surface.zmax, GapRule::Bands);
    const std::size_t count = levels.levels().size();
    gridfile::require(count > 0, status::noRings);
    // Of 20 levels the first ends at 50 / 20 = 2 percent and the last at 50. Of 300 the first
    // would round down to 0, so it is raised to 1. The division relies on the check for a count of
    // zero above.
    const auto percentOf = [&](std::size_t level) { return std::max(1, int((level + 1) * percentOfTracing / count)); };
    platform::Progress progress(callback);
    BandFileWriter file(path, {WorkFrame::around(grid.lattice()), surface.zmin, surface.zmax, std::uint16_t(count)},
                        coordSysOf(grid));
    traceContours(surface, levels, GapRule::Bands, progress,
                  {percentOf, [&](const TracedLevel& level) { file.add(level); }});
    file.finish();
}

/// False when the host refused a step. The table is sound without them, so that is no failure.
bool tidyInHost(const std::string& table) {
    const platform::HostLink host(platform::activeObject(platform::HostLink::applicationName));
    if (!host) return true;

    platform::HostSession session(host);
    std::string alias;
    bool tidied = false;
    try {
        session.hideProgressBars();
        host.openTable(table);
        alias = platform::hostName(host.eval("TableInfo(0,1)"));
        host.run("Select * From " + alias);
        host.run("Objects Snap From Selection");
        host.run("Commit Table " + alias);
        host.run("Pack Table " + alias + " Data Graphic");
        tidied = true;
    } catch (const std::runtime_error&) {
        // The table must still be closed, or the host would refuse its name next time.
    }
    // The close stands before `tidied` so that it is tried after a refused step too. An empty
    // alias means that there is no name to close by.
    return !alias.empty() && host.tryRun("Close Table " + alias) && tidied;
}

}  // namespace

LuErrorCode luRegionContour(const gridfile::GridHeader* grid, const char* table, std::uint16_t count,
                            const ContourLevel* levels, std::int32_t largeObjects, ProgressCallback progress) {
    return spatial::runOperation(status::bandsOutOfMemory, [&] {
        gridfile::require(grid, status::noGrid);
        gridfile::require(grid->isContinuous(), status::bandsNeedContinuousGrid);
        gridfile::require(table && levels && count > 0, status::missingArgument);
        requireOtherTable(table, *grid);
        {
            const BandFileName bandFile = failingAs(status::cannotCreateBandFile, [&] { return BandFileName(table); });
            traceIntoBandFile(*grid, {levels, count}, bandFile.path(), progress);
            gridfile::throwIfFailed(luSortRegions(bandFile.path().c_str(), table, count, levels,
                                                  coordSysOf(*grid).c_str(), std::uint32_t(largeObjects), progress));
        }
        // Without a host the 100 percent is reported as well. After a refused step it is not, yet
        // the operation still succeeds.
        if (tidyInHost(table)) throwIfCancelled(platform::Progress(progress).reportPercent(100));
    });
}

}  // namespace contour

#include "engines/contour/contour_table.h"
#include "engines/contour/contour_tracer.h"
#include "engines/contour/status.h"
#include "engines/contour/work_frame.h"
#include "platform/registry.h"
#include "spatial/vkSpatial.h"

namespace contour {
namespace {

bool wantsSmoothLines() {
    const auto key = platform::RegKey::open(platform::RegRoot::User, platform::lumatraKey);
    return key && (key->number("smooth plines").value_or(0) & 1) != 0;
}

void contourLines(const gridfile::GridHeader& grid, const std::string& path, std::span<const ContourLevel> records,
                  ProgressCallback callback) {
    const gridfile::GridReader reader =
        failingAs(status::linesCannotOpenGrid, [&] { return gridfile::GridReader(grid); });
    const Surface surface = Surface::of(reader);
    const LevelSet levels(records, surface.zmin, surface.zmax, GapRule::Lines);
    const WorkFrame frame = WorkFrame::around(grid.lattice());
    const bool smooth = wantsSmoothLines();
    ContourTable table(
        path, {tabrix::makeFieldInfo(spatial::luApiGetString(spatial::text::ValueField), tabrix::FieldType::Float)},
        coordSysOf(grid), frame.tableBounds());

    // Each level is announced before its work; that of the first includes the one pass over the grid.
    const auto percentOf = [&](std::size_t level) {
        return int((level + 1) * 100 / std::max<std::size_t>(levels.levels().size(), 1));
    };
    platform::Progress progress(callback);
    progress.setStage(percentOf(0), percentOf(0));
    std::vector<TracedLevel> traced;
    try {
        traced = traceContours(surface, levels, GapRule::Lines, progress);
    } catch (const gridfile::StatusError&) {
        if (progress.cancelled()) table.keepRows();
        throw;
    }

    table.keepRows();
    Outline points;
    for (std::size_t index = 0; index < traced.size(); ++index) {
        throwIfCancelled(progress.reportPercent(percentOf(index)));
        const Level& level = traced[index].level;
        const double label = levelLabel(level.value, level.tolerance);
        for (const Line& line : traced[index].lines) {
            points.clear();
            for (const geometry::Point2 point : line) points.push_back(frame.worldPoint(frame.cell * point));
            table.addPolyline(label, points, penOf(records[level.record]), smooth);
            throwIfCancelled(progress.keepAlive());
        }
    }
    table.finish();
}

}  // namespace

LuErrorCode luPlineContour(const gridfile::GridHeader* grid, const char* table, std::uint16_t count,
                           const ContourLevel* levels, ProgressCallback progress) {
    return spatial::runOperation(status::linesOutOfMemory, [&] {
        gridfile::require(grid, status::noGrid);
        gridfile::require(grid->isContinuous(), status::linesNeedContinuousGrid);
        gridfile::require(table && levels && count > 0, status::missingArgument);
        requireOtherTable(table, *grid);
        contourLines(*grid, table, {levels, count}, progress);
    });
}

}  // namespace contour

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
    platform::Progress progress(callback);
    ContourTable table(
        path, {tabrix::makeFieldInfo(spatial::luApiGetString(spatial::text::ValueField), tabrix::FieldType::Float)},
        coordSysOf(grid), frame.tableBounds(), progress);

    Outline points;
    const auto percentOf = [&](std::size_t level) { return int((level + 1) * 100 / levels.levels().size()); };
    const auto addLines = [&](const TracedLevel& traced) {
        const Level& level = traced.level;
        const double label = levelLabel(level.value, level.tolerance);
        for (const Line& line : traced.lines) {
            points.clear();
            for (const geometry::Point2 point : line) points.push_back(frame.worldPoint(frame.cell * point));
            table.addPolyline(label, points, penOf(records[level.record]), smooth);
            throwIfCancelled(progress.keepAlive());
        }
    };
    traceContours(surface, levels, GapRule::Lines, progress, {percentOf, addLines});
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

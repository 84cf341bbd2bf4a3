#include "ui/analysis/inspection/line_info_form.h"

#include "gridfile/format/storage_tolerance.h"
#include "platform/ui/app.h"
#include "ui/analysis/inspection/clicked_object.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/preferences.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using platform::ui::fromAnsi;

constexpr int helpTopic = 1950;

QStringList describe(const GridHeader& grid, const spatial::LineStatsRecord& found) {
    const ReportNumbers number{"Null", gridfile::zeroTolerance(grid)};
    return {
        "Grid file:   \t" + gridFileName(grid),
        "Description: \t" + fromAnsi(grid.description),
        "",
        "Z-units:     \t" + fromAnsi(grid.surface->zUnits),
        "Cell size:   \t" + sizeText(grid.cellSize, grid.coordinateUnit()),
        "",
        "Minimum value:\t" + number(found.minimum),
        "Mean value:   \t" + number(found.mean),
        "Maximum value:\t" + number(found.maximum),
        "Range:        \t" + number(found.range),
        "Percent Null: \t" + number(found.percentNull),
        "",
        "Start value:\t" + number(found.start),
        "Middle value:\t" + number(found.middle),
        "End value:\t" + number(found.end),
        "",
        "Location of minimum point:\t" + number.place(found.minimumX, found.minimumY, grid.coordinateUnit()),
        "",
        "Location of maximum point:\t" + number.place(found.maximumX, found.maximumY, grid.coordinateUnit()),
    };
}

/// Nothing without a continuous grid or a line, and after a failure.
std::optional<QStringList> reportOnClickedLine() {
    GridHeader* grid = CurrentGrid();
    if (!grid || !grid->isContinuous()) return {};
    const std::optional<RegionFile> line =
        clickedObject({"Line", "Polyline"}, "Please select a Line or Polyline object.");
    if (!line || grid != CurrentGrid()) return {};
    spatial::LineStatsRecord found{};
    const RunOutcome outcome = runEngine("Getting Line Info", [&] {
        return EngineBindings.luLineStats(line->path.c_str(), line->row, preferences().crossSectionSamples, grid,
                                          &found, luUpdateProgress);
    });
    if (outcome != RunOutcome::Done) return {};
    return describe(*grid, found);
}

}  // namespace

TLineInfo::TLineInfo(const QStringList& lines) : ObjectInfoForm("Line Info", lines) {
    platform::ui::setHelpTopic(this, helpTopic);
    layOut(buttonRow({Buttonok}), Buttonok, {290, 350});
}

}  // namespace gridman

LU_EXPORT void callLineInfo() {
    using namespace gridman;
    runEntry("Error in Line Info: ", [] {
        if (const std::optional<QStringList> lines = reportOnClickedLine()) TLineInfo(*lines).showModal();
    });
}

#include "ui/analysis/contour/contour_run.h"

#include "platform/path.h"
#include "platform/ui/number_text.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/session/gate_grid.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"
#include "ui/grids/legends/legend_form.h"

namespace gridman {
namespace {

constexpr const char* engineFile = "luContour.dll";
constexpr int firstHostWithLargeObjects = 450;

}  // namespace

std::string contourTableFor(const GridHeader& grid) {
    return freeOutputName(platform::replaceExtension(grid.gridPath, "") + "_contour.tab");
}

RunOutcome runContouring(const GridHeader& grid, const LevelList& levels, const std::string& table) {
    const std::vector<contour::ContourLevel> records = levels.engineLevels();
    const auto count = static_cast<std::uint16_t>(records.size());
    if (!levels.hasBands()) {
        return runEngine<decltype(contour::luPlineContour)>(
            engineFile, "luPlineContour", "Creating Polyline Contours", [&](auto* luPlineContour) {
                return luPlineContour(&grid, table.c_str(), count, records.data(), luUpdateProgress);
            });
    }
    const std::int32_t largeObjects = hostVersion() >= firstHostWithLargeObjects ? -1 : 0;
    return runEngine<decltype(contour::luRegionContour)>(
        engineFile, "luRegionContour", "Creating Region Contours", [&](auto* luRegionContour) {
            return luRegionContour(&grid, table.c_str(), count, records.data(), largeObjects, luUpdateProgress);
        });
}

bool drawLegendOfLevels(const GridHeader& grid, const LevelList& levels, const std::string& table) {
    // The legend counts its levels from 1.
    std::vector<contour::ContourLevel> records = levels.engineLevels();
    records.insert(records.begin(), contour::ContourLevel{});
    std::vector<QString> names(1);
    int decimals = 0;
    for (const Level& bound : levels.allBounds()) decimals = std::max(decimals, labelDecimals(bound.value, 0));
    const auto textOf = [decimals](double bound) { return platform::ui::fixedText(bound, decimals); };
    for (int row = 0; row < levels.count(); ++row) {
        names.push_back(textOf(levels.lower(row)));
        if (levels.hasBands()) names.back() += TranslateText(" to ") + textOf(levels.upper(row));
    }
    bool isDrawn = false;
    runGuarded("Error In Legend: ",
               [&] { isDrawn = TLegends::LuDrawLegendContour(grid, table, names, records, levels.hasBands()); });
    return isDrawn;
}

void contourClasses(const GridHeader& grid) {
    if (!grid.isClassified()) return notice("Please select a classified grid (.grc).");
    const std::optional<std::string> table = chooseOutputTable(contourTableFor(grid), "Save Contour As", TableOf::Rows);
    if (!table) return;
    const RunOutcome outcome = runEngine<decltype(contour::luGRCContour)>(
        engineFile, "luGRCContour", "Contouring...",
        [&](auto* luGRCContour) { return luGRCContour(&grid, table->c_str(), luUpdateProgress); });
    if (outcome == RunOutcome::Done) HostDispatch.openAndMap(*table);
}

}  // namespace gridman

LU_EXPORT void callContourGRCGateMode(const char* path) {
    gridman::runGateEntry(path, gridman::contourClasses);
}

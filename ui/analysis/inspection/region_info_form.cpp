#include "ui/analysis/inspection/region_info_form.h"

#include <vector>

#include "gridfile/format/storage_tolerance.h"
#include "platform/ui/app.h"
#include "platform/ui/number_text.h"
#include "ui/analysis/inspection/clicked_object.h"
#include "ui/frame/session/engine_status.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/preferences.h"
#include "ui/frame/session/session.h"
#include "ui/frame/session/unit_list.h"
#include "ui/grids/legends/legend_subject.h"

namespace gridman {
namespace {

using platform::ui::fromAnsi;

constexpr int helpTopic = 27000;
constexpr const char* progressText = "Getting Region Info";

/// "cubic m" for heights. Any other unit stands before that of the area, which alone would pass for the region's own.
QString volumeUnit(const GridHeader& grid) {
    const QString unit = groundUnitOf(grid);
    if (gridfile::isDistanceUnit(grid.surface->valueKind)) return "cubic " + unit;
    const QString values = unitNameOf(grid);
    return values.isEmpty() ? values : values + " x square " + unit;
}

QString volumeText(double volume, const GridHeader& grid, const ReportNumbers& number) {
    constexpr double leastWithExponent = 1e9;
    constexpr int significantDigits = 9;
    const QString text =
        volume >= leastWithExponent ? platform::ui::exponentText(volume, significantDigits) : number(volume);
    return (text + ' ' + volumeUnit(grid)).trimmed();
}

LuErrorCode describeValues(const RegionFile& region, GridHeader& grid, QStringList& lines) {
    spatial::RegionStatsRecord found{};
    const LuErrorCode status = callEngine(progressText, [&] {
        return EngineBindings.luRegionStats(region.path.c_str(), region.row, &grid, &found, luUpdateProgress);
    });
    if (status != 0) return status;
    const ReportNumbers number{"NULL", gridfile::zeroTolerance(grid)};
    lines << QStringList{
        "\tZ-units:     \t" + fromAnsi(grid.surface->zUnits),
        "\tCell size:    \t" + sizeText(grid.cellSize, grid.coordinateUnit()),
        "\tMinimum value:\t" + number(found.minimum),
        "\tMean value:   \t" + number(found.mean),
        "\tMedian value: \t" + number(found.median),
        "\tMaximum value:\t" + number(found.maximum),
        "\t# of cells:    \t" + number(found.cellCount),
        "\t% null:       \t" + number(found.percentNull),
        "\tValue range:  \t" + number(found.range),
        "\tVolume:       \t" + volumeText(found.volume, grid, number),
        "\tSum of values:\t" + number(found.sum),
        "\tStandard deviation:      \t" + number(found.standardDeviation),
        "\tCoefficient of variation:\t" + number(found.coefficientOfVariation),
        "\tLocation of minimum point:\t" + number.place(found.minimumX, found.minimumY, grid.coordinateUnit()),
        "\tLocation of maximum point:\t" + number.place(found.maximumX, found.maximumY, grid.coordinateUnit()),
    };
    return status;
}

LuErrorCode describeClasses(const RegionFile& region, GridHeader& grid, QStringList& lines) {
    std::vector<spatial::ClassStatsRecord> classes(grid.classes->highest + 1);
    const LuErrorCode status = callEngine(progressText, [&] {
        return EngineBindings.luClassStats(region.path.c_str(), region.row, &grid, classes.data(), luUpdateProgress);
    });
    if (status != 0) return status;
    const ReportNumbers number{"NULL"};
    double total = 0;
    for (const spatial::ClassStatsRecord& found : classes) total += found.cellCount;
    const auto classRow = [&](const QString& name, const spatial::ClassStatsRecord& found) -> QString {
        return "\t\t" + name + '\t' + QString::number(found.cellCount) + '\t' +
               number(total > 0 ? found.cellCount / total * 100 : 0) + '\t' +
               platform::ui::fixedText(found.area, decimalsFor(found.area));
    };
    lines << "\tCell size:    \t" + sizeText(grid.cellSize, grid.coordinateUnit())
          << "\tTotal Cells:  \t" + number(total) << "\t\tClass\tCount\tPercent\tArea (sq " + groundUnitOf(grid) + ')'
          << classRow("Null", classes[0]);
    for (std::uint32_t index = 1; index < classes.size(); ++index) {
        const gridfile::ClassDictItem* item = grid.classes->find(index);
        if (!item) continue;
        lines << classRow(item->text ? fromAnsi(item->text).replace('\t', ' ') : number(item->value), classes[index]);
    }
    return status;
}

/// Nothing without a region, and after a cancel.
std::optional<QStringList> reportOnClickedRegion() {
    const std::optional<RegionFile> region = clickedObject({"Region"}, "Please select a Region object.");
    if (!region) return {};
    const ProgressScope progress(progressText);
    QStringList lines;
    for (GridHeader* grid : preferences().gridInfoShowsAllGrids ? openGrids().all() : openGrids().active()) {
        lines << "" << "Grid file:   \t" + gridFileName(*grid) << "\tDescription: \t" + fromAnsi(grid->description);
        const LuErrorCode status = (grid->isContinuous() ? describeValues : describeClasses)(*region, *grid, lines);
        if (isCancelStatus(status)) return {};
        if (status == 0) continue;
        for (const QString& sentence : engineErrorText(status).split('\n')) lines << '\t' + sentence;
    }
    return lines;
}

}  // namespace

TRegionInfoF::TRegionInfoF(const QStringList& lines) : ObjectInfoForm("Region Info", lines) {
    platform::ui::setHelpTopic(this, helpTopic);
    Memo1->setPlaceholderText(TranslateText("No grid is ticked in the Grid Manager."));
    Label14->setAlignment(Qt::AlignCenter);
    Label14->setWordWrap(true);
    layOut(column({Label14, buttonRow({Button1})}), Button1, {375, 440});
}

}  // namespace gridman

LU_EXPORT void callRegionInfo() {
    using namespace gridman;
    runEntry("Error in Region Info: ", [] {
        if (const std::optional<QStringList> lines = reportOnClickedRegion()) TRegionInfoF(*lines).showModal();
    });
}

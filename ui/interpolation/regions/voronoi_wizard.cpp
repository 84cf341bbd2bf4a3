#include "ui/interpolation/regions/voronoi_wizard.h"

#include "platform/path.h"
#include "platform/text.h"
#include "ui/analysis/contour/style_choice.h"
#include "ui/frame/controls/name_list.h"
#include "ui/frame/forms/area_projection.h"
#include "ui/frame/forms/output_name.h"
#include "ui/frame/forms/table_list.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"
#include "ui/frame/session/unit_list.h"

namespace gridman {
namespace {

constexpr int helpTopic = 370;
constexpr std::int32_t noFill = 1;

struct VoronoiRun {
    std::string output;
    Hull hull;
    tin::RegionStyle style;
};

RunOutcome makeRegions(const VoronoiRun& run, const PointInput& points, const RegionFile& boundary = {}) {
    PointNetwork network;
    const RunOutcome outcome = network.build(points);
    return outcome == RunOutcome::Done ? network.writeRegions(run.output, run.hull, boundary, run.style) : outcome;
}

RunOutcome VoronoiRegionPicked(const VoronoiRun& run, const PointInput& points, const RegionFile& boundary) {
    const RunOutcome outcome = makeRegions(run, points, boundary);
    if (outcome == RunOutcome::Done) HostDispatch.openAndMap(run.output);
    return outcome;
}

}  // namespace

VoronoiOptionsPage::VoronoiOptionsPage(TVoronoiWizard& wizard)
    : HullPage(wizard, "Panel2", "Voronoi Options"), wizard_(wizard) {
    form.bindBrowse(Button2, Edit1);
    setContent("Choose where the outer regions end: at a distance from the points, or at a region of your map.",
               {
                   hullRow("&Distance:"),
                   group("Regions", fields({{"File &name:", Edit1, Button2}, {row({Button1, stretch()})}})),
               },
               buttonRow({backButton("Button11", [this] { wizard_.Panel1->open(); }), Button4, cancelButton()}));
}

void VoronoiOptionsPage::Button1Click() {
    HostPen pen;
    HostBrush brush{.pattern = noFill, .fore = 0xFFFFFF};
    if (const tin::RegionStyle& now = RegionStyle; now != tin::RegionStyle{}) {
        pen = {now.penWidth, now.penPattern, now.penColour};
        brush = {now.brushPattern, now.brushForeground, now.brushBackground};
    }
    chooseRegionStyle(form, brush, pen);
    RegionStyle = {pen.width, pen.pattern, pen.colour, brush.pattern, brush.fore, brush.back};
}

void VoronoiOptionsPage::Button4Click() {
    const std::optional<std::string> output = form.outputTable(Edit1);
    if (!output) return;
    const VoronoiRun run{*output, hull(), RegionStyle};
    if (!picksBoundary()) return form.finishRun(makeRegions(run, wizard_.points), *output);

    const std::string PointCoordSys(platform::trimmed(wizard_.points.PointHeader().coordSys));
    waitForBoundary(PickWaiter::Voronoi, {wizard_.choice(), PointCoordSys, *output},
                    std::bind_front(VoronoiRegionPicked, run));
}

TVoronoiWizard::TVoronoiWizard(const QStringList& tables)
    : WizardForm(helpTopic),
      Panel1(new RegionTablePage(*this, "Panel1", "Select Table",
                                 "Each point gets the region that is nearer to it than to any other point.", "Button13",
                                 [this] { Button13Click(); })),
      Panel2(new VoronoiOptionsPage(*this)) {
    Panel1->offerTables(tables);
    on(Panel1->ListBox1, &QListWidget::currentRowChanged, [this] { ListBox1Click(); });
}

void TVoronoiWizard::FormShow() {
    PickPending.clear(PickWaiter::Voronoi);
    ListBox1Click();
    Panel1->open();
}

void TVoronoiWizard::ListBox1Click() {
    const std::string table = Panel1->tableName();
    if (table.empty()) return;
    const std::string folder = platform::folderOf(HostTable(table).text(TableInfo::Path));
    Panel2->Edit1->setText(platform::ui::toQt(freeOutputName(folder + table + "_voronoi.tab")));
}

void TVoronoiWizard::Button13Click() {
    const std::string table = Panel1->tableName();
    std::string coordSys;
    if (IsLongLatCoordSys(HostTable(table).text(TableInfo::CoordSys))) {
        const std::optional<std::string> chosen = chooseAreaProjection(
            HostTable(table), "These points are in longitude and latitude, in which regions can't be made.",
            "Choose the projection for the regions.");
        if (!chosen) return;
        coordSys = *chosen;
    }
    const PointChoice choice = numberedPointsOf(table, coordSys);
    if (!points.read(choice)) return;
    if (std::exchange(choice_, choice) == choice) return Panel2->open();
    Panel2->prepare(points.extents());
}

}  // namespace gridman

LU_EXPORT void callVoronoi() {
    using namespace gridman;
    runEntry("Error in Voronoi: ", [] {
        const QStringList tables =
            tableNames({.kinds = {TableKind::Base, TableKind::Linked}, .needsObjects = true, .offersSelection = false});
        if (tables.isEmpty()) return tellNoTables();
        TVoronoiWizard(tables).showModal();
    });
}

#include "ui/grids/housekeeping/grid_pages.h"

#include <algorithm>
#include <cmath>

#include "gridfile/format/histogram_bars.h"
#include "gridfile/format/storage_tolerance.h"
#include "platform/last_failure.h"
#include "platform/path.h"
#include "platform/ui/app.h"
#include "platform/ui/number_text.h"
#include "ui/frame/forms/cell_size.h"
#include "ui/frame/forms/place_label.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/open_grids.h"
#include "ui/grids/housekeeping/table_metadata.h"

namespace gridman {
namespace {

namespace gridFlag = gridfile::gridFlag;
using platform::ui::fromAnsi;

/// Colours and legends work with 65536 bins. The graph's bars are made from those, so a grid is read once for both.
constexpr int fineBits = 16;
constexpr int mostBars = 256;

}  // namespace

GridPages::GridPages(QWidget* parent) : QTabWidget(parent) {
    layOut();
    Memo1->setReadOnly(true);
    Memo1->setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
    Memo1->setLineWrapMode(QPlainTextEdit::NoWrap);
    Memo1->setTabChangesFocus(true);
    VkGraph1->change([](platform::ui::Chart& chart) { chart.mainTitle = TranslateText("Grid Histogram"); });

    whenIdle_.setSingleShot(true);
    whenIdle_.callOnTimeout(this, [this] { platform::ui::runReported([this] { PageControl1Change(); }); });
    connect(this, &QTabWidget::currentChanged, &whenIdle_, [this] { whenIdle_.start(); });
    connect(CheckBox1, &QCheckBox::clicked, this, &GridPages::CheckBox1Click);
    connect(&openGrids(), &OpenGrids::changed, this, [this](GridHeader* grid) {
        if (grid == grid_) showGrid(grid);
    });
    connect(&openGrids(), &OpenGrids::closing, this, [this](const GridHeader* grid) {
        if (grid == grid_) showGrid(nullptr);
    });
}

QWidget* GridPages::addPage(const QString& title, int helpTopic, QWidget* page) {
    platform::ui::setHelpTopic(page, helpTopic);
    addTab(page, title);
    return page;
}

void GridPages::layOut() {
    auto* header = new QGridLayout;
    const std::pair<const char*, ValueLabel*> values[] = {
        {"Cell size:", CellSize},
        {"Units:", Units},
        {"Dimensions:", Dimensions},
        {"File size:", FileSize},
        {"X-min:", XMin},
        {"X-max:", XMax},
        {"Y-min:", YMin},
        {"Y-max:", YMax},
        {"Shading azimuth:", Azimuth},
        {"Shading inclination:", Inclination},
    };
    for (int place = 0; const auto& [caption, value] : values) {
        value->setMinimumWidth(fontMetrics().horizontalAdvance("-10,000,000.0000") + 10);
        header->addWidget(new QLabel(caption), place / 2, place % 2 * 2);
        header->addWidget(value, place / 2, place % 2 * 2 + 1);
        ++place;
    }
    header->addWidget(new QLabel("Coordinate system name:"), header->rowCount(), 0);
    header->addWidget(SystemName, header->rowCount() - 1, 1, 1, 3);
    CheckBox1->setText("&Use closest node value");
    histogramViews_->addWidget(VkGraph1);
    histogramViews_->addWidget(ListView1);

    TabSheet1 = addPage("Info", 12005, tabPage(column({header, stretch()})));
    TabSheet3 = addPage(
        "Z-units", 12010,
        tabPage(column(
            {fields(
                 {{"Type: ", ZType}, {"Description:", Description}, {"Z-min:", ZMin}, {"Z-max:", ZMax}, {CheckBox1}}),
             stretch()})));
    TabSheet4 = addPage("Meta data", 12015, tabPage(Memo1));
    TabSheet5 = addPage("Legend", 12020, tabPage(TreeView1));
    TabSheet2 = addPage("Histogram", 12025, tabPage(histogramViews_));
}

void GridPages::showGrid(GridHeader* grid) {
    grid_ = grid;
    for (QLineEdit* value : findChildren<QLineEdit*>()) value->clear();
    Memo1->clear();
    TreeView1->clear();
    ListView1->clear();
    plot(nullptr);
    CheckBox1->setEnabled(grid && grid->isContinuous());
    CheckBox1->setChecked(grid && grid->isContinuous() && grid->hasFlag(gridFlag::cellValue));
    if (!grid) return;

    showHeader(*grid);
    showSurface(*grid);
    histogramViews_->setCurrentWidget(grid->isClassified() ? static_cast<QWidget*>(ListView1) : VkGraph1);
    whenIdle_.start();
}

void GridPages::showHeader(const GridHeader& grid) {
    const GridDimensions size{grid.ncols, grid.nrows};
    const GridUnitCode unit = grid.coordinateUnit();
    showPlace(CellSize, grid.cellSize, unit);
    Units->setText(fromAnsi(grid.unitsName));
    Dimensions->setText(size.text());
    FileSize->setText(size.fileSizeText(grid.bytesPerCell + (grid.hasFlag(gridFlag::shadeLayer) ? 1 : 0)));
    showPlace(XMin, grid.xmin, unit);
    showPlace(XMax, grid.xmax, unit);
    showPlace(YMin, grid.ymin, unit);
    showPlace(YMax, grid.ymax, unit);
    SystemName->setText(fromAnsi(grid.coordSysName));
}

void GridPages::showSurface(const GridHeader& grid) {
    if (grid.isClassified()) {
        for (ValueLabel* value : {ZType, Description, ZMin, ZMax, Azimuth, Inclination}) {
            value->setText(TranslateText("N/A"));
        }
        return;
    }
    const gridfile::GridSurfaceInfo& surface = *grid.surface;
    const bool isUsersOwn = surface.valueKind == GridUnitCode::UserDefined;
    ZType->setText((isUsersOwn ? TranslateText("User Defined: ") : QString()) + fromAnsi(surface.zUnits));
    Description->setText(fromAnsi(grid.description));
    showNumber(ZMin, surface.zmin, surface.zmax);
    showNumber(ZMax, surface.zmax, surface.zmin);
    if (grid.hasFlag(gridFlag::shadeDisplay)) {
        showNumber(Azimuth, surface.lightAzimuth);
        showNumber(Inclination, surface.lightElevation);
    } else {
        for (ValueLabel* angle : {Azimuth, Inclination}) angle->setText(TranslateText("None"));
    }
}

void GridPages::CheckBox1Click() {
    LuErrorCode status = 0;
    for (GridHeader* listed : openGrids().all()) {
        // Each table that shows the grid has a record of its own.
        if (!platform::namesSameFile(listed->gridPath, grid_->gridPath)) continue;
        if (listed->hasFlag(gridFlag::cellValue) != CheckBox1->isChecked()) listed->flags ^= gridFlag::cellValue;
        listed->dirty = 1;
        // At once, since other programs and some tools read the file for themselves.
        status = EngineBindings.UpdateGridFile(listed);
    }
    if (status == 0) return;
    notice("This holds until the grid is closed, since its file cannot be written.",
           platform::ui::toQt(platform::failureText(status)));
}

void GridPages::showEvent(QShowEvent* event) {
    QTabWidget::showEvent(event);
    if (!event->spontaneous()) showGrid(grid_);
}

void GridPages::PageControl1Change() {
    if (!grid_ || !isVisible()) return;
    if (currentWidget() == TabSheet4) FillMetadataPage();
    if (currentWidget() == TabSheet5) showLegend(*TreeView1, *grid_);
    if (currentWidget() == TabSheet2) grid_->isClassified() ? ListView1->FillClassStatistics(*grid_) : fillGraph();
}

void GridPages::FillMetadataPage() {
    QStringList lines;
    for (const MetadataLine& line : readMetadata(*grid_)) lines << line.text();
    Memo1->setPlainText(lines.join('\n'));
}

void GridPages::fillGraph() {
    GridHeader* const grid = grid_;
    if (!succeeded(EngineBindings.LoadHistogram(grid, fineBits)) || grid != grid_) return;
    const gridfile::ValueHistogram& fine = *grid->surface->histogram;
    const double rounding = gridfile::storageTolerance(*grid) * fine.bins / (fine.zmax - fine.zmin);
    const std::vector<gridfile::HistogramBar> bars =
        gridfile::histogramBars({fine.counts, fine.bins}, mostBars, std::max(rounding, 0.5));
    std::vector<std::uint32_t> counts;
    std::ranges::transform(bars, std::back_inserter(counts), &gridfile::HistogramBar::cells);
    const auto valueAt = [&fine](double place) { return std::lerp(fine.zmin, fine.zmax, place); };
    const gridfile::ValueHistogram shown{valueAt(bars.front().middle()), valueAt(bars.back().middle()), fine.count,
                                         static_cast<std::uint32_t>(bars.size()), counts.data()};
    plot(&shown);

    const double highest = std::ranges::max(bars, {}, &gridfile::HistogramBar::cells).cells;
    const double top = gridfile::topOfBars(bars);
    const QString unit = fromAnsi(grid->surface->zUnits).trimmed();
    VkGraph1->change([&](platform::ui::Chart& chart) {
        if (!unit.isEmpty()) chart.xTitle += " (" + unit + ')';
        if (highest <= top) return;
        chart.axes.front().manualRange = {0, top};
        chart.subTitle =
            TranslateText("Cut at the top: the highest bar has %1 nodes").arg(platform::ui::groupedText(highest, 0));
    });
}

void GridPages::plot(const gridfile::ValueHistogram* histogram) {
    VkGraph1->names = {grid_ ? gridFileName(*grid_) : QString()};
    VkGraph1->histogram = histogram;
    VkGraph1->change([](platform::ui::Chart& chart) { chart.subTitle.clear(); });
    VkGraph1->SetGraphMode(GraphMode::Histogram);
    VkGraph1->histogram = nullptr;
}

}  // namespace gridman

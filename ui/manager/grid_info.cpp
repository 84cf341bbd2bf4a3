#include "ui/manager/grid_info.h"

#include <QHeaderView>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <tuple>

#include "platform/ui/app.h"
#include "platform/ui/drawn_icon.h"
#include "platform/ui/number_text.h"
#include "ui/frame/controls/empty_hint.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_window.h"
#include "ui/frame/session/preferences.h"
#include "ui/frame/session/session.h"
#include "ui/grids/legends/swatch.h"
#include "ui/manager/capture_table.h"

namespace gridman {
namespace {

constexpr int helpTopic = 9761;
constexpr platform::ui::PlaceNames placeNames{"GIT", "GIL", "GIW", "GIH"};

enum Column { Grid, Value, Unit, Description };

QString textOf(const GridReading& reading, int column) {
    switch (column) {
        case Grid: return gridFileName(*reading.grid);
        case Value: return reading.valueText();
        case Unit: return reading.unitText();
        default: return platform::ui::fromAnsi(reading.grid->description);
    }
}

/// Continuous grids before classified ones, and in each texts before numbers.
auto valueOrder(const GridReading& reading) {
    const bool isClassified = reading.grid->isClassified();
    const bool isNumber = reading.status == PointStatus::Value;
    return std::tuple(isClassified, isNumber, isNumber ? reading.value : 0,
                      isClassified ? reading.valueText() : QString());
}

bool isBefore(const GridReading& first, const GridReading& second, int column) {
    if (column == Value) return valueOrder(first) < valueOrder(second);
    if (column == Grid) return textOf(first, column).toUpper() < textOf(second, column).toUpper();
    return textOf(first, column) < textOf(second, column);
}

bool hasRow(const GridReading& reading) {
    if (!reading.failure.isEmpty()) return true;
    if (reading.status == PointStatus::Outside) return preferences().gridInfoShowsAllGrids;
    const bool isNull = reading.status == PointStatus::Null || reading.status == PointStatus::UnknownClass;
    return !isNull || !preferences().gridInfoSkipsNull;
}

}  // namespace

WindowSlot<TGridInfo> gridInfo(WindowRole::GridTool);

TGridInfo::TGridInfo() : ToolForm("Grid Info", helpTopic) {
    setAttribute(Qt::WA_ShowWithoutActivating);
    layOut();
    resize(480, 220);
    restorePlace(placeNames);

    listener_.onPosition = [this](double x, double y) {
        if (isEvaluating_) return;  // its own statements may change the status bar
        cursor_ = {x, y};
        whenIdle_.start();
    };
    whenIdle_.setSingleShot(true);
    on(&whenIdle_, &QTimer::timeout, [this] { trackCursor(); });
    on(CheckBoxCapture, &QCheckBox::toggled, [this] { CheckBoxCaptureClick(); });
    on(CheckBox1, &QCheckBox::toggled, [this] { CheckBox1Click(); });
    followOpenGrids();
}

void TGridInfo::layOut() {
    ListView1->cell = [this, plain = drawnIcon(platform::ui::drawings::grid)](int record, int column,
                                                                              int role) -> QVariant {
        const GridReading& reading = readings_.at(record);
        if (role == Qt::DisplayRole) return textOf(reading, column);
        if (role == Qt::DecorationRole && column == Grid) {
            return reading.colour.isValid() ? QVariant(reading.colour) : QVariant(plain);
        }
        if (role != Qt::ToolTipRole) return {};
        if (column == Value && reading.status == PointStatus::Value) return platform::ui::exactText(reading.value);
        return column == Grid ? platform::ui::toQt(reading.grid->gridPath) : textOf(reading, column);
    };
    ListView1->isBefore = [this](int first, int second, int column) {
        return isBefore(readings_[first], readings_[second], column);
    };
    ListView1->canEndSorting = true;
    ListView1->setTextElideMode(Qt::ElideRight);
    ListView1->setItemDelegate(new SwatchDelegate(ListView1));
    ListView1->setColumns(
        {TranslateText("Grid "), TranslateText("Value"), TranslateText("Unit"), TranslateText("Data description ")});
    hintWhileEmpty(ListView1, "No active grid has a value here.");
    setContent(column({Panel2, grow(ListView1), row({CheckBoxCapture, CheckBox1, stretch()})}), {300, 150});
    layout()->setContentsMargins(8, 8, 8, 8);
}

void TGridInfo::followOpenGrids() {
    const auto checkCapture = [this] {
        const bool holds = std::ranges::is_permutation(capturedGrids_, openGrids().active());
        if (!holds) CheckBoxCapture->setChecked(false);
    };
    // Saving the capture opens a table, which must not come between the host's opening and mapping of the new grid.
    connect(&openGrids(), &OpenGrids::added, this, checkCapture, Qt::QueuedConnection);
    connect(&openGrids(), &OpenGrids::boxesChanged, this, checkCapture);
    connect(&openGrids(), &OpenGrids::labelsChanged, this, [this] { showReadings(readings_); });
    connect(&openGrids(), &OpenGrids::closing, this, [this](const GridHeader* grid) {
        std::vector<GridReading> others = readings_;
        std::erase_if(others, [grid](const GridReading& reading) { return reading.grid == grid; });
        showReadings(std::move(others));
        CheckBoxCapture->setChecked(false);
    });
}

void TGridInfo::FormShow() {
    ListView1->forgetSorting();
    for (const Column column : {Grid, Value, Unit}) {
        ListView1->setColumnWidth(column, ListView1->header()->sectionSizeHint(column));
    }
}

void TGridInfo::FormHide() {
    CheckBox1->setChecked(false);
    CheckBoxCapture->setChecked(false);
    if (gridInfo.get() == this) gridInfo.release();
    savePlace(placeNames);
}

void TGridInfo::showReadings(std::vector<GridReading> readings) {
    if (readings.size() != readings_.size()) ListView1->setRecordCount(0);
    readings_ = std::move(readings);
    ListView1->setRecordCount(static_cast<int>(readings_.size()));
    // They only grow, so that nothing jumps while the cursor is followed.
    for (const Column column : {Grid, Value, Unit}) {
        const int widthBefore = ListView1->columnWidth(column);
        ListView1->resizeColumnToContents(column);
        const int needed = std::min(ListView1->columnWidth(column), width() * 2 / 5);
        ListView1->setColumnWidth(column, std::max(widthBefore, needed));
    }
}

void TGridInfo::GridInfoAt(double x, double y) {
    if (isEvaluating_) return;
    // A failure of the host would come again with every move of the mouse.
    auto endTracking = qScopeGuard([this] { CheckBox1->setChecked(false); });
    evaluate({x, y});
    endTracking.dismiss();
}

void TGridInfo::evaluate(QPointF place) {
    const QScopedValueRollback evaluating(isEvaluating_, true);
    // Values of the point before must not stay under the new location.
    auto forget = qScopeGuard([this] { showReadings({}); });
    MapPoint point(place);
    Panel2->setText(TranslateText("Cursor location: ") + point.text());

    std::vector<GridReading> readings;
    for (const GridHeader* grid : preferences().gridInfoShowsAllGrids ? openGrids().all() : openGrids().active()) {
        readings.push_back(point.read(*grid));
    }
    if (CheckBoxCapture->isChecked()) capture(place, readings);
    std::erase_if(readings, std::not_fn(hasRow));
    forget.dismiss();
    showReadings(std::move(readings));
}

void TGridInfo::capture(QPointF place, const std::vector<GridReading>& readings) {
    if (!CaptureTableOpen()) return CheckBoxCapture->setChecked(false);
    std::vector<GridReading> values;
    for (const GridHeader* grid : capturedGrids_) {
        const auto found = std::ranges::find(readings, grid, &GridReading::grid);
        values.push_back(found != readings.end() ? *found : GridReading{grid});
    }
    addCaptureRow(place, values);
}

void TGridInfo::trackCursor() {
    if (CheckBox1->isChecked() && isMapInFront()) GridInfoAt(cursor_.x(), cursor_.y());
}

void TGridInfo::CheckBoxCaptureClick() {
    capturedGrids_.clear();
    auto untick = qScopeGuard([this] {
        const QSignalBlocker quiet(CheckBoxCapture);
        CheckBoxCapture->setChecked(false);
    });
    closeCaptureTable();
    if (!CheckBoxCapture->isChecked()) return;
    CheckBox1->setChecked(false);
    const std::vector<GridHeader*> grids = openGrids().active();
    if (grids.empty()) return plainNotice("No active grids to capture");
    createCaptureTable(grids);
    capturedGrids_ = grids;
    untick.dismiss();
}

void TGridInfo::CheckBox1Click() {
    if (!CheckBox1->isChecked()) return HostDispatch.setCallBack(nullptr);
    CheckBoxCapture->setChecked(false);
    HostDispatch.tryRun("Set map window frontwindow() Display position");
    HostDispatch.setCallBack(&listener_);
}

}  // namespace gridman

LU_EXPORT void callGridInfo() {
    using namespace gridman;
    runEntry("Error in Show GridInfo: ", [] {
        if (!isMapInFront()) return;
        const QPointF click = clickedPoint();
        TGridInfo& window = gridInfo.open();
        window.showModeless();
        window.GridInfoAt(click.x(), click.y());
    });
}

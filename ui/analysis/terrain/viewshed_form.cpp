#include "ui/analysis/terrain/viewshed_form.h"

#include <QScopeGuard>
#include <limits>

#include "platform/ui/number_text.h"
#include "platform/ui/scroll_page.h"
#include "ui/analysis/terrain/grid_place.h"
#include "ui/frame/forms/unit_fields.h"
#include "ui/frame/host/coordinates.h"
#include "ui/frame/host/host_commands.h"
#include "ui/frame/host/host_object.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/gate_grid.h"
#include "ui/frame/session/picks.h"
#include "ui/frame/session/session.h"
#include "ui/frame/session/unit_list.h"
#include "ui/frame/session/window_slot.h"

namespace gridman {
namespace {

constexpr int helpTopic = 4220;
constexpr platform::ui::PlaceNames placeNames{"VST", "VSL"};
constexpr const char* errorPrefix = "Error in Viewshed: ";
constexpr std::size_t mostViewPoints = std::numeric_limits<std::int16_t>::max();

WindowSlot<TViewShed> viewshed(WindowRole::GridTool);

/// False after a message.
bool requireHeights(const GridHeader& grid) {
    if (grid.isClassified()) {
        notice("Cannot create a viewshed from a classified grid.");
    } else if (!gridfile::isDistanceUnit(grid.surface->valueKind)) {
        notice("Your Grid Z-Units are not Linear.", adviceOnUnits());
    } else {
        return true;
    }
    return false;
}

/// The point objects among the selected rows, in the grid's coordinate system.
std::vector<QPointF> selectedPoints(const GridHeader& grid) {
    const std::string table = selectedTable();
    const int rows = selectedRowCount();
    useCoordSys(grid.coordSys);
    std::vector<QPointF> points;
    for (int row = 1; row <= rows; ++row) {
        const HostObject object = HostObject::ofRow({table, row});
        if (object.kind() == "Point") points.push_back(object.place());
    }
    return points;
}

/// One selected point may lie anywhere in the grid's cells; of several, only those among its nodes count. Nothing
/// after a message.
std::optional<ViewPlaces> placesFromSelection(const GridHeader& grid) {
    std::vector<QPointF> points = selectedPoints(grid);
    if (points.size() == 1) {
        return requireWithin(grid, points.front()) ? std::optional(ViewPlaces{points}) : std::nullopt;
    }
    std::erase_if(points, [&grid](const QPointF& point) {
        return point.x() < grid.xmin || point.x() > grid.xmax || point.y() < grid.ymin || point.y() > grid.ymax;
    });
    if (points.empty()) {
        notice("No Valid Point Objects in Selection.");
    } else if (points.size() > mostViewPoints) {
        notice("A viewshed can have at most 32,767 view points.");
    } else {
        return ViewPlaces{std::move(points), true};
    }
    return {};
}

void showViewshed(const std::optional<ViewPlaces>& places, GridHeader* gateGrid = nullptr) {
    if (!places || viewshed.get()) return;
    const auto freeing = qScopeGuard([] { viewshed.free(); });
    if (runGuarded(gateGrid ? "Error in viewshed create: " : errorPrefix, [&] { viewshed.open(*places, gateGrid); })) {
        viewshed.get()->showModal();
    }
}

}  // namespace

TViewShed::TViewShed(ViewPlaces places, GridHeader* gateGrid)
    : ToolForm("Viewshed", helpTopic),
      source_(ComboBox3, Panel4, GridKinds::Continuous, gateGrid),
      places_(std::move(places)) {
    for (TDoubleEdit* edit : {DoubleEdit4, DoubleEdit5}) prepareCoordinateField(edit);
    for (TDoubleEdit* edit : {DoubleEdit6, DoubleEdit7}) prepareHeightField(edit);
    refuseBelow(DoubleEdit8, 0);
    FillUnitComboBox(ComboBox7, UnitChoice::DistanceOnly);
    Edit2->setMaxLength(mostBytesOfGridText);
    layOut();
    restorePlace(placeNames);

    source_.requireFor({Button1});
    on(ComboBox3, &QComboBox::currentIndexChanged, [this] { ComboBox3Change(); });
    on(&openGrids(), &OpenGrids::currentChanged, [this] {
        if (CurrentGrid() && CurrentGrid() == source_.grid()) proposeRadius(*CurrentGrid());
    });
    bindBrowse(Button3, Edit1);
    bindOk(Button1, [this] { Button1Click(); });
    bindCancel(Button2);
    ComboBox3Change();
}

void TViewShed::layOut() {
    DoubleEdit7->setToolTip("The height above the ground of what is looked at");
    QBoxLayout* settings = column({
        fields({{"&Grid:", source_.field()}}),
        RadioGroup1,
        placesCard(),
        group("Viewing parameters", fields({{"&Viewpoint height:", DoubleEdit6, HeightUnit},
                                            {"Viewshed &offset:", DoubleEdit7, OffsetUnit},
                                            {"Viewing &radius:", DoubleEdit8, row({ComboBox7, Label11})},
                                            {"&Earth curvature:", ComboBox2}})),
        fields({{"&Description:", Edit2}, {"&File name:", Edit1, Button3}}),
        stretch(),
    });
    setContent(column({grow(new platform::ui::ScrollPage(settings)), buttonRow({Button1, Button2})}), {520, 0});
}

QGroupBox* TViewShed::placesCard() {
    if (!places_.areListed) {
        ComboBox1->hide();
        DoubleEdit4->SetValueUnchecked(places_.points.at(0).x());
        DoubleEdit5->SetValueUnchecked(places_.points.at(0).y());
        return group("Looking From:", row({fields({{"&X:", DoubleEdit4}}), fields({{"&Y:", DoubleEdit5}})}));
    }
    DoubleEdit4->hide();
    DoubleEdit5->hide();
    using platform::ui::exactText;
    for (const QPointF& point : places_.points) {
        ComboBox1->addItem("( " + exactText(point.x()) + ", " + exactText(point.y()) + " )");
    }
    return group("&Looking From:", column({ComboBox1}));
}

void TViewShed::ComboBox3Change() {
    const GridHeader* grid = source_.grid();
    if (!grid) return;
    Edit1->setText(source_.proposedName("_Viewshed.tab"));
    for (QLabel* unit : {HeightUnit, OffsetUnit}) unit->setText(heightUnitOf(*grid));
    showPlacesOn(*grid, {DoubleEdit4, DoubleEdit5});

    isLongLat_ = IsLongLatCoordSys(grid->coordSys);
    ComboBox7->setVisible(isLongLat_);
    ComboBox7->setCurrentText(UnitNameFromCode(GridUnitCode::Metres));
    Label11->setVisible(!isLongLat_);
    Label11->setText(UnitNameFromCode(grid->coordinateUnit()));

    ComboBox2->clear();
    const auto offer = [this](const char* name, spatial::EarthCurvature code) {
        ComboBox2->addItem(TranslateText(name), static_cast<int>(code));
    };
    if (!isLongLat_) offer("No Earth Correction", spatial::CurvatureNone);
    offer(isLongLat_ ? "Normal Earth Curvature" : "Normal Earth Correction", spatial::CurvatureNormal);
    offer(isLongLat_ ? "4/3 Earth Curvature" : "4/3 Earth Correction", spatial::CurvatureFourThirds);
    ComboBox2->setCurrentIndex(ComboBox2->findData(static_cast<int>(spatial::CurvatureNormal)));

    // A radius that was proposed for another grid may be in another unit.
    if (DoubleEdit8->Value() == 0 || DoubleEdit8->Value() == proposedRadius_) proposeRadius(*grid);
}

void TViewShed::proposeRadius(const GridHeader& grid) {
    proposedRadius_ = longerSideOf(grid);
    propose(DoubleEdit8, proposedRadius_);
}

std::vector<spatial::ViewPoint> TViewShed::viewPoints() {
    const GridUnitCode unit =
        isLongLat_ ? distanceUnits.at(ComboBox7->currentIndex()) : source_.grid()->coordinateUnit();
    std::vector<spatial::ViewPoint> records;
    for (const QPointF& point : places_.points) {
        records.push_back({static_cast<std::int16_t>(RadioGroup1->ItemIndex()), static_cast<std::int16_t>(unit),
                           point.x(), point.y(), DoubleEdit6->Value(), DoubleEdit7->Value(), DoubleEdit8->Value()});
    }
    return records;
}

void TViewShed::Button1Click() {
    GridHeader* grid = source_.grid();
    if (!places_.areListed) places_.points = {{DoubleEdit4->Value(), DoubleEdit5->Value()}};
    if (!requireHeights(*grid) || (!places_.areListed && !requireWithin(*grid, places_.points.front()))) {
        return setModalResult(ModalResult::None);
    }
    Edit2->setText(cutToBytes(Edit2->text(), mostBytesOfGridText));
    const std::optional<std::string> output = outputName(Edit1);
    if (!output) return;

    std::vector<spatial::ViewPoint> records = viewPoints();
    std::vector<spatial::ViewPoint*> pointers;
    for (spatial::ViewPoint& record : records) pointers.push_back(&record);
    const RunOutcome outcome = runEngine("Solving Viewshed", [&] {
        return EngineBindings.luViewShed(static_cast<std::int16_t>(pointers.size()), pointers.data(), grid,
                                         output->c_str(), platform::ui::toAnsi(Edit2->text()).c_str(),
                                         static_cast<std::int16_t>(ComboBox2->currentData().toInt()), luUpdateProgress);
    });
    finishRun(outcome, *output);
}

void TViewShed::FormHide() {
    savePlace(placeNames);
}

void OpenViewshedForCurrentGrid() {
    runGuarded(errorPrefix, [] {
        const GridHeader* grid = CurrentGrid();
        if (!grid || !requireHeights(*grid)) return;
        if (hostHasSelection()) {
            showViewshed(placesFromSelection(*grid));
        } else if (ask("There is no point currently selected. \nWould you like to choose one now?")) {
            chooseMapTool(MapTool::Viewshed);
        } else {
            showViewshed(ViewPlaces{{QPointF()}});
        }
    });
}

LU_EXPORT void callViewshed() {
    runEntry(errorPrefix, [] {
        const GridHeader* grid = CurrentGrid();
        if (!grid || !requireHeights(*grid)) return;
        if (const PickedPoint picked = GetPickedPointInGrid(PickMode::MapTool, *grid)) {
            showViewshed(ViewPlaces{{QPointF(picked.x, picked.y)}});
        }
    });
}

LU_EXPORT void callViewshedGateMode(const char* path) {
    runEntry(errorPrefix, [path] {
        const GateGrid grid = openGateGrid(path);
        if (!grid || !requireHeights(*grid)) return;
        if (!hostHasSelection()) {
            return notice("Please select a point object.",
                          TranslateText("Or choose Viewshed in the toolbar and click the map, which needs no object."));
        }
        showViewshed(placesFromSelection(*grid), grid.get());
    });
}

}  // namespace gridman

/*
 * Builds a tabbed dialog that edits a graph's chart while the graph stays on show. The constructor
 * adds four pages, and each of them lays out its controls, fills them from the chart and connects
 * their signals. Edits go back through the graph's change function, mostly by way of changeOn.
 * Where controls depend on one another, a show method reads the chart again so that they agree. No
 * copy of the chart is kept here: the selected row or button says which part of it an edit
 * concerns.
 */
#include "ui/frame/graph/graph_pages.h"

#include <algorithm>
#include <array>

#include "ui/frame/session/unit_list.h"

namespace gridman {
namespace {

using namespace platform::ui;

constexpr int generalTopic = 8000;
constexpr int axisTopic = 8001;
constexpr int dataSetTopic = 8002;
constexpr int colourTopic = 8003;
constexpr int longestText = 100;

/// In the order of their buttons.
constexpr std::array graphColours{&ChartStyle::textColour, &ChartStyle::deskColour, &ChartStyle::shadowColour,
                                  &ChartStyle::graphForeground, &ChartStyle::graphBackground};
// Counts from 0 into graphColours: textColour is 0, deskColour 1, shadowColour 2, so
// graphForeground is 3. It has to move with the array and its buttons.
constexpr int graphForegroundButton = 3;

// The entries keep the given order and only their text is translated, because the callers cast the
// index of an entry to an enumeration value.
void addTranslated(QComboBox* box, const QStringList& items) {
    for (const QString& item : items) box->addItem(TranslateText(item));
}

}  // namespace

TfrmDlgPages::TfrmDlgPages(TVkGraph& graph) : ToolForm("Graph Customization", generalTopic), graph_(graph) {
    addGeneralPage();
    addAxisPage();
    addDataSetPage();
    addColourPage();
    // The pages have already filled the edits here, so a longer title is cut in its edit, while
    // the chart keeps the full one until the user types.
    for (QLineEdit* edit : {MainTitleEdit, SubTitleEdit, XTitleEdit, AxisTitleEdit}) edit->setMaxLength(longestText);
    setContent(column({grow(Pages), buttonRow({CloseButton})}), {600, 0});
    bindOk(CloseButton);
    openBeside(&graph);
}

// The new page becomes the last tab, and addDataSetPage counts on that to find its own.
void TfrmDlgPages::addPage(const QString& title, int topic, QLayout* content) {
    QWidget* page = tabPage(content);
    setHelpTopic(page, topic);
    Pages->addTab(page, title);
}

// The handler keeps its own copy of the edit and drops the signal's arguments, so an edit must
// read its control itself when it runs. It then sees the value of that moment and not the one at
// connection.
template <class Sender, class Signal>
void TfrmDlgPages::changeOn(Sender* sender, Signal signal, std::function<void(Chart&)> edit) {
    on(sender, signal, [this, edit = std::move(edit)] { graph_.change(edit); });
}

void TfrmDlgPages::addGeneralPage() {
    addPage(
        "General", generalTopic,
        column({
            fields({{"&Main title:", MainTitleEdit}, {"&Sub title:", SubTitleEdit}, {"X axis &title:", XTitleEdit}}),
            row({FontSizeGroup, GridLinesGroup}),
        }));
    const Chart& shown = graph_.chart();
    MainTitleEdit->setText(shown.mainTitle);
    SubTitleEdit->setText(shown.subTitle);
    XTitleEdit->setText(shown.xTitle);
    FontSizeGroup->setItemIndex(static_cast<int>(shown.fontSize));
    GridLinesGroup->setItemIndex(static_cast<int>(shown.gridLines));

    // textEdited comes only from the user's typing, never from setText, so filling the edits does
    // not write back to the chart.
    const auto edited = &QLineEdit::textEdited;
    // Only the chart gets the trimmed text. The edit keeps a blank at the end, or the user could
    // not go on to type a second word.
    changeOn(MainTitleEdit, edited, [this](Chart& chart) { chart.mainTitle = MainTitleEdit->text().trimmed(); });
    changeOn(SubTitleEdit, edited, [this](Chart& chart) { chart.subTitle = SubTitleEdit->text().trimmed(); });
    changeOn(XTitleEdit, edited, [this](Chart& chart) { chart.xTitle = XTitleEdit->text(); });
    changeOn(FontSizeGroup->buttons(), &QButtonGroup::idClicked,
             [this](Chart& chart) { chart.fontSize = static_cast<FontSize>(FontSizeGroup->ItemIndex()); });
    changeOn(GridLinesGroup->buttons(), &QButtonGroup::idClicked,
             [this](Chart& chart) { chart.gridLines = static_cast<GridLines>(GridLinesGroup->ItemIndex()); });
}

void TfrmDlgPages::addAxisPage() {
    QGridLayout* settings = fields({
        {"&Title:", AxisTitleEdit},
        {"&Z-units:", UnitBox},
        {AutoScaleBox},
        {"&Min Y:", MinYEdit},
        {"M&ax Y:", MaxYEdit},
    });
    addPage("Y-Axis", axisTopic,
            row({grow(captioned("&Y axis names:", AxisList)), grow(column({settings, stretch()}))}));
    // The labels count from 1 and the rows from 0: "Graph 1" is row 0, which axis() uses as the
    // index into the chart's axes.
    for (std::size_t number = 1; number <= graph_.chart().axes.size(); ++number) {
        AxisList->addItem(TranslateText("Graph ") + QString::number(number));
    }
    // The row is chosen before currentRowChanged is connected, so the page is filled by the one
    // direct call of showAxis below.
    AxisList->setCurrentRow(0);
    FillUnitComboBox(UnitBox, UnitChoice::DistanceOnly);
    for (TDoubleEdit* end : {MinYEdit, MaxYEdit}) {
        end->setAllowNegative(true);
        end->OnValueChanged = [this] { applyScale(); };
    }
    // Each end is limited by the other one, which showAxis sets up. The notice therefore quotes
    // the text of the opposite edit, read when the limit is hit.
    MinYEdit->OnMaxVoid = [this] { plainNotice(TranslateText("Value must be less than ") + MaxYEdit->text()); };
    MaxYEdit->OnMinVoid = [this] { plainNotice(TranslateText("Value must be greater than ") + MinYEdit->text()); };
    showAxis();

    on(AxisList, &QListWidget::currentRowChanged, [this] { showAxis(); });
    on(AutoScaleBox, &QCheckBox::clicked, [this] { applyScale(); });
    changeOn(AxisTitleEdit, &QLineEdit::textEdited,
             [this](Chart& chart) { chart.axes[axis()].title = AxisTitleEdit->text(); });
    on(UnitBox, &QComboBox::activated, [this] {
        // The position in the box serves as the position in distanceUnits, so the box must be
        // filled in that same order.
        graph_.setAxisUnit(axis(), distanceUnits.at(UnitBox->currentIndex()));
        showAxis();
    });
}

// Title and manual range come from the chart, but unit and range from the graph's axis info. With
// auto scale on, the two disabled edits thus still show the range held there.
void TfrmDlgPages::showAxis() {
    const YAxis& drawn = graph_.chart().axes.at(axis());
    const tcrossGraphAxisInfo& info = graph_.axisInfo(axis());
    const bool isManual = drawn.manualRange.has_value();
    AxisTitleEdit->setText(drawn.title);
    UnitBox->setEnabled(gridfile::isDistanceUnit(info.unit));
    // An axis whose unit is no distance gets index -1, which leaves the box blank as well as
    // disabled.
    UnitBox->setCurrentIndex(UnitBox->isEnabled() ? UnitBox->findText(UnitNameFromCode(info.unit)) : -1);
    AutoScaleBox->setChecked(!isManual);
    MinYEdit->setEnabled(isManual);
    MaxYEdit->setEnabled(isManual);
    // Both values go in unchecked before the limits move, since the old limits may belong to
    // another axis. Going from 0..10 to 50..90, a checked minimum of 50 would be held against the
    // old maximum of 10.
    MinYEdit->SetValueUnchecked(info.range.minimum);
    MaxYEdit->SetValueUnchecked(info.range.maximum);
    MinYEdit->setMaximum(info.range.maximum, dMaxMoreThanEqualTo);
    MaxYEdit->setMinimum(info.range.minimum, dMinLessThanEqualTo);
}

// Serves both ends and the auto scale box. The range is read from the edits first, because
// showAxis overwrites them at the end.
void TfrmDlgPages::applyScale() {
    const ChartRange range{MinYEdit->Value(), MaxYEdit->Value()};
    graph_.axisInfo(axis()).range = range;
    graph_.undoZoom();
    graph_.change([&](Chart& chart) {
        // An empty manualRange means auto scale, which is what showAxis tests. With the box
        // unchecked and 0 and 50 in the edits, the axis gets the fixed range 0 to 50.
        chart.axes[axis()].manualRange = AutoScaleBox->isChecked() ? std::nullopt : std::optional(range);
    });
    showAxis();
}

void TfrmDlgPages::addDataSetPage() {
    QGridLayout* settings = fields({
        {InGraphLabel},
        {"&Graph type:", GraphTypeBox},
        {"&Line style:", LineStyleBox},
        {"&Point style:", PointStyleBox},
        {"C&olor:", DataSetColourPanel},
    });
    addPage("Data Sets", dataSetTopic,
            row({grow(captioned("&Data set names:", DataSetList)), grow(column({settings, stretch()}))}));
    // The three lists below must follow PlottingMethod, LineType and PointType in order, as an
    // index is cast to the enumeration and back. A new entry goes to the same position in both.
    addTranslated(GraphTypeBox, {"Point", "Points + Line", "Points + Spline", "Points + Best Fit Line",
                                 "Points + Best Fit Curve", "Line", "Spline", "Stick", "Bar", "Area"});
    addTranslated(LineStyleBox,
                  {"Thin Solid", "Dashed", "Dot", "Dash Dot", "Dash Dot Dot", "Medium Solid", "Thick Solid"});
    addTranslated(PointStyleBox,
                  {"Plus", "Cross", "Circle", "Solid Circle", "Square", "Solid Square", "Diamond", "Solid Diamond",
                   "Up Triangle", "Solid Up Triangle", "Down Triangle", "Solid Down Triangle"});
    for (const DataSet& set : graph_.chart().dataSets) DataSetList->addItem(set.label);
    // Without data sets there is nothing for showDataSet to read, so the tab is disabled and no
    // signal connected. This page is still the last one here, so count() - 1 is its index: 2,
    // after General and Y-Axis.
    if (DataSetList->count() == 0) return Pages->setTabEnabled(Pages->count() - 1, false);
    DataSetList->setCurrentRow(0);
    showDataSet();

    on(DataSetList, &QListWidget::currentRowChanged, [this] { showDataSet(); });
    changeOn(GraphTypeBox, &QComboBox::activated, [this](Chart& chart) {
        // The plotting method belongs to the axis and not to the data set. Choosing "Bar" for one
        // set therefore changes every set on the same axis, and showDataSet must then enable or
        // disable the style boxes anew.
        chart.axes[chart.dataSets[dataSet()].axis].method = static_cast<PlottingMethod>(GraphTypeBox->currentIndex());
        showDataSet();
    });
    changeOn(LineStyleBox, &QComboBox::activated, [this](Chart& chart) {
        chart.dataSets[dataSet()].lineType = static_cast<LineType>(LineStyleBox->currentIndex());
    });
    changeOn(PointStyleBox, &QComboBox::activated, [this](Chart& chart) {
        chart.dataSets[dataSet()].pointType = static_cast<PointType>(PointStyleBox->currentIndex());
    });
    bind(DataSetColourPanel, [this] {
        graph_.chooseDataSetColour(dataSet());
        showDataSet();
    });
}

void TfrmDlgPages::showDataSet() {
    const DataSet& set = graph_.chart().dataSets.at(dataSet());
    const PlottingMethod method = graph_.chart().axes.at(set.axis).method;
    InGraphLabel->setText(TranslateText("In Graph: ") + QString::number(set.axis + 1));
    GraphTypeBox->setCurrentIndex(static_cast<int>(method));
    LineStyleBox->setCurrentIndex(static_cast<int>(set.lineType));
    // These comparisons rest on the order of PlottingMethod. Counted as in GraphTypeBox, line
    // styles apply to 1 "Points + Line" through 7 "Stick", and point styles to 0 "Point" through 4
    // "Points + Best Fit Curve". "Bar" and "Area" have neither.
    LineStyleBox->setEnabled(method > PlottingMethod::Point && method <= PlottingMethod::Stick);
    PointStyleBox->setCurrentIndex(static_cast<int>(set.pointType));
    PointStyleBox->setEnabled(method <= PlottingMethod::PointsPlusBestFitCurve);
    DataSetColourPanel->setColor(set.colour);
}

void TfrmDlgPages::addColourPage() {
    addPage("Colors", colourTopic,
            column({row({GraphColoursGroup, ViewStyleGroup}), fields({{"Co&lor:", GraphColourPanel}})}));
    ViewStyleGroup->setItemIndex(static_cast<int>(graph_.chart().viewingStyle));
    showGraphColour();

    on(GraphColoursGroup->buttons(), &QButtonGroup::idClicked, [this] { showGraphColour(); });
    changeOn(ViewStyleGroup->buttons(), &QButtonGroup::idClicked, [this](Chart& chart) {
        chart.viewingStyle = static_cast<ViewingStyle>(ViewStyleGroup->ItemIndex());
        // The button is set before showGraphColour runs, since that reads the colour which belongs
        // to the pressed button.
        if (chart.viewingStyle == ViewingStyle::Colour) GraphColoursGroup->setItemIndex(graphForegroundButton);
        showGraphColour();
    });
    bind(GraphColourPanel, [this] { chooseGraphColour(); });
}

// Only the Colour style has colours to choose. In the other styles the buttons and the panel are
// disabled and the panel turns white, whatever colours the chart still holds.
void TfrmDlgPages::showGraphColour() {
    const bool hasColours = graph_.chart().viewingStyle == ViewingStyle::Colour;
    GraphColoursGroup->setEnabled(hasColours);
    GraphColourPanel->setEnabled(hasColours);
    GraphColourPanel->setColor(hasColours ? graph_.chart().*graphColours.at(GraphColoursGroup->ItemIndex())
                                          : Qt::white);
}

void TfrmDlgPages::chooseGraphColour() {
    const auto colour = graphColours.at(GraphColoursGroup->ItemIndex());
    // The same member pointer reads the present colour and writes the chosen one. An empty answer
    // leaves the chart as it is.
    if (const std::optional<QColor> chosen = TVkGraph::chooseColour(graph_.chart().*colour)) {
        graph_.change([&](Chart& chart) { chart.*colour = *chosen; });
    }
    showGraphColour();
}

}  // namespace gridman

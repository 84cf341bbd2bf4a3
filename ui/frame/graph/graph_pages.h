/*
 * Holds the controls of a graph's customization dialog and the methods that tie them to the chart.
 * The controls are created as members, before the constructor's body runs, so the add methods can
 * place them on their pages and connect them. After that the show methods carry values from the
 * chart to the controls, and user input goes the other way. Both directions rely on axis() and
 * dataSet() to turn a selected row into an index.
 */
#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QListWidget>
#include <QPushButton>
#include <QTabWidget>

#include "platform/door.h"
#include "ui/frame/controls/bitmap_button.h"
#include "ui/frame/controls/double_edit.h"
#include "ui/frame/controls/radio_group.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/frame/graph/graph.h"

namespace gridman LU_DOOR {

/// "Graph Customization". Every change shows in the graph at once.
class TfrmDlgPages : public ToolForm {
public:
    explicit TfrmDlgPages(TVkGraph& graph);

    QTabWidget* Pages = control<QTabWidget>("Pages");
    QPushButton* CloseButton = control<QPushButton>("CloseButton", "&Close");

    // The buttons of the groups stand in the order of the chart's enumerations.
    QLineEdit* MainTitleEdit = control<QLineEdit>("MainTitleEdit");
    QLineEdit* SubTitleEdit = control<QLineEdit>("SubTitleEdit");
    QLineEdit* XTitleEdit = control<QLineEdit>("XTitleEdit");
    TRadioGroup* FontSizeGroup =
        control<TRadioGroup>("FontSizeGroup", "Font size", QStringList{"&Large", "M&edium", "Sm&all"}, 1);
    TRadioGroup* GridLinesGroup =
        control<TRadioGroup>("GridLinesGroup", "Grid lines", QStringList{"&Both", "&None", "&X only", "&Y only"}, 1);

    // One row for each axis of the chart, in the chart's order, so a row number is an index into
    // its axes.
    QListWidget* AxisList = control<QListWidget>("AxisList");
    QLineEdit* AxisTitleEdit = control<QLineEdit>("AxisTitleEdit");
    QComboBox* UnitBox = control<QComboBox>("UnitBox");
    QCheckBox* AutoScaleBox = control<QCheckBox>("AutoScaleBox", "Auto &scale Y-axis");
    TDoubleEdit* MinYEdit = control<TDoubleEdit>("MinYEdit");
    TDoubleEdit* MaxYEdit = control<TDoubleEdit>("MaxYEdit");

    // One row for each data set, in the chart's order. It may stay empty, and then the whole tab
    // is disabled.
    QListWidget* DataSetList = control<QListWidget>("DataSetList");
    QLabel* InGraphLabel = control<QLabel>("InGraphLabel");
    QComboBox* GraphTypeBox = control<QComboBox>("GraphTypeBox");
    QComboBox* LineStyleBox = control<QComboBox>("LineStyleBox");
    QComboBox* PointStyleBox = control<QComboBox>("PointStyleBox");
    TNTIBitBtn* DataSetColourPanel = control<TNTIBitBtn>("DataSetColourPanel", QString());

    // These buttons follow the array graphColours in graph_pages.cpp and not an enumeration. The
    // fourth, "Graph Foreground", has index 3 in both.
    TRadioGroup* GraphColoursGroup = control<TRadioGroup>(
        "GraphColoursGroup", "Graph colors",
        QStringList{"Desk &Foreground", "Desk &Background", "S&hadow Color", "Graph F&oreground", "Graph B&ackground"},
        1);
    TRadioGroup* ViewStyleGroup = control<TRadioGroup>(
        "ViewStyleGroup", "View style", QStringList{"Colo&r", "&Monochrome", "Monochrome + &Symbols"}, 1);
    TNTIBitBtn* GraphColourPanel = control<TNTIBitBtn>("GraphColourPanel", QString());

private:
    using Chart = platform::ui::Chart;

    void addPage(const QString& title, int topic, QLayout* content);
    /// Connects a signal to a change of the chart.
    template <class Sender, class Signal>
    void changeOn(Sender* sender, Signal signal, std::function<void(Chart&)> edit);

    void addGeneralPage();
    void addAxisPage();
    void addDataSetPage();
    void addColourPage();

    // Qt answers -1 when no row is selected, which becomes 0 here. Callers index with the result,
    // so the chart needs at least one axis.
    int axis() const { return std::max(AxisList->currentRow(), 0); }
    // An empty list also gives 0, which is then no valid index; addDataSetPage returns before
    // anything uses it.
    int dataSet() const { return std::max(DataSetList->currentRow(), 0); }
    void showAxis();
    void applyScale();
    void showDataSet();
    void showGraphColour();
    void chooseGraphColour();

    // Held by reference and used by the handlers, so the graph must outlive the dialog.
    TVkGraph& graph_;
};

}  // namespace gridman

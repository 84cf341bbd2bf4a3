#pragma once

#include <QMenu>
#include <QPointer>
#include <QStringList>
#include <string>
#include <vector>

#include "gridfile/format/grid_header.h"
#include "platform/door.h"
#include "platform/ui/chart/chart.h"
#include "ui/frame/graph/graph_data.h"

class QListWidget;

namespace gridman LU_DOOR {

enum class GraphMode { Histogram, CrossSection, VisibilityProfile };

/// The items of the graph's menu.
enum class GraphCommand { Customize, Print, UndoZoom, Maximize, Legend, GraphData, Bitmap, Metafile, Text };

/// What the graph knows of a y axis beyond how it is drawn.
struct tcrossGraphAxisInfo {
    GridUnitCode unit = GridUnitCode::UserDefined;
    GridUnitCode coordinateUnit = GridUnitCode::Unknown;  ///< of its first profile
    platform::ui::ChartRange range = {};                  ///< of its values, until the user sets a scale by hand
};

/// The chart of the tools: a histogram, the profiles of a cross section on up to six stacked axes, or a line of sight.
/// The right button, the menu key and Shift+F10 bring up its menu, from which it is customised, printed and exported.
///
///     graph->names = {gridFileName(grid)};
///     graph->histogram = grid.surface->histogram;
///     graph->SetGraphMode(GraphMode::Histogram);
class TVkGraph : public platform::ui::ChartView {
public:
    explicit TVkGraph(QWidget* parent = nullptr);

    /// The data of the three modes. The histogram is borrowed, and only read by `SetGraphMode`.
    const gridfile::ValueHistogram* histogram = nullptr;
    CrossSectionGraphData crossSection;
    std::vector<PTPProfileSample> profilePoints;
    /// The name of the histogram, or of each profile of the cross section.
    QStringList names;
    /// Where the dialogs of the exports start; while it is empty, in `LastOutputDirectory`.
    std::string exportFolder;

    /// Replaces all data sets. The visibility profile keeps the titles that the form gave the axes.
    void SetGraphMode(GraphMode mode);

    /// The form's list then names the data sets, and a double click in it recolours one. A companion, such as a
    /// splitter's handle, is shown and hidden with its control.
    void AttachLegend(QListWidget* list, QWidget* companion = nullptr);
    void AttachGraphData(QWidget* table, QWidget* companion = nullptr);
    void ShowLegend(bool shown);
    void ShowGraphData(bool shown);

    void MenuCommand(GraphCommand command);
    QMenu* const PopupMenu2 = new QMenu(this);

    tcrossGraphAxisInfo& axisInfo(int axis) { return axes_.at(axis); }
    /// Converts the values of an axis from one distance unit to another, names it after that and scales it anew.
    void setAxisUnit(int axis, GridUnitCode unit);
    /// Lets the user choose a data set's colour.
    void chooseDataSetColour(int dataSet);
    /// Asks for a colour, with the custom colours that all graphs share.
    static std::optional<QColor> chooseColour(const QColor& initial);

    /// These convert a distance to metres and back. What is no distance stays as it is.
    static double ToMetres(GridUnitCode unit, double value);
    static double FromMetres(GridUnitCode unit, double metres);

    /// The data as lines of comma-separated values.
    QString dataAsText() const;

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    /// A control of the form that the menu shows and hides.
    struct Attachment {
        QPointer<QWidget> control;
        QPointer<QWidget> companion;
        QAction* item = nullptr;

        bool isHidden() const { return control && control->isHidden(); }
        void show(bool shown, const char* hidingText, const char* showingText) const;
    };

    void fillMenu();
    void loadHistogram(platform::ui::Chart& chart);
    void loadCrossSection(platform::ui::Chart& chart);
    void loadVisibilityProfile(platform::ui::Chart& chart);
    int axisFor(const CrossSectionProfile& profile, platform::ui::Chart& chart);
    void fillLegend();

    std::optional<std::string> chooseExportFile(const QString& filter, const std::string& extension) const;
    void ExportText() const;
    void exportBitmap() const;
    void exportMetafile() const;

    std::optional<GraphMode> mode_;
    std::vector<tcrossGraphAxisInfo> axes_ = {tcrossGraphAxisInfo{}};
    std::vector<int> profileOfDataSet_;  ///< data sets stand in the order of their axes
    Attachment legend_;
    Attachment graphData_;
};

}  // namespace gridman

#pragma once

#include <QCheckBox>
#include <QPlainTextEdit>
#include <QStackedWidget>
#include <QTabWidget>
#include <QTimer>

#include "platform/door.h"
#include "platform/ui/value_label.h"
#include "ui/frame/graph/graph.h"
#include "ui/grids/legends/class_statistics.h"
#include "ui/grids/legends/legend_tree.h"

namespace gridman LU_DOOR {

/// The five pages that describe a grid. Metadata, legend and histogram are fetched only for the page that shows, and
/// only once the window is idle, so going through many grids costs nothing. The pages follow the changes of a listed
/// grid, and let go of it when it is closed.
class GridPages : public QTabWidget {
    using ValueLabel = platform::ui::ValueLabel;

    template <class Control>
    Control* control(const char* name) {
        auto* made = new Control(this);
        made->setObjectName(name);
        return made;
    }

public:
    explicit GridPages(QWidget* parent = nullptr);

    /// Has the pages describe this grid; null empties them.
    void showGrid(gridfile::GridHeader* grid);

    void CheckBox1Click();  ///< use closest node value

    QWidget* TabSheet1;  ///< Info
    QWidget* TabSheet3;  ///< Z-units
    QWidget* TabSheet4;  ///< Meta data
    QWidget* TabSheet5;  ///< Legend
    QWidget* TabSheet2;  ///< Histogram

    ValueLabel* CellSize = control<ValueLabel>("CellSize");
    ValueLabel* Units = control<ValueLabel>("Units");
    ValueLabel* Dimensions = control<ValueLabel>("Dimensions");
    ValueLabel* FileSize = control<ValueLabel>("FileSize");
    ValueLabel* XMin = control<ValueLabel>("XMin");
    ValueLabel* XMax = control<ValueLabel>("XMax");
    ValueLabel* YMin = control<ValueLabel>("YMin");
    ValueLabel* YMax = control<ValueLabel>("YMax");
    ValueLabel* Azimuth = control<ValueLabel>("Azimuth");
    ValueLabel* Inclination = control<ValueLabel>("Inclination");
    ValueLabel* SystemName = control<ValueLabel>("SystemName");
    ValueLabel* ZType = control<ValueLabel>("ZType");
    ValueLabel* Description = control<ValueLabel>("Description");
    ValueLabel* ZMin = control<ValueLabel>("ZMin");
    ValueLabel* ZMax = control<ValueLabel>("ZMax");
    QCheckBox* CheckBox1 = control<QCheckBox>("CheckBox1");                      ///< use closest node value
    QPlainTextEdit* Memo1 = control<QPlainTextEdit>("Memo1");                    ///< the metadata
    LegendTree* TreeView1 = control<LegendTree>("TreeView1");                    ///< the legend
    TVkGraph* VkGraph1 = control<TVkGraph>("VkGraph1");                          ///< a continuous grid's histogram
    ClassStatisticsList* ListView1 = control<ClassStatisticsList>("ListView1");  ///< cells by class

protected:
    void showEvent(QShowEvent* event) override;

private:
    void layOut();
    QWidget* addPage(const QString& title, int helpTopic, QWidget* page);
    void showHeader(const gridfile::GridHeader& grid);
    void showSurface(const gridfile::GridHeader& grid);
    void PageControl1Change();  ///< fills the page that shows
    void FillMetadataPage();
    void fillGraph();
    void plot(const gridfile::ValueHistogram* histogram);

    gridfile::GridHeader* grid_ = nullptr;
    QStackedWidget* histogramViews_ = new QStackedWidget(this);
    QTimer whenIdle_;
};

}  // namespace gridman

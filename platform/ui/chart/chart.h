#pragma once

#include <QPixmap>
#include <QWidget>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "platform/door.h"
#include "platform/ui/chart/chart_data.h"

class QPagedPaintDevice;

namespace platform {
namespace ui LU_DOOR {

/// What both kinds of chart can do with their picture.
class ChartWidget : public QWidget {
public:
    using QWidget::QWidget;

    /// Draws the chart as it is zoomed now onto a sheet of `size` at the painter's origin.
    virtual void draw(QPainter& painter, QSizeF size) const = 0;

    QImage toImage(QSize size) const;
    /// These two save the chart as a picture. When that fails they throw, and an older file stays as it was.
    void saveBitmap(const std::string& path, QSize size = {1000, 602}) const;
    /// A placeable Windows metafile; `size` is in hundredths of a millimetre.
    void saveMetafile(const std::string& path, QSize size = {30000, 18000}) const;

    /// Asks for a printer and prints on one page.
    void print();
    void printOn(QPagedPaintDevice& printer) const;

    /// Shows the chart in a window that fills the screen, until Escape.
    void showMaximisedView();

    QSize sizeHint() const override { return {480, 300}; }
    QSize minimumSizeHint() const override { return {200, 140}; }

protected:
    virtual ChartWidget* makeTwin() const = 0;
};

class ChartPlot;
struct ChartZoom;

/// An x-y chart. Dragging a rectangle zooms into it, a double click or Z undoes the zoom, and the values under the
/// cursor are shown. A menu is up to the form (`Qt::CustomContextMenu`).
///
///     view->change([&](Chart& chart) { chart.dataSets.push_back({.label = "Height", .points = points}); });
class ChartView : public ChartWidget {
public:
    explicit ChartView(QWidget* parent = nullptr);
    ~ChartView() override;

    const Chart& chart() const { return chart_; }
    /// Shows another chart, whole.
    void setChart(Chart chart);
    /// Changes the chart in place and keeps the zoom.
    void change(const std::function<void(Chart&)>& edit);

    /// What is in view, zoomed or not; nothing when there is no such axis or no room for a plot.
    std::optional<ChartRange> xRange() const;
    std::optional<ChartRange> yRange(int axis) const;
    /// Where a pair of values lies in the widget.
    QPointF placeOf(int axis, double x, double y) const;

    bool isZoomed() const;
    void undoZoom();

    /// The values that are shown for the cursor; empty while it is outside the plot.
    QString cursorPrompt() const;

    /// While this is set the points are hot spots: it is called with the indexes of the one that the user clicks.
    std::function<void(int dataSet, int point)> onHotSpot;

    void draw(QPainter& painter, QSizeF size) const override;

protected:
    ChartWidget* makeTwin() const override;
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void leaveEvent(QEvent* event) override;

private:
    struct HotSpot {
        int dataSet;
        int point;
    };

    const ChartPlot& plot() const;
    void redraw();
    std::optional<int> axisAt(const QPointF& place) const;
    std::optional<HotSpot> hotSpotAt(const QPointF& place) const;
    void zoomInto(const QRectF& box);
    void paintCursorPrompt(QPainter& painter) const;

    Chart chart_;
    std::unique_ptr<ChartZoom> zoom_;
    mutable std::unique_ptr<ChartPlot> plot_;
    mutable QSize plotSize_;
    QPixmap picture_;  ///< so that following the cursor doesn't draw the data again
    std::optional<QPointF> cursor_;
    std::optional<QPointF> dragStart_;
};

/// A polar chart: lines around a centre.
class PolarView : public ChartWidget {
public:
    explicit PolarView(QWidget* parent = nullptr);

    const PolarChart& chart() const { return chart_; }
    void setChart(PolarChart chart);

    void draw(QPainter& painter, QSizeF size) const override;
    QSize sizeHint() const override { return {220, 200}; }
    QSize minimumSizeHint() const override { return {150, 130}; }

protected:
    ChartWidget* makeTwin() const override;
    void paintEvent(QPaintEvent* event) override;

private:
    PolarChart chart_;
};

}  // namespace ui
}  // namespace platform

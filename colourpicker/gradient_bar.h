#pragma once

#include <QWidget>
#include <functional>
#include <optional>

#include "colourpicker/gradient.h"
#include "platform/door.h"

namespace colourpicker LU_DOOR {

/// The picture of a gradient: the grid's name, its histogram over a value axis, the colour bar, and under it a marker
/// for each visible stop. Markers are dragged, or chosen with the arrow keys and moved with Alt and those.
class GradientBar : public QWidget {
public:
    explicit GradientBar(Gradient& gradient);

    /// Sets the name above the histogram, of which at most the last 40 characters are shown.
    void setTitle(const QString& title);
    const QString& title() const { return title_; }

    /// The middle of the marker that a stop at this fraction of the range has.
    QPoint markerPlace(double fraction) const;

    std::function<void()> onSelected;
    std::function<void()> onMoved;
    std::function<void(double fraction)> onAdd;
    std::function<void(int index)> onChooseColour;

    QSize minimumSizeHint() const override { return {380, 180}; }

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;

private:
    QRect bar() const;
    QRect plot() const;
    /// Where a double click adds a stop: the bar and the row of markers.
    QRect markerRow() const;
    int lastColumn() const { return bar().width() - 1; }
    int columnOf(int index) const;
    double xOf(double value) const;
    std::optional<int> markerAt(QPoint point) const;

    void select(std::optional<int> index);
    void selectNext(int direction);
    void moveSelectedTo(int column);

    void paintHistogram(QPainter& painter) const;
    void paintAxis(QPainter& painter) const;
    void paintMarker(QPainter& painter, int index) const;

    Gradient& gradient_;
    QString title_;
    std::vector<gridfile::HistogramBar> histogram_;  ///< none narrower than a column
    std::optional<int> grabOffset_;                  ///< while a marker is dragged: the pointer's distance from it
};

}  // namespace colourpicker

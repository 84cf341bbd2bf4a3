#pragma once

#include <QFont>
#include <QPen>
#include <QRectF>
#include <vector>

#include "platform/ui/chart/chart_data.h"

class QPainter;

namespace platform {
namespace ui LU_DOOR {

/// How one data set is drawn, once the viewing style has had its say.
struct Ink {
    QColor colour;
    LineType lineType;
    PointType pointType;
    bool takesPointColours;
    bool addsSymbols;  ///< a few along a line, to tell it from others without colour

    QColor colourOf(const ChartPoint& point) const {
        return takesPointColours && point.colour.isValid() ? point.colour : colour;
    }
    QPen pen(const QColor& lineColour) const;
    void drawSymbol(QPainter& painter, const QPointF& centre, const QColor& symbolColour) const;
};

bool drawsSymbols(PlottingMethod method);

/// What both kinds of chart have around their plot: desk, titles, legend, fonts and colours.
class ChartSheet {
public:
    struct LegendEntry {
        const DataSet* dataSet;
        PlottingMethod method;
    };

    /// `entries` has one element for each data set, in their order.
    ChartSheet(const ChartStyle& style, std::vector<LegendEntry> entries, QSizeF size, const QFont& font);

    /// The style with its colours as they are drawn.
    const ChartStyle& style() const { return style_; }
    const QFont& labelFont() const { return labelFont_; }
    const QFont& axisTitleFont() const { return axisTitleFont_; }
    double lineHeight() const { return lineHeight_; }
    /// What titles and legend leave free.
    const QRectF& freeArea() const { return freeArea_; }

    Ink inkOf(std::size_t dataSet) const;
    QPen framePen() const;
    QPen gridPen() const;

    /// Paints desk, titles and legend.
    void paint(QPainter& painter) const;

private:
    struct LegendPlace {
        std::size_t dataSet;
        QRectF box;
    };

    double layOutLegend(double width);
    void paintLegendEntry(QPainter& painter, const LegendPlace& place) const;

    ChartStyle style_;
    std::vector<LegendEntry> entries_;
    QSizeF size_;
    QFont labelFont_;
    QFont axisTitleFont_;
    QFont mainTitleFont_;
    double lineHeight_;
    QRectF mainTitleBox_;
    QRectF subTitleBox_;
    QRectF freeArea_;
    std::vector<LegendPlace> legend_;
};

/// Draws `text` aligned in `box`, shortened if it is too wide.
void drawFittedText(QPainter& painter, const QRectF& box, int alignment, const QString& text);

}  // namespace ui
}  // namespace platform

#include <QPainter>
#include <QtMath>
#include <algorithm>

#include "platform/ui/chart/chart_plot.h"

namespace platform::ui {
namespace {

QPointF direction(double degrees) {
    return {std::cos(qDegreesToRadians(degrees)), -std::sin(qDegreesToRadians(degrees))};
}

bool hasValue(const ChartPoint& point) {
    return std::isfinite(point.x) && std::isfinite(point.y) && point.y >= 0;
}

/// The dial, around the painter's origin.
void paintDial(QPainter& painter, const ChartSheet& sheet, const ChartScale& scale, double radius) {
    const double line = sheet.lineHeight();
    const bool isRoomy = radius > 6 * line;
    const bool labelsRings = radius > 9 * line;
    const bool hasGrid = sheet.style().gridLines != GridLines::None;
    painter.setPen(sheet.framePen());
    painter.setBrush(sheet.style().graphBackground);
    painter.drawEllipse(QPointF(), radius, radius);
    painter.setBrush(Qt::NoBrush);
    painter.setFont(sheet.labelFont());
    for (int bearing = 0; bearing < 360; bearing += isRoomy ? 30 : 45) {
        const QPointF outwards = direction(90 - bearing);
        painter.setPen(sheet.gridPen());
        if (hasGrid) painter.drawLine(QPointF(), radius * outwards);
        if (!isRoomy && bearing % 90 != 0) continue;
        const QString label = QString::number(bearing) + QChar(0xB0);
        const double width = QFontMetricsF(sheet.labelFont()).horizontalAdvance(label);
        const QPointF centre = (radius + 4) * outwards + QPointF(outwards.x() * width / 2, outwards.y() * line / 2);
        painter.setPen(sheet.style().textColour);
        painter.drawText(QRectF(centre, QSizeF(0, 0)), Qt::AlignCenter | Qt::TextDontClip, label);
    }
    for (const double mark : scale.marks()) {
        const double ring = scale.fractionOf(mark) * radius;
        if (ring < 1 || ring > radius - 1 || !hasGrid) continue;
        painter.setPen(sheet.gridPen());
        painter.drawEllipse(QPointF(), ring, ring);
        painter.setPen(sheet.framePen());
        if (labelsRings) painter.drawText(QPointF(3, -ring - 3), scale.label(mark));
    }
}

}  // namespace

void paintPolarChart(QPainter& painter, const PolarChart& chart, QSizeF size, const QFont& font) {
    constexpr double roomAtRim = 1.05;
    constexpr qsizetype symbolsPerLine = 8;
    std::vector<ChartSheet::LegendEntry> entries;
    double longest = 0;
    for (const DataSet& set : chart.dataSets) {
        entries.push_back({&set, PlottingMethod::Line});
        for (const ChartPoint& point : set.points) longest = hasValue(point) ? std::max(longest, point.y) : longest;
    }
    const ChartSheet sheet(chart, std::move(entries), size, font);
    sheet.paint(painter);
    const QRectF area = sheet.freeArea();
    const double radius = std::min(area.width() / 2 - 2.2 * sheet.lineHeight(), area.height() / 2 - sheet.lineHeight());
    if (radius <= 0) return;

    const ChartScale scale({0, longest * roomAtRim}, 6, ChartScale::Ends::OnMarks);
    painter.save();
    painter.translate(area.center());
    paintDial(painter, sheet, scale, radius);
    for (std::size_t index = 0; index < chart.dataSets.size(); ++index) {
        QPolygonF line;
        for (const ChartPoint& point : chart.dataSets[index].points) {
            if (hasValue(point)) line << scale.fractionOf(point.y) * radius * direction(point.x);
        }
        const Ink ink = sheet.inkOf(index);
        painter.setPen(ink.pen(ink.colour));
        painter.drawPolyline(line);
        for (qsizetype at = 0; ink.addsSymbols && at < line.size(); at += line.size() / symbolsPerLine + 1) {
            ink.drawSymbol(painter, line[at], ink.colour);
        }
    }
    painter.restore();
}

}  // namespace platform::ui

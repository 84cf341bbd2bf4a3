/*
 * Draws what surrounds the plot (desk, titles and legend) and decides how each data set looks. The
 * constructor cuts its parts off the free area in turn, titles from the top and the legend from
 * the bottom, and what remains is for the plot. Colours come from a copy of the style in which
 * monochrome is already settled. Plot and legend get their ink from the same method, so that a
 * sample matches its data.
 */
#include "platform/ui/chart/chart_sheet.h"

#include <QPainter>
#include <algorithm>
#include <array>

namespace platform::ui {
namespace {

constexpr double symbolRadius = 3.2;
constexpr double sampleWidth = 26;
constexpr double sampleGap = 6;
// The first five line types differ in pattern, the last two only in width.
constexpr int lineTypesToTellApart = 5;

// Both monochrome styles lose their colours here, once, so that the painting of desk, frame and
// text need not ask for the viewing style.
ChartStyle asDrawn(ChartStyle style) {
    if (style.viewingStyle != ViewingStyle::Colour) {
        style.deskColour = style.shadowColour = style.graphBackground = Qt::white;
        style.textColour = style.graphForeground = Qt::black;
    }
    return style;
}

/// Texts grow a little with the sheet.
QFont scaled(QFont font, const ChartStyle& style, QSizeF size, double factor, bool bold = false) {
    // Indexed by FontSize, so the order must be that of its enumerators: Large, Medium, Small.
    constexpr std::array<double, 3> pixels{13, 12, 10.5};
    // A sheet of 720 by 430 counts as 1, and the tighter direction decides. From 864 by 516 the
    // factor stays at 1.2, so medium labels get 14 pixels (12 * 1.2, rounded).
    const double roominess = std::clamp(std::min(size.width() / 720, size.height() / 430), 0.85, 1.2);
    font.setPixelSize(qRound(pixels.at(static_cast<std::size_t>(style.fontSize)) * roominess * factor));
    font.setBold(bold);
    font.setHintingPreference(QFont::PreferVerticalHinting);
    return font;
}

QColor mixed(const QColor& a, const QColor& b, double shareOfB) {
    const auto mix = [shareOfB](int from, int to) { return qRound(from + shareOfB * (to - from)); };
    return {mix(a.red(), b.red()), mix(a.green(), b.green()), mix(a.blue(), b.blue())};
}

// In units of the symbol radius, with y growing downwards, so -1.3 is an upper tip. The default
// serves the squares; drawSymbol handles circles, plus and cross without an outline.
QPolygonF outlineOf(PointType type) {
    switch (type) {
        case PointType::Diamond:
        case PointType::SolidDiamond: return {{0, -1.3}, {1.3, 0}, {0, 1.3}, {-1.3, 0}};
        case PointType::UpTriangle:
        case PointType::SolidUpTriangle: return {{0, -1.3}, {1.2, 0.85}, {-1.2, 0.85}};
        case PointType::DownTriangle:
        case PointType::SolidDownTriangle: return {{0, 1.3}, {1.2, -0.85}, {-1.2, -0.85}};
        default: return {{-0.9, -0.9}, {0.9, -0.9}, {0.9, 0.9}, {-0.9, 0.9}};
    }
}

bool isSolid(PointType type) {
    return type == PointType::SolidCircle || type == PointType::SolidSquare || type == PointType::SolidDiamond ||
           type == PointType::SolidUpTriangle || type == PointType::SolidDownTriangle;
}

}  // namespace

QPen Ink::pen(const QColor& lineColour) const {
    // Dash lengths count in pen widths, so a 5 is 7.5 units long here. Round caps add half a width
    // at each end: a dash of 0.5 shows as 1.5 and leaves 1.5 of a gap of 2.5.
    QPen pen(lineColour, 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
    switch (lineType) {
        case LineType::ThinSolid: break;
        case LineType::Dashed: pen.setDashPattern({5, 3}); break;
        case LineType::Dot: pen.setDashPattern({0.5, 2.5}); break;
        case LineType::DashDot: pen.setDashPattern({5, 2.5, 0.5, 2.5}); break;
        case LineType::DashDotDot: pen.setDashPattern({5, 2.5, 0.5, 2.5, 0.5, 2.5}); break;
        case LineType::MediumSolid: pen.setWidthF(2.4); break;
        case LineType::ThickSolid: pen.setWidthF(3.6); break;
    }
    return pen;
}

void Ink::drawSymbol(QPainter& painter, const QPointF& centre, const QColor& symbolColour) const {
    painter.setPen(QPen(symbolColour, 1.2));
    painter.setBrush(isSolid(pointType) ? QBrush(symbolColour) : QBrush());
    if (pointType == PointType::Plus || pointType == PointType::Cross) {
        const QPointF arm = symbolRadius * (pointType == PointType::Plus ? QPointF(1.25, 0) : QPointF(1, 1));
        // The arm turned by a quarter: for a plus, (4, 0) becomes (0, 4).
        const QPointF across(-arm.y(), arm.x());
        painter.drawLine(centre - arm, centre + arm);
        painter.drawLine(centre - across, centre + across);
    } else if (pointType == PointType::Circle || pointType == PointType::SolidCircle) {
        painter.drawEllipse(centre, 0.9 * symbolRadius, 0.9 * symbolRadius);
    } else {
        painter.drawPolygon(
            QTransform(symbolRadius, 0, 0, symbolRadius, centre.x(), centre.y()).map(outlineOf(pointType)));
    }
}

// Relies on the order of PlottingMethod, where Point and the PointsPlus methods come first. A new
// method must be placed on the right side of that border.
bool drawsSymbols(PlottingMethod method) {
    return method <= PlottingMethod::PointsPlusBestFitCurve;
}

void drawFittedText(QPainter& painter, const QRectF& box, int alignment, const QString& text) {
    // Measures with the painter's font, which must be set before the call. The extra 1 keeps
    // rounding from shortening a text that just fits its box.
    const QString fitted = QFontMetricsF(painter.font()).elidedText(text, Qt::ElideMiddle, box.width() + 1);
    painter.drawText(box, alignment | Qt::TextDontClip | Qt::TextSingleLine, fitted);
}

// labelFont_ has to be declared before lineHeight_, whose value is measured from it.
ChartSheet::ChartSheet(const ChartStyle& style, std::vector<LegendEntry> entries, QSizeF size, const QFont& font)
    : style_(asDrawn(style)),
      entries_(std::move(entries)),
      size_(size),
      labelFont_(scaled(font, style, size, 1)),
      axisTitleFont_(scaled(font, style, size, 1.08)),
      mainTitleFont_(scaled(font, style, size, 1.35, true)),
      lineHeight_(QFontMetricsF(labelFont_).height()) {
    const double margin = 0.7 * lineHeight_;
    freeArea_ = QRectF({}, size).adjusted(margin, margin, -margin, -margin);
    const auto takeLine = [this](const QString& text, const QFont& textFont) {
        QRectF box = freeArea_;
        box.setHeight(text.isEmpty() ? 0 : 1.2 * QFontMetricsF(textFont).height());
        freeArea_.setTop(box.bottom());
        return box;
    };
    mainTitleBox_ = takeLine(style.mainTitle, mainTitleFont_);
    subTitleBox_ = takeLine(style.subTitle, axisTitleFont_);

    const double legendHeight = layOutLegend(freeArea_.width());
    // A legend that would take more than a third of the free height is dropped whole, to leave the
    // plot its room.
    if (legendHeight > freeArea_.height() / 3) legend_.clear();
    if (legend_.empty()) return;
    for (LegendPlace& place : legend_) place.box.translate(freeArea_.left(), freeArea_.bottom() - legendHeight);
    freeArea_.setBottom(freeArea_.bottom() - legendHeight - margin / 2);
}

/// Sets the entries in centred lines, from the origin down, and answers with their height.
double ChartSheet::layOutLegend(double width) {
    const auto isLabelled = [](const LegendEntry& entry) { return !entry.dataSet->label.isEmpty(); };
    // With fewer than two labels there is nothing to tell apart. Past this line at least two
    // entries get placed, so endLine can rely on legend_.back().
    if (!style_.showsLegend || std::ranges::count_if(entries_, isLabelled) < 2) return 0;

    const double gap = 1.2 * lineHeight_;
    const double pitch = 1.2 * lineHeight_;
    QPointF next;
    std::size_t lineStart = 0;
    const auto endLine = [&] {
        // The room that the last entry leaves at the right. With a width of 400 and entries ending
        // at 304, the line moves right by 48.
        const double free = width - legend_.back().box.right();
        for (; lineStart < legend_.size(); ++lineStart) legend_[lineStart].box.translate(free / 2, 0);
        next = {0, next.y() + pitch};
    };
    for (std::size_t index = 0; index < entries_.size(); ++index) {
        if (!isLabelled(entries_[index])) continue;
        const double textWidth = QFontMetricsF(labelFont_).horizontalAdvance(entries_[index].dataSet->label);
        const double entryWidth = std::min(sampleWidth + sampleGap + textWidth, width);
        // The first entry of a line needs no test, as its width is already limited to that of the
        // legend; its text is shortened when painted.
        if (next.x() > 0 && next.x() + entryWidth > width) endLine();
        legend_.push_back({index, QRectF(next, QSizeF(entryWidth, pitch))});
        next.rx() += entryWidth + gap;
    }
    endLine();
    return next.y();
}

Ink ChartSheet::inkOf(std::size_t dataSet) const {
    static constexpr std::array symbols{PointType::SolidCircle,
                                        PointType::Square,
                                        PointType::SolidUpTriangle,
                                        PointType::Diamond,
                                        PointType::Cross,
                                        PointType::SolidSquare,
                                        PointType::Circle,
                                        PointType::SolidDiamond,
                                        PointType::UpTriangle,
                                        PointType::SolidDownTriangle,
                                        PointType::Plus,
                                        PointType::DownTriangle};
    const DataSet& set = *entries_[dataSet].dataSet;
    if (style_.viewingStyle == ViewingStyle::Colour) return {set.colour, set.lineType, set.pointType, true, false};

    const bool withSymbols = style_.viewingStyle == ViewingStyle::MonochromePlusSymbols;
    // Sets 0 to 4 are black, 5 to 9 have grey 75, 10 to 14 grey 150, then black comes again.
    // Without symbols, set 7 with a thin solid line becomes dotted in grey 75, since 7 % 5 is 2.
    const int grey = static_cast<int>(dataSet / lineTypesToTellApart % 3) * 75;
    const bool keepsLineType = withSymbols || set.lineType != LineType::ThinSolid;
    return {QColor(grey, grey, grey),
            keepsLineType ? set.lineType : static_cast<LineType>(dataSet % lineTypesToTellApart),
            symbols[dataSet % symbols.size()], false, withSymbols};
}

QPen ChartSheet::framePen() const {
    return {style_.graphForeground, 1, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin};
}

QPen ChartSheet::gridPen() const {
    QPen pen(mixed(style_.graphBackground, style_.graphForeground, 0.5), 1, Qt::SolidLine, Qt::FlatCap);
    // One on and three off. This needs the flat cap, as the other caps would lengthen the dots.
    pen.setDashPattern({1, 3});
    return pen;
}

void ChartSheet::paint(QPainter& painter) const {
    // Nothing restores these hints here, so they also hold for the panes painted after the sheet.
    painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing);
    painter.fillRect(QRectF({}, size_), style_.deskColour);
    painter.setPen(style_.textColour);
    painter.setFont(mainTitleFont_);
    drawFittedText(painter, mainTitleBox_, Qt::AlignHCenter, style_.mainTitle);
    painter.setPen(mixed(style_.textColour, style_.deskColour, 0.25));
    painter.setFont(axisTitleFont_);
    drawFittedText(painter, subTitleBox_, Qt::AlignHCenter, style_.subTitle);
    painter.setFont(labelFont_);
    for (const LegendPlace& place : legend_) paintLegendEntry(painter, place);
}

void ChartSheet::paintLegendEntry(QPainter& painter, const LegendPlace& place) const {
    const auto& [dataSet, method] = entries_[place.dataSet];
    const Ink ink = inkOf(place.dataSet);
    const QRectF sample(place.box.left(), place.box.center().y() - 5, sampleWidth, 10);
    // A patch of the plot's background shows the sample as it looks in the plot; it is left out
    // where desk and plot have the same colour.
    if (style_.graphBackground != style_.deskColour)
        painter.fillRect(sample.adjusted(-2, -2, 2, 2), style_.graphBackground);
    if (method == PlottingMethod::Bar || method == PlottingMethod::Area) {
        painter.fillRect(sample, ink.colour);
    } else if (method != PlottingMethod::Point) {
        painter.setPen(ink.pen(ink.colour));
        painter.drawLine(QPointF(sample.left(), sample.center().y()), QPointF(sample.right(), sample.center().y()));
    }
    if (drawsSymbols(method) || ink.addsSymbols) ink.drawSymbol(painter, sample.center(), ink.colour);
    painter.setPen(style_.textColour);
    drawFittedText(painter, place.box.adjusted(sampleWidth + sampleGap, 0, 0, 0), Qt::AlignVCenter, dataSet->label);
}

}  // namespace platform::ui

#include "ui/grids/legends/legend_map.h"

#include <QLineF>
#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <ranges>

#include "platform/host_link.h"
#include "platform/text.h"
#include "platform/ui/app.h"
#include "platform/ui/number_text.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/grids/legends/key_labels.h"

namespace gridman {
namespace {

using platform::formatted;

// Fixed distances are in centimetres, so that a legend looks the same in either unit.
constexpr double ClassGap = 1;
constexpr int rampCells = 128;
/// On paper a ramp is at least this long, or its labels would dwarf it.
constexpr double shortestRampInches = 6.5;

constexpr const char* noOutline = "Pen MakePen(0,1,1677215)";

std::string solid(gridfile::Rgb colour) {
    return formatted("%sBrush MakeBrush(2,%u,1677215)", noOutline, gridfile::packHostColour(colour));
}

double cellLengthOf(const LegendSettings& settings) {
    return settings.isVertical ? settings.cellHeight : settings.cellWidth;
}

double thicknessOf(const LegendSettings& settings) {
    return settings.isVertical ? settings.cellWidth : settings.cellHeight;
}

double distanceOf(const LabelStyle& style) {
    return style.offset + style.tickLength;
}

/// Generous: titles and labels add to the key what only the host can measure.
double reachOf(const KeyShape& key, const LegendSettings& settings) {
    double reach = key.length + key.thickness;
    for (const LabelStyle& style : settings.labels) reach += std::abs(style.offset) + style.tickLength;
    return 2 * reach;
}

/// The scale at which the window shows the key and the places where its labels begin, with some room for these.
void makeLabelsFit(LegendSheet& sheet, const KeyShape& key, const LegendSettings& settings) {
    std::vector<double> places;
    for (const LabelKind kind : labelKinds) {
        const LabelStyle& style = settings.labels[kind];
        if (kind == ScaleLabels && !style.isShown) continue;
        places.push_back(style.side == HighSide ? key.thickness + distanceOf(style) : -distanceOf(style));
    }
    const auto [lowest, highest] = std::ranges::minmax(places);
    const double cm = settings.centimetre();
    sheet.dolimite(key.place(5 * cm, highest + (key.isVertical ? 10 : 7) * cm),
                   key.place(5 * cm, lowest - (key.isVertical ? 0 : 5) * cm));
}

/// The first and last cell have the colours of the grid's ends, and every other one that of a value that it covers: of
/// its lowest stop if it has any. Where most cells have one value, as the sea, its colour may show nowhere else.
std::array<gridfile::Rgb, rampCells> rampColours(const LegendSubject& subject) {
    std::array<gridfile::Rgb, rampCells> colours;
    constexpr int last = rampCells - 1;
    for (int cell = 0; cell <= last; ++cell)
        colours[cell] = subject.ColourAtValue(std::lerp(subject.zmin, subject.zmax, double(cell) / last));
    for (const gridfile::ColourInflection& stop : std::views::reverse(subject.stops)) {
        if (!(stop.value > subject.zmin && stop.value < subject.zmax)) continue;
        const int cell = static_cast<int>(rampCells * subject.fractionOf(stop.value));
        colours[std::clamp(cell, 1, last - 1)] = subject.ColourAtValue(stop.value);
    }
    return colours;
}

void DrawColourRamp(LegendSheet& sheet, const KeyShape& key, const LegendSubject& subject) {
    const std::array colours = rampColours(subject);
    for (int cell = 0; cell < rampCells; ++cell) {
        sheet.drawBox({key.place(key.length * cell / rampCells, 0),
                       key.place(key.length * (cell + 1) / rampCells, key.thickness)},
                      solid(colours[cell]));
    }
}

/// Where a value is labelled. The end cells show the ends alone, so that other values belong to the cells between them.
double labelPlace(const KeyShape& key, const LegendSubject& subject, double value) {
    if (value <= subject.zmin || value >= subject.zmax) return key.length * subject.fractionOf(value);
    constexpr double firstMiddle = 1.5 / rampCells;
    return key.length * std::clamp(subject.fractionOf(value), firstMiddle, 1 - firstMiddle);
}

/// The labels of values, percentiles and scale. Entries of one value share their labels.
std::vector<LabelColumn> rampLabels(const KeyShape& key, const LegendSubject& subject, const LegendSettings& settings) {
    std::map<double, std::array<QString, 2>> texts;
    for (int row = 0; row < std::ssize(settings.entries); ++row) {
        const LegendEntry& entry = settings.entries[row];
        if (!entry.value || !entry.percentile) continue;
        if (settings.shows(ValueLabels, row)) texts[*entry.value][ValueLabels] = entry.text(ValueLabels);
        if (settings.shows(PercentileLabels, row))
            texts[*entry.value][PercentileLabels] = entry.text(PercentileLabels) + "%";
    }
    std::vector<LabelColumn> columns;
    for (const LabelStyle& style : settings.labels) columns.push_back({style, distanceOf(style)});
    for (const LabelKind kind : {ValueLabels, PercentileLabels}) {
        columns[kind].spreads = true;
        for (const auto& [value, text] : texts) {
            columns[kind].labels.push_back({text[kind], labelPlace(key, subject, value)});
        }
    }
    const auto marks = subject.scaleMarks(settings.scaleStart, settings.scaleStep);
    if (!settings.labels[ScaleLabels].isShown || !marks) return columns;
    const int decimals = std::max(labelDecimals(settings.scaleStart, 0), labelDecimals(settings.scaleStep, 0));
    for (const double value : *marks) {
        columns[ScaleLabels].labels.push_back(
            {platform::ui::fixedText(value, decimals), key.length * subject.fractionOf(value)});
    }
    return columns;
}

/// They lie on the side of the ramp that is away from their labels.
void DrawLegendTicks(LegendSheet& sheet, const KeyShape& key, const LabelColumn& column, KeyLabels& labels) {
    const LabelStyle& style = column.style;
    const LabelSide side = style.side == HighSide ? LowSide : HighSide;
    for (const auto& [text, along] : column.labels) {
        if (text.isEmpty() || style.tickLength == 0) continue;
        sheet.drawLine(key.beside(side, along, 0), key.beside(side, along, style.tickLength),
                       platform::hostStyle(style.tickPen));
        labels.reserve(side, style.tickLength);
    }
}

void drawRamp(LegendSheet& sheet, const KeyShape& key, const LegendSubject& subject, const LegendSettings& settings) {
    DrawColourRamp(sheet, key, subject);
    if (settings.framesRamp) sheet.drawFrame({QPointF(), key.place(key.length, key.thickness)});
    const std::vector<LabelColumn> columns = rampLabels(key, subject, settings);
    KeyLabels labels(sheet, key);
    for (const LabelColumn& column : columns) DrawLegendTicks(sheet, key, column, labels);

    makeLabelsFit(sheet, key, settings);
    sheet.setScale(std::min(sheet.scale(), key.length / shortestRampInches));
    for (const LabelColumn& column : columns) {
        if (column.labels.size() < 2) continue;
        const double pitch = key.length / static_cast<double>(column.labels.size());
        // A dense scale rather loses labels than makes all texts much smaller.
        if (column.spreads || labels.pitchOf(column) < 1.5 * pitch) labels.fitInto(column, pitch);
    }
    labels.draw(columns);
}

void DrawClassBoxes(LegendSheet& sheet, const KeyShape& key, const LegendSubject& subject,
                    const LegendSettings& settings) {
    const LabelStyle& style = settings.labels[ValueLabels];
    const double cm = settings.centimetre();
    const double boxLength = cellLengthOf(settings);
    const double pitch = boxLength + ClassGap * cm;
    LabelColumn names{style, distanceOf(style) - (style.side == HighSide ? 5 * cm : 0)};
    for (const auto& [name, colour] : subject.classes) {
        const double start = pitch * static_cast<double>(names.labels.size());
        sheet.drawBox({key.place(start, 0), key.place(start + boxLength, key.thickness)},
                      solid(colour) + (settings.framesRamp ? "Pen (1, 2, 0)" : ""));
        names.labels.push_back({name, start + boxLength / 2});
    }
    makeLabelsFit(sheet, key, settings);
    KeyLabels labels(sheet, key);
    labels.fitInto(names, 0.8 * pitch);
    labels.draw({names});
}

/// The two titles above all that is drawn, the other line below it.
void DrawLegendTitles(LegendSheet& sheet, const LegendSettings& settings) {
    const QRectF drawn = sheet.TableExtent();
    const double cm = settings.centimetre();
    const auto textOf = [&](TitleKind kind) {
        return LegendText{settings.titles[kind].text, settings.titles[kind].font};
    };
    const double gap = sheet.measure({"0", settings.labels[ValueLabels].font}).height() / 2;

    double free = drawn.bottom() + gap;
    for (const auto& [kind, rise] : {std::pair(Subtitle, 2 * cm), std::pair(MainTitle, 4 * cm)}) {
        const double height = sheet.measure(textOf(kind)).height();
        if (height == 0) continue;
        const double middle = std::max(drawn.bottom() + rise, free + height / 2);
        sheet.CreateLegendText(textOf(kind), {drawn.left(), middle});
        free = middle + height / 2;
    }
    const double drop = std::max(cm, gap + sheet.measure(textOf(OtherLine)).height() / 2);
    sheet.CreateLegendText(textOf(OtherLine), {drawn.left(), drawn.top() - drop});
}

void DrawLegendFrame(LegendSheet& sheet, const LegendSettings& settings) {
    const double line = sheet.measure({"0", settings.labels[ValueLabels].font}).height();
    sheet.drawFrame(sheet.TableExtent().marginsAdded(QMarginsF() + std::max(settings.centimetre(), line)));
}

}  // namespace

void drawRangeLegend(const LegendTable& table, const LegendSubject& subject, const LegendSettings& settings) {
    const platform::ui::WaitCursor waiting;
    const double cell = cellLengthOf(settings);
    const double boxes = static_cast<double>(subject.classes.size()) * (cell + ClassGap * settings.centimetre());
    const KeyShape key{settings.isVertical, subject.isClassified ? boxes : rampCells * cell, thicknessOf(settings)};
    LegendSheet sheet(table, subject.path, settings, reachOf(key, settings));
    (subject.isClassified ? DrawClassBoxes : drawRamp)(sheet, key, subject, settings);
    DrawLegendTitles(sheet, settings);
    if (settings.framesLegend) DrawLegendFrame(sheet, settings);
    sheet.finish();
}

void drawContourLegend(const LegendTable& table, const std::string& contourTable, std::span<const QString> names,
                       std::span<const contour::ContourLevel> levels, bool asRegions, const LegendSettings& settings) {
    constexpr double pitch = 2;
    constexpr QSizeF boxSize(2, 1);
    constexpr QLineF line(0, 0.2, 3, 0.2);
    constexpr double labelsBegin = 5;

    const platform::ui::WaitCursor waiting;
    const KeyShape key{true, pitch * static_cast<double>(levels.size()), thicknessOf(settings)};
    LegendSheet sheet(table, contourTable, settings, reachOf(key, settings));
    makeLabelsFit(sheet, key, settings);
    LabelColumn column{settings.labels[ValueLabels], labelsBegin - key.thickness};
    for (std::size_t index = levels.size(); index-- > 0;) {
        const contour::ContourLevel& level = levels[index];
        const QPointF corner(0, pitch * static_cast<double>(column.labels.size()));
        if (asRegions) {
            sheet.drawBox({corner, boxSize}, formatted("%sBrush MakeBrush(%d,%d,%d)", noOutline, level.brushPattern,
                                                       level.brushForeColour, level.brushBackColour));
        } else {
            sheet.drawLine(corner + line.p1(), corner + line.p2(), formatted("Pen MakePen(1,2,%d)", level.penColour));
        }
        column.labels.push_back({names[index], corner.y() + (asRegions ? boxSize.height() / 2 : line.y1())});
    }
    KeyLabels labels(sheet, key);
    labels.fitInto(column, pitch);
    labels.draw({column});
    DrawLegendTitles(sheet, settings);
    sheet.finish();
}

}  // namespace gridman

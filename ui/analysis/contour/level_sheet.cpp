#include "ui/analysis/contour/level_sheet.h"

#include <QPainter>
#include <algorithm>
#include <cmath>

#include "ui/analysis/contour/style_choice.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/preferences.h"

namespace gridman {
namespace {

using platform::ui::CellKind;

constexpr int boundDigits = 12;

}  // namespace

QString refusalFor(const LevelList::Room& room) {
    if (std::isinf(room.above)) return TranslateText("Value must be less than ") + limitText(room.below);
    if (std::isinf(room.below)) return TranslateText("Value must be greater than ") + limitText(room.above);
    return TranslateText("Value must lie between %1 and %2").arg(limitText(room.above), limitText(room.below));
}

int decimalsOfBounds(const LevelList& levels) {
    int decimals = DecimalPlaces;
    for (int row = 0; row < levels.count(); ++row) {
        decimals = std::max(decimals, decimalsFor(levels.upper(row) - levels.lower(row)));
    }
    return decimals;
}

LevelSheet::LevelSheet(LevelList* levels, QWidget* parent) : Spreadsheet(parent), levels_(*levels) {
    setColumns({{{}, CellKind::Number, boundDigits, DecimalPlaces},
                {TranslateText("< Value"), CellKind::Number, boundDigits, DecimalPlaces},
                {TranslateText("Colour"), CellKind::Drawn}});
    onEditEnd = [this](int column, int row, bool changed) { return !changed || takeValue(column, row - 1); };
    onDoubleClick = [this](int column, int row) {
        if (column == StyleColumn) chooseStyle(row - 1);
    };
    onDrawCell = [this](QPainter& painter, const QRect& box, int, int row) {
        if (row <= levels_.count()) drawSample(painter, box, levels_.style(row - 1));
    };
}

void LevelSheet::showLevels() {
    const bool hasBands = levels_.hasBands();
    setHeader(LowerColumn, TranslateText(hasBands ? ">= Value" : "Value"));
    setWidth(LowerColumn, hasBands ? boundDigits : 2 * boundDigits);
    setColumnShown(UpperColumn, hasBands);
    const int decimals = decimalsOfBounds(levels_);
    for (const Column column : {LowerColumn, UpperColumn}) setDecimals(column, decimals);
    setRows(levels_.count());
    for (int row = 0; row < levels_.count(); ++row) {
        setNumber(LowerColumn, row + 1, levels_.lower(row));
        setNumber(UpperColumn, row + 1, levels_.upper(row));
    }
    viewport()->update();
}

bool LevelSheet::takeValue(int column, int row) {
    const auto bound = column == LowerColumn ? LevelList::Bound::Lower : LevelList::Bound::Upper;
    const bool isTaken = levels_.edit(row, bound, number(column, row + 1));
    showLevels();
    onEdited(isTaken ? QString() : refusalFor(levels_.roomFor(row, bound)));
    return isTaken;
}

void LevelSheet::chooseStyle(int row) {
    LevelStyle& style = levels_.style(row);
    if (levels_.hasBands()) {
        chooseRegionStyle(*window(), style.brush, style.border);
    } else {
        chooseLineStyle(*window(), style.line);
    }
    viewport()->update();
    onEdited({});
}

void LevelSheet::drawSample(QPainter& painter, const QRect& box, const LevelStyle& style) const {
    constexpr int gap = 6;
    painter.fillRect(box, Qt::white);
    if (levels_.hasBands()) {
        QPen border = style.border.toQPen();
        border.setWidthF(2 * border.widthF());  // half of it lies outside the cell
        painter.setPen(border);
        painter.setBrush(style.brush.toQBrush());
        painter.drawRect(QRectF(box));
    } else {
        const QRect patch(box.topLeft(), QSize(2 * box.height(), box.height()));
        painter.fillRect(patch, QColor::fromRgb(style.line.colour));
        painter.setPen(style.line.toQPen());
        painter.drawLine(patch.right() + gap, box.center().y(), box.right() - gap, box.center().y());
    }
}

}  // namespace gridman

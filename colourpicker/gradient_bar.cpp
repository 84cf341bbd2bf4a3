// Where the parts of the picture lie, and what mouse and keys do to them.
#include "colourpicker/gradient_bar.h"

#include <QMouseEvent>
#include <algorithm>
#include <cmath>

namespace colourpicker {
namespace {

// More than markerReach, so that the marker of a stop at either end of the range still fits into
// the widget.
constexpr int sideMargin = 18;
constexpr int barHeight = 26;
constexpr int markerRowHeight = 34;
// Half the width of the pentagon in paintMarker, so that a press hits a marker just as far out as
// it is drawn.
constexpr int markerReach = 7;
constexpr int columnsOfLongStep = 10;

}  // namespace

GradientBar::GradientBar(Gradient& gradient) : gradient_(gradient) {
    setFocusPolicy(Qt::StrongFocus);
    // Without tracking, move events come only while a button is down, and the cursor would not
    // change over a marker.
    setMouseTracking(true);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void GradientBar::setTitle(const QString& title) {
    constexpr int longest = 40;
    title_ = title.size() > longest ? "..." + title.right(longest) : title;
    update();
}

QRect GradientBar::bar() const {
    // At least 2 wide, so that lastColumn() is never 0 where it is a divisor. A widget 380 wide
    // has a bar of 344 columns, the last of them number 343.
    return {sideMargin, height() - markerRowHeight - barHeight, std::max(width() - 2 * sideMargin, 2), barHeight};
}

QRect GradientBar::plot() const {
    const int line = fontMetrics().height();
    return {QPoint(bar().left(), line + 16), QPoint(bar().right(), bar().top() - line - 16)};
}

QRect GradientBar::markerRow() const {
    return bar().adjusted(-markerReach, 0, markerReach, markerRowHeight);
}

double GradientBar::xOf(double value) const {
    // The half puts x on the middle of a pixel. With a lastColumn() of 343 the fraction 0.5 is
    // column 172, so x is 190.5; the cast in columnOf drops the half again.
    return bar().left() + std::round(gradient_.range().fractionOf(value) * lastColumn()) + 0.5;
}

int GradientBar::columnOf(int index) const {
    return static_cast<int>(xOf(gradient_.at(index).value)) - bar().left();
}

QPoint GradientBar::markerPlace(double fraction) const {
    return {bar().left() + qRound(fraction * lastColumn()), bar().bottom() + markerRowHeight / 2};
}

/// Of markers that cover each other the nearest, and of those on one column the selected one, else the last.
std::optional<int> GradientBar::markerAt(QPoint point) const {
    // markerRow() takes in the bar itself, so it is the second test that keeps a press on the bar
    // from hitting a marker.
    if (!markerRow().contains(point) || point.y() <= bar().bottom()) return {};
    std::optional<int> found;
    int nearest = markerReach;
    for (int index = 0; index < gradient_.count(); ++index) {
        if (!gradient_.isVisible(index)) continue;
        const int distance = std::abs(point.x() - bar().left() - columnOf(index));
        // With markers at columns 100 and 104, a press at column 102 is 2 from both: the later one
        // wins unless the earlier is selected.
        if (distance > nearest || (distance == nearest && found && found == gradient_.selected())) continue;
        found = index;
        nearest = distance;
    }
    return found;
}

void GradientBar::resizeEvent(QResizeEvent*) {
    // The bars depend on the width alone here, so they are kept for paintEvent, which also runs at
    // each step of a drag.
    histogram_ = gradient_.range().bars(lastColumn());
}

void GradientBar::select(std::optional<int> index) {
    gradient_.select(index);
    onSelected();
}

void GradientBar::selectNext(int direction) {
    const std::optional<int> selected = gradient_.selected();
    if (!selected) return select(gradient_.firstVisible());
    // At the first and last stop this asks about -1 and count(), for which isVisible has to be
    // false.
    if (gradient_.isVisible(*selected + direction)) select(*selected + direction);
}

/// It stops one column short of its neighbours, and stays where they leave it no room.
void GradientBar::moveSelectedTo(int column) {
    if (!gradient_.selected()) return;
    const int index = *gradient_.selected();
    const int now = columnOf(index);
    const int lowest = gradient_.isVisible(index - 1) ? columnOf(index - 1) + 1 : 0;
    const int highest = gradient_.isVisible(index + 1) ? columnOf(index + 1) - 1 : lastColumn();
    // Neighbours at 100 and 120 allow 101 to 119. With stops at 10, 10 and 11 the middle one has a
    // lowest of 11 and a highest of 10, bounds that std::clamp must not get; taking in `now` makes
    // both 10.
    column = std::clamp(column, std::min(lowest, now), std::max(highest, now));
    // A press without a move ends here, so the stop keeps its exact value instead of that of its
    // column.
    if (column == now) return;
    gradient_.slide(index, static_cast<double>(column) / lastColumn());
    onMoved();
}

void GradientBar::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    const std::optional<int> hit = markerAt(event->pos());
    select(hit);
    // The offset includes the bar's left edge: a marker at column 100 pressed at x 121 gives 21,
    // and a move to x 131 then asks for column 110.
    if (hit) grabOffset_ = event->pos().x() - columnOf(*hit);
}

void GradientBar::mouseMoveEvent(QMouseEvent* event) {
    if (grabOffset_) return moveSelectedTo(event->pos().x() - *grabOffset_);
    setCursor(markerAt(event->pos()) ? Qt::SizeHorCursor : Qt::ArrowCursor);
}

void GradientBar::mouseReleaseEvent(QMouseEvent*) {
    grabOffset_.reset();
}

void GradientBar::mouseDoubleClickEvent(QMouseEvent* event) {
    grabOffset_.reset();
    if (event->button() != Qt::LeftButton) return;
    if (const std::optional<int> hit = markerAt(event->pos())) {
        select(hit);
        onChooseColour(*hit);
    } else if (markerRow().contains(event->pos())) {
        onAdd(static_cast<double>(event->pos().x() - bar().left()) / lastColumn());
    }
}

void GradientBar::keyPressEvent(QKeyEvent* event) {
    const int key = event->key();
    const bool isBack = key == Qt::Key_Left || key == Qt::Key_Up;
    // QWidget ignores the other keys, which sends them on to the parent: so Insert, Delete and
    // Space reach SColourControl.
    if (!isBack && key != Qt::Key_Right && key != Qt::Key_Down) return QWidget::keyPressEvent(event);
    const int direction = isBack ? -1 : 1;
    if (!event->modifiers().testFlag(Qt::AltModifier)) return selectNext(direction);
    const int step = event->modifiers().testFlag(Qt::ShiftModifier) ? columnsOfLongStep : 1;
    if (const std::optional<int> selected = gradient_.selected())
        moveSelectedTo(columnOf(*selected) + direction * step);
}

void GradientBar::focusInEvent(QFocusEvent* event) {
    QWidget::focusInEvent(event);
    if (!gradient_.selected()) select(gradient_.firstVisible());
}

}  // namespace colourpicker

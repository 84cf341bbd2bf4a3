#pragma once

#include <QApplication>
#include <QMouseEvent>
#include <QScrollBar>

#include "platform/door.h"

namespace platform {
namespace ui LU_DOOR {

/// A list, such as a QTableWidget, whose rows stand in an order that an edit may change. A click that ends the edit
/// hits the row that the user saw there, and so does the second of a double click.
template <class List>
class SortedList : public List {
public:
    explicit SortedList(QWidget* parent = nullptr) : List(parent) {
        this->setFocusPolicy(Qt::TabFocus);  // at a click Qt would end the edit before the list is told of it
        // Whoever has scrolled ends the edit, too. It would go on out of sight.
        List::connect(
            this->verticalScrollBar(), &QScrollBar::actionTriggered, this, [this] { takeFocus(); },
            Qt::QueuedConnection);
    }

protected:
    bool viewportEvent(QEvent* event) override;

    int clickedRow_ = -1;  ///< whoever changes the order keeps it at the same entry

private:
    void takeFocus();
    void takeClick(QPoint place);

    int shift_ = 0;  ///< from where the clicked row was seen to where it is now
};

template <class List>
void SortedList<List>::takeFocus() {
    this->setAutoScroll(false);  // to the row that was edited
    this->setFocus(Qt::MouseFocusReason);
    this->setAutoScroll(true);
}

template <class List>
void SortedList<List>::takeClick(QPoint place) {
    const auto clicked = [this] { return this->model()->index(clickedRow_, 0); };
    const auto top = [&] { return this->visualRect(clicked()).top(); };
    clickedRow_ = this->indexAt(place).row();
    const int seen = top();
    takeFocus();
    if (top() != seen) this->scrollTo(clicked());
    shift_ = top() - seen;
}

template <class List>
bool SortedList<List>::viewportEvent(QEvent* event) {
    const QEvent::Type type = event->type();
    const bool isPress = type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick;
    if (!isPress && type != QEvent::MouseMove && type != QEvent::MouseButtonRelease) return List::viewportEvent(event);

    const auto& mouse = static_cast<const QMouseEvent&>(*event);
    if (type == QEvent::MouseButtonDblClick && shift_ != 0) {
        // An editor that the first click has opened would have taken this one, had the row stayed in its place.
        if (this->viewport()->isAncestorOf(QApplication::focusWidget())) return true;
    } else if (isPress) {
        takeClick(mouse.position().toPoint());
    }
    if (shift_ == 0) return List::viewportEvent(event);
    QMouseEvent meant(type, mouse.position() + QPointF(0, shift_), mouse.globalPosition(), mouse.button(),
                      mouse.buttons(), mouse.modifiers());
    return List::viewportEvent(&meant);
}

}  // namespace ui
}  // namespace platform

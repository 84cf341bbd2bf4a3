#pragma once

#include <QListWidget>
#include <functional>

#include "platform/door.h"

namespace gridman LU_DOOR {

/// A list with several check boxes in front of every item. Items count from 0, boxes from 1. The states belong to the
/// item and move with it. Left and Right choose a box, Space toggles it, Ctrl+C copies the item's text.
class TCheckNListBox : public QListWidget {
public:
    enum class State { Unticked, Ticked, Greyed };

    explicit TCheckNListBox(QWidget* parent = nullptr);

    int numChecks() const { return numChecks_; }
    /// Sets the number of boxes in front of each item, 1 to 255.
    void setNumChecks(int count);
    /// The width of one column of boxes, for a header above them.
    int checkWidth() const;

    State GetState(int item, int check) const;
    void SetState(int item, int check, State state);
    bool GetChecked(int item, int check) const { return GetState(item, check) == State::Ticked; }
    /// Ticks or clears a box, unless it is disabled.
    void SetChecked(int item, int check, bool ticked);
    bool GetCheckEnabled(int item, int check) const;
    void SetCheckEnabled(int item, int check, bool enabled);

    /// The user has changed a box.
    std::function<void(int item, int check)> OnClickCheck;

    /// Lets the user move items by dragging or with Alt+Up and Alt+Down; `onMoved` hears of it afterwards.
    void allowMoving(std::function<void(int from, int to)> onMoved);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    class Delegate;

    QVariant stored(int item, int role, int check) const;
    void store(int item, int role, int check, int value);
    bool pressBoxAt(const QPoint& place);
    void toggle(int item, int check);
    void moveCurrentItem(int step);

    int numChecks_ = 1;
    int focusedCheck_ = 1;
};

}  // namespace gridman

#include "ui/frame/controls/check_list.h"

#include <QKeyEvent>
#include <QPainter>
#include <QStyledItemDelegate>
#include <algorithm>

#include "platform/ui/app.h"

namespace gridman {
namespace {

constexpr int mostChecks = 255;
/// Each box of an item has one data role for its state and one for being disabled, beyond those that forms use.
constexpr int stateRoles = Qt::UserRole + 0x1000;
constexpr int disabledRoles = stateRoles + mostChecks;
constexpr int textGap = 2;

}  // namespace

class TCheckNListBox::Delegate : public QStyledItemDelegate {
public:
    explicit Delegate(TCheckNListBox& list) : QStyledItemDelegate(&list), list_(list) {}

    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        return {QStyledItemDelegate::sizeHint(option, index).width() + boxesWidth(), list_.checkWidth() + textGap};
    }

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        QStyleOptionViewItem text = option;
        text.rect.setLeft(option.rect.left() + boxesWidth());
        QStyledItemDelegate::paint(painter, text, index);
        for (int check = 1; check <= list_.numChecks_; ++check) paintBox(*painter, option, index.row(), check);
    }

private:
    int boxesWidth() const { return list_.numChecks_ * list_.checkWidth() + textGap; }

    void paintBox(QPainter& painter, const QStyleOptionViewItem& option, int item, int check) const {
        const int width = list_.checkWidth();
        const int side = list_.style()->pixelMetric(QStyle::PM_IndicatorWidth);
        const QRect cell(option.rect.left() + (check - 1) * width, option.rect.top(), width, option.rect.height());
        const State state = list_.GetState(item, check);
        const bool isEnabled = list_.isEnabled() && list_.GetCheckEnabled(item, check);

        QStyleOptionButton box;
        box.rect = QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, {side, side}, cell);
        box.palette = option.palette;
        box.palette.setCurrentColorGroup(isEnabled ? QPalette::Active : QPalette::Disabled);
        box.state.setFlag(QStyle::State_Enabled, isEnabled);
        box.state.setFlag(QStyle::State_On, state == State::Ticked);
        box.state.setFlag(QStyle::State_NoChange, state == State::Greyed);
        list_.style()->drawPrimitive(QStyle::PE_IndicatorCheckBox, &box, &painter);
        if ((option.state & QStyle::State_HasFocus) && check == list_.focusedCheck_) {
            painter.save();
            painter.setPen(option.palette.color(QPalette::Highlight));
            painter.drawRect(box.rect.adjusted(0, 0, -1, -1));
            painter.restore();
        }
    }

    TCheckNListBox& list_;
};

TCheckNListBox::TCheckNListBox(QWidget* parent) : QListWidget(parent) {
    setItemDelegate(new Delegate(*this));
    setTextElideMode(Qt::ElideMiddle);
}

void TCheckNListBox::setNumChecks(int count) {
    numChecks_ = std::clamp(count, 1, mostChecks);
    focusedCheck_ = 1;
    scheduleDelayedItemsLayout();
}

int TCheckNListBox::checkWidth() const {
    return fontMetrics().height() + 6;
}

QVariant TCheckNListBox::stored(int row, int role, int check) const {
    return item(row) && check >= 1 && check <= mostChecks ? item(row)->data(role + check) : QVariant();
}

void TCheckNListBox::store(int row, int role, int check, int value) {
    if (item(row) && check >= 1 && check <= mostChecks) item(row)->setData(role + check, value);
}

TCheckNListBox::State TCheckNListBox::GetState(int item, int check) const {
    return static_cast<State>(stored(item, stateRoles, check).toInt());
}

void TCheckNListBox::SetState(int item, int check, State state) {
    store(item, stateRoles, check, static_cast<int>(state));
}

void TCheckNListBox::SetChecked(int item, int check, bool ticked) {
    if (GetCheckEnabled(item, check)) SetState(item, check, ticked ? State::Ticked : State::Unticked);
}

bool TCheckNListBox::GetCheckEnabled(int item, int check) const {
    return !stored(item, disabledRoles, check).toBool();
}

void TCheckNListBox::SetCheckEnabled(int item, int check, bool enabled) {
    store(item, disabledRoles, check, enabled ? 0 : 1);
}

void TCheckNListBox::allowMoving(std::function<void(int from, int to)> onMoved) {
    setDragDropMode(InternalMove);
    connect(model(), &QAbstractItemModel::rowsMoved, this,
            [onMoved = std::move(onMoved)](const QModelIndex&, int from, int, const QModelIndex&, int before) {
                platform::ui::runReported([&] { onMoved(from, before > from ? before - 1 : before); });
            });
}

void TCheckNListBox::toggle(int item, int check) {
    if (item < 0 || !GetCheckEnabled(item, check)) return;
    SetChecked(item, check, !GetChecked(item, check));
    if (OnClickCheck) platform::ui::runReported([&] { OnClickCheck(item, check); });
}

bool TCheckNListBox::pressBoxAt(const QPoint& place) {
    const QModelIndex index = indexAt(place);
    const int check = 1 + (place.x() - visualRect(index).left()) / checkWidth();
    if (!index.isValid() || check > numChecks_) return false;
    focusedCheck_ = check;
    setCurrentIndex(index);
    toggle(index.row(), check);
    return true;
}

void TCheckNListBox::mousePressEvent(QMouseEvent* event) {
    if (!pressBoxAt(event->position().toPoint())) QListWidget::mousePressEvent(event);
}

void TCheckNListBox::mouseDoubleClickEvent(QMouseEvent* event) {
    if (!pressBoxAt(event->position().toPoint())) QListWidget::mouseDoubleClickEvent(event);
}

void TCheckNListBox::moveCurrentItem(int step) {
    const int from = currentRow();
    const int to = from + step;
    if (from >= 0 && to >= 0 && to < count()) model()->moveRow({}, from, {}, step > 0 ? to + 1 : to);
}

void TCheckNListBox::keyPressEvent(QKeyEvent* event) {
    const int key = event->key();
    const bool moves = dragDropMode() == InternalMove && event->modifiers().testFlag(Qt::AltModifier);
    if (moves && (key == Qt::Key_Up || key == Qt::Key_Down)) {
        moveCurrentItem(key == Qt::Key_Up ? -1 : 1);
    } else if (key == Qt::Key_Left || key == Qt::Key_Right) {
        focusedCheck_ = std::clamp(focusedCheck_ + (key == Qt::Key_Left ? -1 : 1), 1, numChecks_);
        viewport()->update();
    } else if (key == Qt::Key_Space) {
        toggle(currentRow(), focusedCheck_);
    } else {
        QListWidget::keyPressEvent(event);
    }
}

}  // namespace gridman

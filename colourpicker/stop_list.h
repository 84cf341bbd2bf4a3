#pragma once

#include <QTableWidget>
#include <functional>

#include "colourpicker/gradient.h"
#include "platform/door.h"
#include "platform/ui/form.h"
#include "platform/ui/sorted_list.h"

namespace colourpicker LU_DOOR {

/// The stops of a gradient as rows of colour, value and percentile. A click on a number, or typing, edits it in place;
/// what is no number leaves it as it was.
class StopList : public platform::ui::SortedList<QTableWidget>, public platform::ui::CheckedField {
public:
    enum Column { SwatchColumn, ValueColumn, PercentileColumn, ColumnCount };

    explicit StopList(Gradient& gradient);

    /// Shows the gradient as it is now, with its selection.
    void showStops();
    /// Takes over what is being typed into a cell, or refuses it in words.
    bool commit() override;

    std::function<void()> onSelected;
    std::function<void()> onEdited;
    std::function<void(int index)> onChooseColour;

    QSize sizeHint() const override;

protected:
    void commitData(QWidget* editor) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;

private:
    QString valueText(double value) const;
    void showStop(int index);
    void select(std::optional<int> index);

    Gradient& gradient_;
    const int decimals_;
    bool isShowing_ = false;
    bool isRefused_ = false;
};

}  // namespace colourpicker

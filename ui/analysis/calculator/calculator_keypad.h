#pragma once

#include <QWidget>
#include <array>
#include <functional>

#include "platform/door.h"

class QGridLayout;
class QLineEdit;
class QPushButton;

namespace gridman LU_DOOR {

/// Puts `text` at the caret, which then stands `stepsBack` before its end. A selection is not replaced.
void insertAtCaret(QLineEdit& edit, const QString& text, int stepsBack = 0);

/// The calculator's keys for digits, operators and functions. They write into a field and leave the focus there.
class CalculatorKeypad : public QWidget {
public:
    CalculatorKeypad(QLineEdit* expression, QWidget* parent);

    /// Called when the key "Grid" is pressed.
    std::function<void()> onGrid;

private:
    QGridLayout* functionKeys();
    QGridLayout* numberKeys();
    QPushButton* key(const QString& caption, const QString& tip, std::function<void()> action);
    QPushButton* functionKey(const QString& caption, const QString& tip, const QString& name = {});
    QPushButton* angleKey(std::size_t index);
    void invertAngleKeys();
    void insertCall(const QString& function);
    void insertBracket();

    QLineEdit& expression_;
    std::array<QPushButton*, 3> angleKeys_{};
    bool isInverse_ = false;
};

}  // namespace gridman

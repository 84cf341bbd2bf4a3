#pragma once

#include <QAbstractSpinBox>
#include <limits>

#include "platform/ui/form.h"

namespace viewer {

/// A field for a number within a range. It shows the number rounded, with the user's signs, and keeps it whole: the
/// value changes only when the user types or steps, and never to one that is refused.
class CTsNumEditCtrl : public QAbstractSpinBox, public platform::ui::CheckedField {
    Q_OBJECT

public:
    static constexpr double largest = std::numeric_limits<float>::max();

    /// What a step beyond the range does.
    enum class Spin { None, Stops, GoesRound };

    explicit CTsNumEditCtrl(QWidget* parent = nullptr);

    /// Sets the range; both ends are allowed.
    void setRange(double minimum, double maximum);
    double GetMin() const { return NumEditMin; }
    double GetMax() const { return NumEditMax; }
    /// Sets the number of decimals; more than 15 are ignored.
    void setDecimals(int decimals);
    /// Gives the field arrows that step through whole numbers.
    void setSpin(Spin spin);

    double value() const { return NumEditValue; }
    /// Whether the user has given it another value since it was last loaded.
    bool isModified() const { return NumEditModified && isValid(); }
    bool isValid() const { return NumEditIsNumber && NumEditInRange; }

    /// Shows a value of the scene, whatever was typed.
    void load(double value);
    /// The same, but a text that the user is typing or has to mend stays.
    void follow(double value);
    /// Shows a value that the user has given through another control.
    void modify(double value);

    /// Takes the typed value, or tells the user why the text is refused and selects it.
    bool commit() override;

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }
    void stepBy(int steps) override;

signals:
    void typed();
    /// The value is meant as it stands: it was stepped to, or the user has left the field.
    void settled();

protected:
    StepEnabled stepEnabled() const override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    /// Whether the text is a number within the range; if not, the user has been told.
    bool CheckNumericField();
    void Validate();
    void ShowValue();

    double NumEditValue = 0;
    int NumEditDecimals = 2;
    double NumEditMin = std::numeric_limits<float>::min();
    double NumEditMax = largest;
    bool NumEditModified = false;
    bool NumEditInRange = true;
    bool NumEditIsNumber = true;
    Spin spin_ = Spin::None;
    bool isTyped_ = false;  ///< the text is the user's own
};

}  // namespace viewer

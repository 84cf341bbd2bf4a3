#pragma once

#include <QLineEdit>
#include <functional>
#include <optional>

#include "platform/door.h"
#include "platform/ui/form.h"

namespace gridman LU_DOOR {

/// Which numbers are refused.
enum tMinCompare { dMinNoCompare, dMinLessThan, dMinLessThanEqualTo };
enum tMaxCompare { dMaxNoCompare, dMaxMoreThan, dMaxMoreThanEqualTo };

enum class FloatFormat { General, Exponent, Fixed, Number, Currency };

/// A field for a number. It shows the number rounded and keeps it whole; what the user types is taken over when the
/// focus moves on, a button acts, or `Value` is read.
///
///     edit->setDigits(DecimalPlaces);
///     edit->setMinimum(0, dMinLessThanEqualTo);
///     edit->OnMinVoid = [] { notice("Cell Size must be greater than 0"); };
class TDoubleEdit : public QLineEdit, public platform::ui::CheckedField {
public:
    explicit TDoubleEdit(QWidget* parent = nullptr);

    /// The number, after committing what was typed; after a refusal it is the last accepted value.
    double Value();
    /// The same, cut towards 0.
    int IntValue();
    /// Sets the number through the limits and the events, as if it were typed.
    void setValue(double value);
    void SetValueUnchecked(double value);

    /// Takes over the text if it differs from the last accepted one. False when that one came back instead.
    bool CommitText();
    /// For a button that is about to act, which goes on with the last accepted value when the field was emptied. What
    /// was typed but is no number is refused in words.
    bool commit() override;

    double MinValue() const { return minValue_; }
    double MaxValue() const { return maxValue_; }
    tMinCompare MinCompare() const { return minCompare_; }
    tMaxCompare MaxCompare() const { return maxCompare_; }
    /// These set a limit, unless it would reach the other while that one is tested.
    void setMinValue(double value);
    void setMaxValue(double value);
    void setMinCompare(tMinCompare compare) { minCompare_ = compare; }
    void setMaxCompare(tMaxCompare compare) { maxCompare_ = compare; }
    /// These set a limit with its test, whatever the other limit is.
    void setMinimum(double value, tMinCompare compare = dMinLessThan);
    void setMaximum(double value, tMaxCompare compare = dMaxMoreThan);
    /// Sets both limits, themselves allowed, and one handler for a number beyond either.
    void setRange(double minimum, double maximum, const std::function<void()>& onVoid);

    int Digits() const { return digits_; }
    /// Sets the decimals: 0 to 18, or 0 to 4 in the general and exponent formats; ignored in integer mode.
    void setDigits(int digits);
    /// Sets 1 to 15 significant digits, for the general and exponent formats.
    void setPrecision(int precision);
    void setFloatFormat(FloatFormat format);
    bool IntegerMode() const { return isIntegerMode_; }
    void setIntegerMode(bool on);
    /// Whether a minus can be typed; at first it cannot.
    void setAllowNegative(bool allowed) { allowsNegative_ = allowed; }
    void setEnabledColor(const QColor& colour);
    void setDisabledColor(const QColor& colour);

    /// Called for a number below or above the limits; the last accepted text is back and the field has the focus.
    std::function<void()> OnMinVoid;
    std::function<void()> OnMaxVoid;
    /// Asked before a new value is taken; false refuses it.
    std::function<bool(double oldValue, double newValue)> OnVerifyValue;
    std::function<void()> OnValueChanged;

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    void takeKey(QKeyEvent* event);
    void ungroupAround(int start);
    bool acceptsTyped(QChar character) const;
    std::optional<double> parsed(QString typed) const;
    QString formatted(double value) const;
    bool admits(double value);
    void takeFocusBack();
    void store(double value, const QString& text);
    void reformat();

    double value_ = 0;
    QString acceptedText_;
    double minValue_ = 0;
    double maxValue_ = 0;
    tMinCompare minCompare_ = dMinNoCompare;
    tMaxCompare maxCompare_ = dMaxNoCompare;
    FloatFormat format_ = FloatFormat::Number;
    int digits_ = 4;
    int precision_ = 15;
    bool isIntegerMode_ = false;
    bool allowsNegative_ = false;
    bool isCommitting_ = false;
};

}  // namespace gridman

#include "ui/frame/controls/double_edit.h"

#include <QKeyEvent>
#include <QScopedValueRollback>
#include <algorithm>
#include <cmath>
#include <limits>

#include "platform/locale_settings.h"
#include "platform/ui/app.h"
#include "platform/ui/double_click.h"
#include "platform/ui/number_text.h"
#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

using namespace platform::ui;

constexpr int longestReal = 22;
constexpr int longestInteger = 14;
constexpr int mostPrecision = 15;
constexpr int typedExponentPrecision = 4;
/// From here on a number has more digits before the decimal sign than mean anything.
constexpr double largestPlain = 1e15;

QChar decimalSign() {
    return QChar(platform::localeSettings().decimalSign);
}

bool mayBeDecimal(QChar character) {
    return character == '.' || character == ',';
}

QString currencySign() {
    return toQt(platform::localeSettings().currencySign);
}

QString withShortExponent(const QString& number) {
    constexpr int mostDigits = 3;
    const qsizetype mark = number.indexOf('E');
    if (mark < 0) return number;
    const QString exponent = number.mid(mark + 1);
    const bool isSigned = exponent.startsWith('-') || exponent.startsWith('+');
    return number.left(mark + 1 + mostDigits + (isSigned ? 1 : 0));
}

/// `decimals`, or as many more as the first three digits of a small number need: 0.00025 must not read as 0.0003.
int decimalsToShow(double value, int decimals) {
    constexpr double roundingNoise = 1e-12;
    const double size = std::abs(value);
    if (decimals == 0 || !(size > roundingNoise && size < 1)) return decimals;
    int needed = 2 - static_cast<int>(std::floor(std::log10(size)));
    for (long digits = std::lround(size * std::pow(10.0, needed)); digits % 10 == 0; digits /= 10) --needed;
    return std::max(needed, decimals);
}

}  // namespace

TDoubleEdit::TDoubleEdit(QWidget* parent) : QLineEdit(parent) {
    setContextMenuPolicy(Qt::PreventContextMenu);
    selectNumberOnDoubleClick(*this);
    reformat();
}

double TDoubleEdit::Value() {
    CommitText();
    return value_;
}

int TDoubleEdit::IntValue() {
    using Limits = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<double>(Value(), Limits::min(), Limits::max()));
}

void TDoubleEdit::setValue(double value) {
    if (!admits(value)) return;
    SetValueUnchecked(value);
    if (OnValueChanged) OnValueChanged();
}

void TDoubleEdit::SetValueUnchecked(double value) {
    store(value, formatted(value));
}

void TDoubleEdit::store(double value, const QString& text) {
    value_ = value;
    acceptedText_ = text;
    setText(text);
    setToolTip(parsed(text) == value ? QString() : exactText(value));
}

void TDoubleEdit::reformat() {
    SetValueUnchecked(value_);
}

bool TDoubleEdit::CommitText() {
    if (isCommitting_ || text() == acceptedText_) return true;
    const QString typed = text().toUpper();
    const std::optional<double> number = parsed(typed);
    bool isAdmitted = false;
    {
        // The handlers may read the value, and their message boxes take the focus.
        const QScopedValueRollback committing(isCommitting_, true);
        setText(acceptedText_);
        isAdmitted = number && admits(*number);
        if (number && !isAdmitted) takeFocusBack();
    }
    if (!isAdmitted) return false;
    store(*number, typed.contains('E') ? exponentText(*number, typedExponentPrecision) : formatted(*number));
    if (OnValueChanged) OnValueChanged();
    return true;
}

bool TDoubleEdit::commit() {
    const QString typed = text();
    const bool isNumber = std::isfinite(parsed(typed.toUpper()).value_or(NAN));
    if (CommitText()) return true;
    if (isNumber) return false;  // its limits have spoken
    if (!hasDigits(typed)) return true;
    plainNotice(TranslateText("This is not a number for this field: ") + typed);
    takeFocusBack();
    return false;
}

std::optional<double> TDoubleEdit::parsed(QString typed) const {
    const std::optional<double> number = parseUserNumber(withShortExponent(typed.remove(currencySign()).trimmed()));
    if (number && isIntegerMode_ && *number != std::trunc(*number)) return {};  // it can still be pasted
    return number;
}

QString TDoubleEdit::formatted(double value) const {
    const bool isHuge = std::abs(value) >= largestPlain;
    switch (isHuge && format_ != FloatFormat::Exponent ? FloatFormat::General : format_) {
        case FloatFormat::Exponent: return exponentText(value, precision_);
        case FloatFormat::Fixed: return fixedText(value, decimalsToShow(value, digits_));
        case FloatFormat::Number: return groupedText(value, decimalsToShow(value, digits_));
        case FloatFormat::Currency: return currencySign() + groupedText(value, digits_);
        case FloatFormat::General: break;
    }
    return toQt(platform::formatNumber(value, platform::NumberStyle::General, precision_)).toUpper();
}

bool TDoubleEdit::admits(double value) {
    const bool isTooLarge = (maxCompare_ == dMaxMoreThan && value > maxValue_) ||
                            (maxCompare_ == dMaxMoreThanEqualTo && value >= maxValue_);
    const bool isTooSmall = (minCompare_ == dMinLessThan && value < minValue_) ||
                            (minCompare_ == dMinLessThanEqualTo && value <= minValue_);
    if (isTooLarge || isTooSmall) {
        takeFocusBack();
        if (const std::function<void()>& event = isTooLarge ? OnMaxVoid : OnMinVoid) event();
        return false;
    }
    return std::isfinite(value) && (!OnVerifyValue || OnVerifyValue(value_, value));
}

void TDoubleEdit::takeFocusBack() {
    setFocus();
    selectAll();
}

void TDoubleEdit::setMinValue(double value) {
    if (maxCompare_ == dMaxNoCompare || value < maxValue_) minValue_ = value;
}

void TDoubleEdit::setMaxValue(double value) {
    if (minCompare_ == dMinNoCompare || value > minValue_) maxValue_ = value;
}

void TDoubleEdit::setMinimum(double value, tMinCompare compare) {
    minValue_ = value;
    minCompare_ = compare;
}

void TDoubleEdit::setMaximum(double value, tMaxCompare compare) {
    maxValue_ = value;
    maxCompare_ = compare;
}

void TDoubleEdit::setRange(double minimum, double maximum, const std::function<void()>& onVoid) {
    setMinimum(minimum);
    setMaximum(maximum);
    OnMinVoid = OnMaxVoid = onVoid;
}

void TDoubleEdit::setDigits(int digits) {
    const int most = format_ == FloatFormat::General || format_ == FloatFormat::Exponent ? 4 : 18;
    if (isIntegerMode_ || digits < 0 || digits > most) return;
    digits_ = digits;
    reformat();
}

void TDoubleEdit::setPrecision(int precision) {
    if (precision < 1 || precision > mostPrecision) return;
    precision_ = precision;
    reformat();
}

void TDoubleEdit::setFloatFormat(FloatFormat format) {
    format_ = format;
    reformat();
}

void TDoubleEdit::setIntegerMode(bool on) {
    if (on) setDigits(0);
    isIntegerMode_ = on;
    updateGeometry();
}

void TDoubleEdit::setEnabledColor(const QColor& colour) {
    QPalette colours = palette();
    colours.setColor(QPalette::Active, QPalette::Base, colour);
    colours.setColor(QPalette::Inactive, QPalette::Base, colour);
    setPalette(colours);
}

void TDoubleEdit::setDisabledColor(const QColor& colour) {
    QPalette colours = palette();
    colours.setColor(QPalette::Disabled, QPalette::Base, colour);
    setPalette(colours);
}

QSize TDoubleEdit::sizeHint() const {
    return minimumSizeHint();
}

QSize TDoubleEdit::minimumSizeHint() const {
    constexpr int frame = 14;
    return {fontMetrics().horizontalAdvance(isIntegerMode_ ? "000,000" : "000,000.0000") + frame,
            QLineEdit::sizeHint().height()};
}

bool TDoubleEdit::acceptsTyped(QChar character) const {
    const QString now = text();
    const int caret = hasSelectedText() ? selectionStart() : cursorPosition();
    const bool isAllSelected = selectionLength() == now.size();
    const qsizetype exponentAt = now.indexOf('E');
    if (now.size() - selectionLength() >= (isIntegerMode_ ? longestInteger : longestReal)) return false;
    if (caret == 0 && now.startsWith('-') && !isAllSelected) return false;
    if (character >= '0' && character <= '9') return true;
    if (character == '-') return (allowsNegative_ && caret == 0) || now.endsWith('E');
    if (mayBeDecimal(character)) {
        const bool isDoubled = caret > 0 && mayBeDecimal(now[caret - 1]);
        return !isDoubled && (exponentAt < 0 || caret <= exponentAt);
    }
    return character == 'E' && !isIntegerMode_ && exponentAt < 0 &&
           std::none_of(now.cbegin() + caret, now.cend(), mayBeDecimal);
}

void TDoubleEdit::keyPressEvent(QKeyEvent* event) {
    const bool isAsWritten = text() == acceptedText_;
    const int start = hasSelectedText() ? selectionStart() : cursorPosition();
    takeKey(event);
    if (isAsWritten && text() != acceptedText_) ungroupAround(std::min(start, cursorPosition()));
}

/// Takes the field's own thousands signs off what is left of its number before `start` and behind the caret. After an
/// edit they no longer stand before three digits each: "1,250" without its last digit is 125, not 1.25.
void TDoubleEdit::ungroupAround(int start) {
    const QChar sign(platform::localeSettings().thousandsSign);
    const int caret = cursorPosition();
    const QString front = text().first(start).remove(sign) + text().sliced(start, caret - start);
    const QString ungrouped = front + text().sliced(caret).remove(sign);
    if (ungrouped == text()) return;
    setText(ungrouped);
    setCursorPosition(static_cast<int>(front.size()));
}

void TDoubleEdit::takeKey(QKeyEvent* event) {
    const bool isCommand = event->modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    if (isCommand || event->text().isEmpty() || !event->text().front().isPrint())
        return QLineEdit::keyPressEvent(event);

    const bool isKeypadDecimal = event->modifiers().testFlag(Qt::KeypadModifier) &&
                                 (event->key() == Qt::Key_Period || event->key() == Qt::Key_Comma);
    const QChar character = isKeypadDecimal ? decimalSign() : event->text().front().toUpper();
    if (acceptsTyped(character)) insert(character);
}

void TDoubleEdit::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    if (!Form::checkCanWait(*this, event->reason())) runReported([this] { commit(); });
}

void TDoubleEdit::hideEvent(QHideEvent*) {
    // What is still unchecked when the form goes was cancelled.
    if (!window()->isVisible()) setText(acceptedText_);
}

}  // namespace gridman

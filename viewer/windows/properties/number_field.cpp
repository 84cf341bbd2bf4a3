/*
 * Turns typed text into a checked number and shows numbers as rounded text. An edit by the user
 * runs `Validate`, which judges the text and takes the number over when it is accepted. Code sets
 * the value through `load`, `follow` or `modify`, which skip that check. Steps and the loss of
 * focus end in `settled`, on which the owner can act.
 */
#include "viewer/windows/properties/number_field.h"

#include <QApplication>
#include <QFocusEvent>
#include <QLineEdit>
#include <QTimer>
#include <algorithm>
#include <cmath>

#include "platform/ui/app.h"
#include "viewer/number_text.h"

namespace viewer {
namespace {

using namespace platform::ui;

/// A text without a number reads as 0 too. A zero is "0" or a decimal sign, then such a sign, then zeros.
bool isWrittenZero(std::string_view text) {
    const auto isSign = [](char c) { return c == '.' || c == ','; };
    if (text.empty()) return true;
    if (text[0] != '0' && !isSign(text[0])) return false;
    // "0", "," and "0,00" pass; "00" and "-0" do not.
    return text.size() == 1 || (isSign(text[1]) && text.find_first_not_of('0', 2) == std::string_view::npos);
}

}  // namespace

CTsNumEditCtrl::CTsNumEditCtrl(QWidget* parent) : QAbstractSpinBox(parent) {
    setAlignment(Qt::AlignRight);
    setSpin(Spin::None);
    // `textEdited` comes from the user's edits but not from `setText`, so `ShowValue` does not set
    // off a new check of its own rounded text.
    connect(lineEdit(), &QLineEdit::textEdited, this, [this] {
        Validate();
        emit typed();
    });
}

void CTsNumEditCtrl::setRange(double minimum, double maximum) {
    NumEditMin = minimum;
    NumEditMax = maximum;
}

void CTsNumEditCtrl::setDecimals(int decimals) {
    if (decimals <= std::numeric_limits<double>::digits10) NumEditDecimals = decimals;
}

void CTsNumEditCtrl::setSpin(Spin spin) {
    spin_ = spin;
    setButtonSymbols(spin == Spin::None ? NoButtons : UpDownArrows);
}

void CTsNumEditCtrl::load(double value) {
    NumEditValue = value;
    NumEditModified = false;
    // The flags are set without a look at the range, so a value of the scene that lies outside it
    // still shows and counts as valid.
    NumEditIsNumber = NumEditInRange = true;
    ShowValue();
}

void CTsNumEditCtrl::follow(double value) {
    NumEditValue = value;
    NumEditModified = false;
    // A refused text keeps its flags and stays for the user to mend. An accepted one stays while
    // the field has the focus, or "1.5" would turn into "1.50" under the user's hands.
    if (isValid() && !(isTyped_ && hasFocus())) ShowValue();
}

void CTsNumEditCtrl::modify(double value) {
    load(value);
    // Must come after `load`, which clears the flag.
    NumEditModified = true;
}

bool CTsNumEditCtrl::commit() {
    if (CheckNumericField()) return true;
    setFocus();
    selectAll();
    return false;
}

QSize CTsNumEditCtrl::sizeHint() const {
    const int digits = spin_ == Spin::None ? 11 : 9;
    return {fontMetrics().horizontalAdvance(QString(digits, '0')) + 8, QAbstractSpinBox::sizeHint().height()};
}

void CTsNumEditCtrl::stepBy(int steps) {
    // The fraction is cut off first: from 12.7 a step up gives 13 and a step down gives 11.
    const double next = std::trunc(NumEditValue) + steps;
    const double within = std::clamp(next, NumEditMin, NumEditMax);
    // With a range of 0 to 359, a step up from 359 gives 360, which is clamped to 359 and becomes
    // 0 + 359 - 359 = 0. A step down from 0 gives 359 in the same way.
    modify(spin_ == Spin::GoesRound && next != within ? NumEditMin + NumEditMax - within : within);
    emit settled();
}

QAbstractSpinBox::StepEnabled CTsNumEditCtrl::stepEnabled() const {
    return spin_ == Spin::None ? StepNone : StepUpEnabled | StepDownEnabled;
}

void CTsNumEditCtrl::focusOutEvent(QFocusEvent* event) {
    QAbstractSpinBox::focusOutEvent(event);
    if (isValid()) {
        ShowValue();
        if (NumEditModified) emit settled();
    } else if (!Form::checkCanWait(*this, event->reason())) {
        // No message box while the focus is still on its way, nor over another.
        QTimer::singleShot(0, this, [this] {
            // By now the focus may have come back, the field may be hidden or another modal window
            // may be open; in these cases the message is dropped.
            if (isVisible() && !hasFocus() && QApplication::activeModalWidget() == window()) commit();
        });
    }
}

bool CTsNumEditCtrl::CheckNumericField() {
    if (isValid()) return true;
    const auto limit = [](double number) { return toQt(platform::localizeNumber(platform::formatFixed(number, 6))); };
    const QString range = QString("Please enter a number between %1 and %2.").arg(limit(NumEditMin), limit(NumEditMax));
    messageBox({.text = NumEditIsNumber ? range : "Please enter a number.", .kind = MessageKind::Warning});
    return false;
}

void CTsNumEditCtrl::Validate() {
    const std::string typedText = toUtf8(text());
    const double number = ParseLocaleNumber(typedText).value_or(0);
    isTyped_ = true;
    // A text that is no number was read as 0 above, so a 0 counts only when it is written as one.
    NumEditIsNumber = number != 0 || isWrittenZero(typedText);
    // A limit may be entered as the field shows it, rounded.
    const double rounding = 0.5 * std::pow(10.0, -NumEditDecimals);
    // With 2 decimals the rounding is 0.005: a maximum of 12.346 shows as 12.35, which is accepted
    // and then clamped to 12.346.
    NumEditInRange = number >= NumEditMin - rounding && number <= NumEditMax + rounding;
    // A refused text leaves the last accepted value in place.
    if (!isValid()) return;
    const double value = std::clamp(number, NumEditMin, NumEditMax);
    NumEditModified = NumEditModified || value != NumEditValue;
    NumEditValue = value;
}

void CTsNumEditCtrl::ShowValue() {
    const QString shown = toQt(platform::formatNumber(NumEditValue, platform::NumberStyle::Fixed, NumEditDecimals));
    // Setting the same text again would needlessly move the cursor and drop the selection.
    if (shown != text()) lineEdit()->setText(shown);
    const bool isRounded = RoundToDecimals(NumEditValue, NumEditDecimals) != NumEditValue;
    setToolTip(isRounded ? toQt(platform::formatNumber(NumEditValue, platform::NumberStyle::General, 12)) : "");
    isTyped_ = false;
}

}  // namespace viewer

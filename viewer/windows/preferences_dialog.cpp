#include "viewer/windows/preferences_dialog.h"

#include <QApplication>
#include <QKeyEvent>
#include <QTimer>

#include "about/product_support.h"
#include "platform/numbers.h"
#include "platform/ui/app.h"
#include "platform/ui/layout.h"

namespace viewer {
namespace {

using namespace platform::ui;

constexpr int preferencesTopic = 30021;

}  // namespace

IntegerField::IntegerField(int lowest, int highest, int value, QWidget* parent)
    : QLineEdit(QString::number(value), parent), lowest_(lowest), highest_(highest), value_(value) {
    setAlignment(Qt::AlignRight);
}

bool IntegerField::commit() {
    const std::optional<std::int64_t> typed = platform::parseInteger(toUtf8(text()));
    if (!typed) return refuse("Please enter an integer.");
    if (*typed < lowest_ || *typed > highest_) {
        return refuse(QString("Please enter an integer between %1 and %2.").arg(lowest_).arg(highest_));
    }
    value_ = static_cast<int>(*typed);
    return true;
}

void IntegerField::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    if (Form::checkCanWait(*this, event->reason())) return;
    // No message box while the focus is still on its way, nor over another.
    QTimer::singleShot(0, this, [this] {
        if (QApplication::activeModalWidget() == window()) commit();
    });
}

bool IntegerField::refuse(const QString& reason) {
    messageBox({.text = reason, .kind = MessageKind::Warning});
    setFocus();
    selectAll();
    return false;
}

CAppPropertiesDlg::CAppPropertiesDlg(CAppProperties& preferences)
    : Form("Preferences"),
      RefreshDelay(control<IntegerField>("RefreshDelay", 1, CAppProperties::longestDelay, preferences.RefreshDelay)),
      Precision(control<IntegerField>("Precision", 0, CAppProperties::mostDecimals, preferences.Precision)) {
    setContent(column({
        fields({{"&Refresh Time:", RefreshDelay, new QLabel("milliseconds")},
                {"&Precision:", Precision, new QLabel("decimal places")},
                {UpdateWhileRendering}}),
        buttonRow({OkButton, CancelButton}),
    }));
    UpdateWhileRendering->setChecked(preferences.UpdateWhileRendering);
    bindOk(OkButton, [this, &preferences] {
        preferences = {static_cast<std::int16_t>(Precision->value()), RefreshDelay->value(),
                       UpdateWhileRendering->isChecked()};
    });
    bindCancel(CancelButton);
    RefreshDelay->setFocus();
}

void CAppPropertiesDlg::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_F1) {
        about::ShowDialogHelp(preferencesTopic);
    } else {
        Form::keyPressEvent(event);
    }
}

}  // namespace viewer

/*
 * Shows the box that a `Message` describes and returns the answer given. A function set through
 * `answerMessagesWith` takes precedence and answers without any window. Otherwise `messageBox`
 * builds a `Box`, `addButtons` fills it from a table and stores its result on each button, and
 * after `exec` the result of the pressed one is read back. The handlers keep the `Message` by
 * reference, which holds because the box ends before `messageBox` returns.
 */
#include "platform/ui/message_box.h"

#include <QLabel>
#include <QMessageBox>
#include <QPointer>
#include <QPushButton>
#include <QShortcut>
#include <QShowEvent>
#include <algorithm>
#include <array>

#include "platform/ui/app.h"
#include "platform/ui/placement.h"

namespace platform::ui {
namespace {

struct ButtonKind {
    const char* caption;
    ModalResult result;
    QMessageBox::ButtonRole role;
};

/// In the order of `MessageButton`.
constexpr std::array<ButtonKind, 11> buttonKinds{{
    {"&Yes", ModalResult::Yes, QMessageBox::YesRole},
    {"&No", ModalResult::No, QMessageBox::NoRole},
    {"OK", ModalResult::Ok, QMessageBox::AcceptRole},
    {"Cancel", ModalResult::Cancel, QMessageBox::RejectRole},
    {"&Abort", ModalResult::Abort, QMessageBox::RejectRole},
    {"&Retry", ModalResult::Retry, QMessageBox::AcceptRole},
    {"&Ignore", ModalResult::Ignore, QMessageBox::AcceptRole},
    {"&All", ModalResult::All, QMessageBox::YesRole},
    {"N&o to All", ModalResult::NoToAll, QMessageBox::NoRole},
    {"Yes to &All", ModalResult::YesToAll, QMessageBox::YesRole},
    {"&Help", ModalResult::None, QMessageBox::HelpRole},
}};

// Empty means that boxes are shown; passing an empty function to `answerMessagesWith` brings them
// back.
std::function<ModalResult(const Message&)> unattendedAnswer;

QMessageBox::Icon iconOf(MessageKind kind) {
    switch (kind) {
        case MessageKind::Warning: return QMessageBox::Warning;
        case MessageKind::Error: return QMessageBox::Critical;
        case MessageKind::Information: return QMessageBox::Information;
        case MessageKind::Confirmation: return QMessageBox::Question;
        case MessageKind::Custom: break;
    }
    return QMessageBox::NoIcon;
}

QString withLineFeeds(QString text) {
    // Pairs go first; the other way round each pair would become two line feeds.
    return text.replace("\r\n", "\n").replace('\r', '\n');
}

void showHelp(const Message& message) {
    openHelp(message.helpFile.isEmpty() ? helpFile() : toUtf8(message.helpFile), message.helpTopic);
}

void addButtons(QMessageBox& box, const Message& message) {
    for (const MessageButton which : message.buttons) {
        const ButtonKind& kind = buttonKinds.at(static_cast<std::size_t>(which));
        QPushButton* button =
            box.addButton(message.translate ? message.translate(kind.caption) : kind.caption, kind.role);
        // `messageBox` reads this after `exec`, whose return value does not identify buttons added
        // with their own caption.
        button->setProperty("modalResult", static_cast<int>(kind.result));
        if (which == message.defaultButton) box.setDefaultButton(button);
        if (which == message.cancelButton) box.setEscapeButton(button);
        if (which == MessageButton::Help) {
            QObject::disconnect(button, &QPushButton::clicked, nullptr, nullptr);  // it must not close the box
            // Connected after the disconnect, which would otherwise remove this handler too.
            QObject::connect(button, &QPushButton::clicked, [&message] { showHelp(message); });
        }
    }
}

/// That of the longest line, within limits. A name without blanks is only broken when it is very long.
int textWidth(const QString& text, const QFontMetrics& font) {
    constexpr int widestLine = 480;
    constexpr int widestName = 640;
    const auto widest = [&](const QStringList& pieces) {
        int width = 0;
        for (const QString& piece : pieces) width = std::max(width, font.horizontalAdvance(piece + ' '));
        return width;
    };
    // A longest line of 700 with words up to 300 gives 480, and the line wraps. A path of 600
    // without blanks gives 600, one of 900 only 640.
    return std::max(std::min(widest(text.split('\n')), widestLine),
                    std::min(widest(text.simplified().split(' ')), widestName));
}

/// It finds its place as it is shown, since only then Qt wraps a long text.
class Box : public QMessageBox {
public:
    explicit Box(const Message& message) : message_(message) { keepAbove(*this, owner_); }

protected:
    void showEvent(QShowEvent* event) override {
        QMessageBox::showEvent(event);
        // Spontaneous events come from the window system, such as on restoring a minimised window;
        // the box then stays where the user left it.
        if (event->spontaneous()) return;
        centreOn(*this, owner_);
        // A negative coordinate means none was given, for each axis by itself: left 100 and top -1
        // keep the centred height. It must follow `centreOn`, whose result `x()` and `y()` read.
        move(message_.left >= 0 ? message_.left : x(), message_.top >= 0 ? message_.top : y());
    }

private:
    const Message& message_;
    const QPointer<QWidget> owner_ = dialogOwner();
};

}  // namespace

ModalResult resultOf(MessageButton button) {
    return buttonKinds.at(static_cast<std::size_t>(button)).result;
}

ModalResult messageBox(const Message& message) {
    if (unattendedAnswer) return unattendedAnswer(message);

    // No widget can be created before the application exists.
    ensureApplication();
    Box box(message);
    box.setWindowTitle(message.caption.isEmpty() ? applicationTitle() : message.caption);
    box.setIcon(iconOf(message.kind));
    box.setTextFormat(Qt::PlainText);
    box.setTextInteractionFlags(Qt::TextSelectableByMouse);
    box.setText(withLineFeeds(message.text));
    box.setInformativeText(message.detail);
    // Runs after `setInformativeText`, which creates the label for the detail. Text such as "<b>"
    // then appears as written.
    for (QLabel* label : box.findChildren<QLabel*>()) label->setTextFormat(Qt::PlainText);
    // Qt gives a detail no more width than the text above it has.
    box.findChild<QLabel*>("qt_msgbox_label")
        ->setMinimumWidth(textWidth(box.text() + '\n' + message.detail, box.fontMetrics()));
    addButtons(box, message);
    new QShortcut(Qt::Key_F1, &box, [&message] { showHelp(message); });
    box.exec();

    // Null if the box was closed without a button; the answer is then that of `cancelButton`.
    const QAbstractButton* pressed = box.clickedButton();
    return pressed ? static_cast<ModalResult>(pressed->property("modalResult").toInt())
                   : resultOf(message.cancelButton);
}

void answerMessagesWith(std::function<ModalResult(const Message&)> answer) {
    unattendedAnswer = std::move(answer);
}

}  // namespace platform::ui

void luShowErrorBox(const char* text) {
    platform::ui::messageBox({.text = QString::fromUtf8(text), .kind = platform::ui::MessageKind::Error});
}

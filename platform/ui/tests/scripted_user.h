// A user for window tests. While one lives it answers every message box, common dialog and modal form that comes up:
//
//     ScriptedUser user;
//     user.willAnswer(ModalResult::Yes);
//     user.willChooseFile(folder + "out.tab");
//     user.willUse<TReproject>([](TReproject& form) {
//         savePicture(form, "reproject");
//         press(form, "Button4");
//         press(form, "OK");
//     });
//     callReprojectGateMode(path);
//     EXPECT_THAT(user.takeMessages(), ElementsAre("Do you want to overwrite the existing File? "));
//
// A message without a prepared answer gets its default button; any other dialog that nobody expects fails the test
// and is cancelled, so that no test hangs. With LUMATRA_PICTURES naming a folder, savePicture writes PNG files there
// (add QT_SCALE_FACTOR=1.5 for 150 percent).
#pragma once

#include <gmock/gmock.h>

#include <QAbstractButton>
#include <QApplication>
#include <QColorDialog>
#include <QDir>
#include <QFileDialog>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPointer>
#include <QPushButton>
#include <QTest>
#include <QTimer>
#include <deque>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "platform/ui/app.h"
#include "platform/ui/form.h"

inline void PrintTo(const QString& text, std::ostream* out) {
    *out << testing::PrintToString(text.toStdString());
}

namespace platform::ui {

/// Writes "<name>.png", or "<name>@150.png" at another scale, into the folder that LUMATRA_PICTURES names.
inline void savePicture(QWidget& window, const QString& name) {
    const QString folder = qEnvironmentVariable("LUMATRA_PICTURES");
    if (folder.isEmpty()) return;
    QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
    const int percent = qRound(100 * window.devicePixelRatioF());
    QDir().mkpath(folder);
    EXPECT_TRUE(
        window.grab().save(folder + "/" + name + (percent == 100 ? "" : "@" + QString::number(percent)) + ".png"));
}

/// Shows a window and waits until it has the keyboard.
inline void showActive(QWidget& window) {
    window.show();
    window.activateWindow();
    EXPECT_TRUE(QTest::qWaitFor([&window] { return QGuiApplication::focusWindow() == window.windowHandle(); }));
    // Without a window manager, a window that is shown a second time is not told that it has the keyboard.
    QApplication::setActiveWindow(&window);
}

/// The control of that object name; throws when there is none.
template <class Control>
Control& controlOf(QWidget& window, const QString& name) {
    auto* found = dynamic_cast<Control*>(window.findChild<QWidget*>(name));
    if (!found) throw std::logic_error("No such control: " + name.toStdString());
    return *found;
}

/// Expects that no two of the visible controls share an accelerator, which would then only move between them.
inline void expectKeysOfTheirOwn(const QWidget& window, const std::string& where) {
    std::map<QKeySequence, QString> owners;
    const auto expectFree = [&](const QString& caption) {
        const QKeySequence key = QKeySequence::mnemonic(caption);
        if (key.isEmpty()) return;
        const auto [owner, isFree] = owners.emplace(key, caption);
        EXPECT_TRUE(isFree) << where << ": " << owner->second.toStdString() << " and " << caption.toStdString();
    };
    for (const QWidget* control : window.findChildren<QWidget*>()) {
        if (!control->isVisible()) continue;
        if (const auto* button = qobject_cast<const QAbstractButton*>(control)) expectFree(button->text());
        if (const auto* card = qobject_cast<const QGroupBox*>(control)) expectFree(card->title());
        if (const auto* label = qobject_cast<const QLabel*>(control); label && label->buddy())
            expectFree(label->text());
    }
}

/// Clicks the visible button that has this object name, or this caption without its "&".
inline void press(QWidget& window, const QString& nameOrCaption) {
    for (QAbstractButton* button : window.findChildren<QAbstractButton*>()) {
        if (!button->isVisible()) continue;
        if (button->objectName() != nameOrCaption && button->text().remove('&') != nameOrCaption) continue;
        EXPECT_TRUE(button->isEnabled()) << nameOrCaption.toStdString() << " is disabled";
        button->setFocus(Qt::MouseFocusReason);
        return button->click();
    }
    ADD_FAILURE() << "No visible button " << nameOrCaption.toStdString();
}

/// Replaces the text of a field key by key. The focus stays in it.
inline void typeInto(QLineEdit* field, const QString& text) {
    field->setFocus();
    field->selectAll();
    if (text.isEmpty()) QTest::keyClick(field, Qt::Key_Delete);
    QTest::keyClicks(field, text);
}

/// The same, and then Tab.
inline void enterInto(QLineEdit* field, const QString& text) {
    typeInto(field, text);
    QTest::keyClick(field, Qt::Key_Tab);
}

/// While one lives, the program takes itself for one that somebody looks at.
class PretendedDisplay {
public:
    PretendedDisplay() { qputenv("QT_QPA_PLATFORM", "xcb"); }
    PretendedDisplay(const PretendedDisplay&) = delete;
    PretendedDisplay& operator=(const PretendedDisplay&) = delete;
    ~PretendedDisplay() { before_.isNull() ? qunsetenv("QT_QPA_PLATFORM") : qputenv("QT_QPA_PLATFORM", before_); }

private:
    const QByteArray before_ = qgetenv("QT_QPA_PLATFORM");
};

class ScriptedUser : public QObject {
public:
    ScriptedUser() { ensureApplication().installEventFilter(this); }

    ~ScriptedUser() override {
        EXPECT_TRUE(answers_.empty()) << "An expected question was not asked";
        EXPECT_TRUE(steps_.empty()) << "An expected dialog did not come up";
    }

    /// For the next message box that has more than one button.
    void willAnswer(ModalResult answer) { answers_.push_back(answer); }

    /// For the next modal dialog other than a message box. If it is still open after `use`, it is cancelled.
    template <class Dialog = QDialog>
    void willUse(std::function<void(Dialog&)> use) {
        steps_.emplace_back([use = std::move(use)](QDialog& dialog) {
            auto* expected = dynamic_cast<Dialog*>(&dialog);
            ASSERT_TRUE(expected) << "Another dialog came up: " << dialog.windowTitle().toStdString();
            use(*expected);
        });
    }

    void willCancel() {
        willUse<QDialog>([](QDialog& dialog) { dialog.reject(); });
    }

    /// A file or folder, in the next file dialog; several files as "\"a\" \"b\"".
    void willChooseFile(const std::string& path) {
        willUse<QFileDialog>([path](QFileDialog& dialog) {
            controlOf<QLineEdit>(dialog, "fileNameEdit").setText(toQt(path));
            static_cast<QDialog&>(dialog).accept();
        });
    }

    void willChooseColour(const QColor& colour) {
        willUse<QColorDialog>([colour](QColorDialog& dialog) {
            dialog.setCurrentColor(colour);
            dialog.accept();
        });
    }

    /// The texts of the message boxes since the last call.
    std::vector<std::string> takeMessages() { return std::exchange(messages_, {}); }

    /// Sees every message box before it is answered.
    std::function<void(QMessageBox&)> onMessage;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override {
        if (event->type() != QEvent::Show) return false;
        const QPointer<QDialog> dialog = qobject_cast<QDialog*>(watched);
        if (dialog && dialog->isModal()) {
            QTimer::singleShot(0, this, [this, dialog] { serve(dialog); });
        }
        return false;
    }

private:
    void serve(const QPointer<QDialog>& dialog) {
        if (!dialog || !dialog->isVisible()) return;
        if (auto* box = qobject_cast<QMessageBox*>(dialog)) return answer(*box);
        if (steps_.empty()) {
            ADD_FAILURE() << "Unexpected dialog: " << dialog->windowTitle().toStdString();
        } else {
            const auto step = std::move(steps_.front());
            steps_.pop_front();
            showActive(*dialog);
            EXPECT_NO_THROW(step(*dialog));
        }
        if (dialog && dialog->isVisible()) dialog->reject();
        if (dialog && dialog->isVisible()) dialog->hide();
    }

    void answer(QMessageBox& box) {
        messages_.push_back(box.text().toStdString());
        if (onMessage) onMessage(box);
        if (!box.isVisible()) return;
        QAbstractButton* chosen = box.defaultButton() ? box.defaultButton() : box.buttons().front();
        if (box.buttons().size() > 1 && !answers_.empty()) {
            const ModalResult wanted = answers_.front();
            answers_.pop_front();
            if (QAbstractButton* button = buttonFor(box, wanted)) {
                chosen = button;
            } else {
                ADD_FAILURE() << "The answer doesn't fit: " << messages_.back();
            }
        }
        chosen->click();
    }

    static QAbstractButton* buttonFor(const QMessageBox& box, ModalResult result) {
        for (QAbstractButton* button : box.buttons()) {
            if (button->property("modalResult") == static_cast<int>(result)) return button;
        }
        // The file dialog's own question has Qt's standard buttons.
        return result == ModalResult::Yes ? box.button(QMessageBox::Yes) : box.button(QMessageBox::No);
    }

    std::deque<ModalResult> answers_;
    std::deque<std::function<void(QDialog&)>> steps_;
    std::vector<std::string> messages_;
};

}  // namespace platform::ui

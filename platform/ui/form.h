#pragma once

#include <QDialog>
#include <QPointer>
#include <functional>
#include <utility>

#include "platform/door.h"
#include "platform/ui/modal_result.h"

class QAbstractButton;
class QEventLoop;
class QPushButton;

namespace platform {
namespace ui LU_DOOR {

/// A control whose text has to be checked before its form acts on it.
class CheckedField {
public:
    virtual ~CheckedField() = default;
    /// Takes over what was typed. False when it was refused; the user has then been told.
    virtual bool commit() = 0;
};

/// The names of the user's settings that hold a window's place. Without width and height only the position is kept.
struct PlaceNames {
    const char* top;
    const char* left;
    const char* width = nullptr;
    const char* height = nullptr;
};

/// A window with a fixed order of events:
///
///   constructor, `FormShow` (at every showing), a button's result and then its handler (which may take the result
///   back), `FormCloseQuery` (may refuse), `FormClose` (sees the result), `FormHide`, `showModal` returns, destructor.
///
/// A form belongs to whoever made it, never to another window. The Tab key follows the order of its layouts.
///
///     class TExample : public Form {
///     public:
///         TExample() : Form("Example") {
///             setContent(column({fields({{"&Name:", Edit1}}), buttonRow({Button1, Button2})}));
///             bindOk(Button1, [this] { Button1Click(); });
///             bindCancel(Button2);
///         }
///         QLineEdit* Edit1 = control<QLineEdit>("Edit1");
///         QPushButton* Button1 = control<QPushButton>("Button1", "OK");
///         QPushButton* Button2 = control<QPushButton>("Button2", "Cancel");
///     };
class Form : public QDialog {
public:
    using Handler = std::function<void()>;

    explicit Form(const QString& caption = {}, int helpTopic = 0);
    ~Form() override;

    /// Shows the form and returns when it closes, or with `Cancel` when it hides itself without a result.
    /// It stands over `owner`, by default over the active window.
    ModalResult showModal(QWidget* owner = nullptr);
    /// Shows the form beside the others and brings it to the front. It stands over `owner`, by default over the host's
    /// window; a modal owner doesn't block it.
    void showModeless(QWidget* owner = nullptr);

    ModalResult modalResult() const { return result_; }
    /// Sets the result. Any but `None` closes the form: after the running handler, or at once outside of one.
    void setModalResult(ModalResult result);

    /// Shows or hides the form, with `FormShow` before and `FormHide` after.
    void setVisible(bool visible) override;
    /// Qt's own ways out lead into the same order of events.
    void done(int code) override;
    void reject() override;

    /// Whether a `CheckedField` that lost the focus should wait with its check: the user is about to cancel, has
    /// switched windows, or is clicking a button, which will ask for the check itself.
    static bool checkCanWait(const QWidget& field, Qt::FocusReason reason);

protected:
    virtual void FormShow() {}
    virtual bool FormCloseQuery() { return true; }
    virtual void FormClose() {}
    virtual void FormHide() {}

    /// Makes a control of this form; `name` becomes its object name.
    template <class Control, class... Arguments>
    Control* control(const char* name, Arguments&&... arguments) {
        auto* made = new Control(std::forward<Arguments>(arguments)..., this);
        made->setObjectName(name);
        return made;
    }

    /// Lays the form out. It opens at least in the size `wanted`, and can be made smaller than that only to find room
    /// on a small screen; never smaller than its content needs.
    void setContent(QLayout* content, QSize wanted = {});

    /// Binds a button: a click commits the fields (unless `result` is `Cancel`), sets the result and runs the handler.
    void bind(QAbstractButton* button, ModalResult result, Handler handler = {});
    void bind(QAbstractButton* button, Handler handler) { bind(button, ModalResult::None, std::move(handler)); }
    /// Binds the button that Enter presses while it is visible; each page of a wizard may have its own.
    void bindDefault(QPushButton* button, ModalResult result, Handler handler = {});
    void bindOk(QPushButton* button, Handler handler = {}) { bindDefault(button, ModalResult::Ok, std::move(handler)); }
    /// Binds the button that Escape presses while it is visible.
    void bindCancel(QAbstractButton* button, Handler handler = {}) {
        bind(button, ModalResult::Cancel, std::move(handler));
    }

    /// Connects any other signal to a handler, which is run through `handle`.
    template <class Sender, class Signal>
    void on(Sender* sender, Signal signal, Handler handler) {
        connect(sender, signal, this, [this, handler = std::move(handler)] { handle(handler); });
    }

    /// Runs a handler. What it throws is shown and keeps the form open; a result that it sets closes the form after it.
    void handle(const Handler& handler);

    /// Commits every enabled `CheckedField`, also on pages that don't show; false at the first that refuses.
    bool commitFields();

    /// Has the form open beside `shown`, the other tool windows and the mouse, as modeless forms do, and not in the
    /// middle of its owner.
    void openBeside(const QWidget* shown = nullptr);

    /// Puts the form where `savePlace` saw it last. Without such a place, or when that is off the screen, it opens as
    /// any other.
    void restorePlace(const PlaceNames& names);
    void savePlace(const PlaceNames& names) const;

    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void beginShowing();
    void closeIfResultIsSet();
    void prepareFirstShowing();
    void takeNeededSize();

    ModalResult result_ = ModalResult::None;
    QEventLoop* modalLoop_ = nullptr;
    QWidget* chosenOwner_ = nullptr;  ///< only until the form is shown
    int runningHandlers_ = 0;
    bool wasShown_ = false;
    QSize wantedSize_;
    bool takesHintedSize_ = false;
    bool hasOwnPlace_ = false;
    bool standsBeside_ = false;
    QPointer<const QWidget> shownBeside_;
};

/// The topic that F1 opens while the focus is in `widget`, which may be a form, a page or a single control.
void setHelpTopic(QWidget* widget, int topic);
/// The topic of `widget` or of the nearest widget around it that has one; else 0.
int helpTopicOf(const QWidget* widget);

}  // namespace ui
}  // namespace platform

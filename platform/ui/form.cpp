#include "platform/ui/form.h"

#include <QApplication>
#include <QBoxLayout>
#include <QCloseEvent>
#include <QEventLoop>
#include <QGridLayout>
#include <QPointer>
#include <QPushButton>
#include <QScopeGuard>
#include <QScreen>
#include <algorithm>
#include <ranges>
#include <stdexcept>
#include <vector>

#include "platform/registry.h"
#include "platform/ui/app.h"
#include "platform/ui/placement.h"
#include "platform/ui/tab_order.h"

namespace platform::ui {
namespace {

constexpr const char* resultProperty = "modalResult";
constexpr const char* defaultProperty = "isDefaultButton";
constexpr const char* helpProperty = "helpTopic";

bool cancels(const QWidget& widget) {
    return widget.property(resultProperty) == static_cast<int>(ModalResult::Cancel);
}

QWidget* withoutParent() {
    ensureApplication();
    return nullptr;
}

/// The last of a column is its row of buttons; when nothing can use more height, it stays at the bottom.
void pinButtonsToBottom(QLayout& content) {
    auto* box = qobject_cast<QBoxLayout*>(&content);
    if (!box || box->direction() != QBoxLayout::TopToBottom || box->count() < 2) return;
    if (!(box->expandingDirections() & Qt::Vertical)) box->insertStretch(box->count() - 1, 1);
}

}  // namespace

Form::Form(const QString& caption, int helpTopic) : QDialog(withoutParent()) {
    setWindowTitle(caption);
    setHelpTopic(this, helpTopic);
    setAttribute(Qt::WA_QuitOnClose, false);
}

Form::~Form() {
    if (modalLoop_) modalLoop_->quit();
    // The controls outlive the derived form, whose handlers they must not reach while they are taken down.
    for (QObject* child : findChildren<QObject*>()) child->disconnect(this);
}

ModalResult Form::showModal(QWidget* owner) {
    if (modalLoop_) throw std::logic_error(toUtf8(windowTitle()) + " is open already.");
    QDialog::setVisible(false);
    setWindowModality(Qt::ApplicationModal);
    const QPointer<Form> alive = this;
    QEventLoop loop;
    modalLoop_ = &loop;
    const auto leave = qScopeGuard([alive] {
        if (!alive) return;
        alive->modalLoop_ = nullptr;
        alive->setWindowModality(Qt::NonModal);
    });
    chosenOwner_ = owner;
    show();
    if (isVisible()) loop.exec(QEventLoop::DialogExec);
    if (!alive) return ModalResult::Cancel;
    hide();  // the application may have ended the loop
    return result_ == ModalResult::None ? ModalResult::Cancel : result_;
}

void Form::showModeless(QWidget* owner) {
    if (!isVisible()) chosenOwner_ = owner;
    show();
    raise();
    if (!testAttribute(Qt::WA_ShowWithoutActivating)) activateWindow();
}

void Form::setVisible(bool visible) {
    if (visible == isVisible()) return;
    if (visible) {
        beginShowing();
    } else {
        QDialog::setVisible(false);
        handBackKeyboard(*this);
        if (modalLoop_) modalLoop_->quit();
        runReported([this] { FormHide(); });
    }
}

void Form::beginShowing() {
    QWidget* owner = std::exchange(chosenOwner_, nullptr);
    if (!owner) owner = isModal() ? dialogOwner() : hostWindow();
    result_ = ModalResult::None;
    {
        ++runningHandlers_;
        const auto leave = qScopeGuard([this] { --runningHandlers_; });
        FormShow();
    }
    if (!std::exchange(wasShown_, true)) prepareFirstShowing();
    takeNeededSize();
    if (hasOwnPlace_) {
        fitOnScreen(*this);
    } else if (standsBeside_ || !isModal()) {
        standBeside(*this, owner, shownBeside_);
    } else {
        centreOn(*this, owner);
    }
    hasOwnPlace_ = hasOwnPlace_ || !isModal();  // a modeless window comes back where the user left it
    keepAbove(*this, owner);
    QDialog::setVisible(true);
    closeIfResultIsSet();
}

void Form::prepareFirstShowing() {
    orderTabsByLayout(*this);
    // Enter presses a focused button without that one becoming the form's default.
    for (QPushButton* button : findChildren<QPushButton*>()) button->setAutoDefault(false);
    takesHintedSize_ = layout() && !testAttribute(Qt::WA_Resized);
}

/// Before the form is placed, so that it doesn't grow over the screen's edge when it shows.
void Form::takeNeededSize() {
    if (!layout()) return;
    // Only what is polished tells its true size. The layouts around it may have asked before, and are told from the
    // innermost outwards.
    ensurePolished();
    const QWidgetList children = findChildren<QWidget*>();
    for (const QWidget* child : children) child->ensurePolished();
    for (QWidget* child : children | std::views::reverse) {
        if (QLayout* inside = child->layout()) {
            inside->invalidate();
            inside->activate();
        }
        child->updateGeometry();
    }
    layout()->invalidate();
    layout()->activate();
    QSize size = this->size();
    if (std::exchange(takesHintedSize_, false)) {
        const int width = sizeHint().expandedTo(minimumSize()).expandedTo(wantedSize_).width();
        size = {width,
                std::max(hasHeightForWidth() ? heightForWidth(width) : sizeHint().height(), wantedSize_.height())};
    }
    resize(size.expandedTo(minimumSize()));
}

void Form::setContent(QLayout* content, QSize wanted) {
    constexpr QSize smallScreen(880, 460);  // 1366 x 768 at 150 percent, without frame and panel
    auto* frame = new QGridLayout(this);
    frame->addLayout(content, 0, 0);
    pinButtonsToBottom(*content);
    wantedSize_ = wanted;
    const QSize inside = wanted.boundedTo(smallScreen).shrunkBy(frame->contentsMargins()).expandedTo({0, 0});
    frame->setColumnMinimumWidth(0, inside.width());
    frame->setRowMinimumHeight(0, inside.height());
}

void Form::setModalResult(ModalResult result) {
    result_ = result;
    closeIfResultIsSet();
}

void Form::closeIfResultIsSet() {
    if (runningHandlers_ > 0 || result_ == ModalResult::None || !isVisible()) return;
    ++runningHandlers_;
    bool mayClose = false;
    const bool succeeded = runReported([&] {
        mayClose = FormCloseQuery();
        if (mayClose) FormClose();
    });
    --runningHandlers_;
    if (!succeeded || !mayClose) result_ = ModalResult::None;
    if (result_ != ModalResult::None) hide();
}

void Form::handle(const Handler& handler) {
    const QPointer<Form> alive = this;
    ++runningHandlers_;
    const bool succeeded = runReported(handler);
    if (!alive) return;
    --runningHandlers_;
    if (!succeeded) result_ = ModalResult::None;
    closeIfResultIsSet();
}

void Form::bind(QAbstractButton* button, ModalResult result, Handler handler) {
    button->setProperty(resultProperty, static_cast<int>(result));
    on(button, &QAbstractButton::clicked, [this, result, handler = std::move(handler)] {
        if (result != ModalResult::Cancel && !commitFields()) return;
        if (result != ModalResult::None) result_ = result;
        if (handler) handler();
    });
}

void Form::bindDefault(QPushButton* button, ModalResult result, Handler handler) {
    bind(button, result, std::move(handler));
    button->setProperty(defaultProperty, true);
    button->setDefault(true);
    button->installEventFilter(this);
}

bool Form::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::Show && watched->property(defaultProperty).toBool()) {
        static_cast<QPushButton*>(watched)->setDefault(true);
    }
    return QDialog::eventFilter(watched, event);
}

bool Form::commitFields() {
    std::vector<CheckedField*> checked;  // found first, since a commit may delete other children: a cell's editor
    for (QWidget* child : findChildren<QWidget*>()) {
        auto* field = dynamic_cast<CheckedField*>(child);
        if (field && child->isEnabled()) checked.push_back(field);
    }
    return std::ranges::all_of(checked, &CheckedField::commit);
}

bool Form::checkCanWait(const QWidget& field, Qt::FocusReason reason) {
    const QWidget* next = QApplication::focusWidget();
    if (!field.isVisible() || !next || next == &field || next->window() != field.window()) return true;
    if (reason == Qt::ActiveWindowFocusReason || reason == Qt::PopupFocusReason) return true;
    return cancels(*next) || (reason == Qt::MouseFocusReason && next->property(resultProperty).isValid());
}

void Form::openBeside(const QWidget* shown) {
    standsBeside_ = true;
    shownBeside_ = shown;
}

void Form::restorePlace(const PlaceNames& names) {
    const std::optional<RegKey> key = RegKey::open(RegRoot::User, lumatraKey);
    const auto stored = [&key](const char* name) { return key && name ? key->number(name).value_or(-1) : -1; };
    if (stored(names.width) > 0 && stored(names.height) > 0) resize(stored(names.width), stored(names.height));
    const QPoint corner(stored(names.left), stored(names.top));
    hasOwnPlace_ = QGuiApplication::screenAt(corner) != nullptr;
    if (!hasOwnPlace_) return;
    const bool isSized = testAttribute(Qt::WA_Resized);
    setGeometry({corner, size()});
    setAttribute(Qt::WA_Resized, isSized);  // else its layout still chooses the size
}

void Form::savePlace(const PlaceNames& names) const {
    if (!wasShown_ && !hasOwnPlace_) return;
    RegKey key = RegKey::create(RegRoot::User, lumatraKey);
    key.setNumber(names.top, geometry().top());
    key.setNumber(names.left, geometry().left());
    if (names.width) key.setNumber(names.width, width());
    if (names.height) key.setNumber(names.height, height());
    key.close();
}

void Form::closeEvent(QCloseEvent* event) {
    if (result_ == ModalResult::None) setModalResult(ModalResult::Cancel);
    event->setAccepted(!isVisible());
}

void Form::keyPressEvent(QKeyEvent* event) {
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    auto* focusedButton = qobject_cast<QPushButton*>(focusWidget());
    if (event->key() == Qt::Key_F1) {
        openHelp(helpFile(), helpTopicOf(focusWidget() ? focusWidget() : this));
    } else if (isEnter && focusedButton && !focusedButton->isChecked()) {
        // A mode that is chosen already has nothing to do with the key, and leaves it to the default button.
        focusedButton->click();
    } else {
        QDialog::keyPressEvent(event);
    }
}

void Form::done(int code) {
    setModalResult(code == Accepted ? ModalResult::Ok : ModalResult::Cancel);
}

void Form::reject() {
    for (QAbstractButton* button : findChildren<QAbstractButton*>()) {
        if (cancels(*button) && button->isVisible()) return button->click();
    }
    setModalResult(ModalResult::Cancel);
}

void setHelpTopic(QWidget* widget, int topic) {
    widget->setProperty(helpProperty, topic);
}

int helpTopicOf(const QWidget* widget) {
    for (; widget; widget = widget->parentWidget()) {
        if (const int topic = widget->property(helpProperty).toInt()) return topic;
    }
    return 0;
}

}  // namespace platform::ui

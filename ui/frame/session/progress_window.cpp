#include "ui/frame/session/progress_window.h"

#include <QCloseEvent>
#include <QDeadlineTimer>
#include <QGuiApplication>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QSystemTrayIcon>
#include <QWindow>
#include <algorithm>

#include "platform/code_page.h"
#include "platform/ui/app.h"
#include "platform/ui/layout.h"
#include "platform/ui/look.h"
#include "platform/ui/placement.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/window_slot.h"

namespace gridman {
namespace {

using namespace platform::ui;

constexpr int logoSize = 32;
constexpr int smallestWidth = 400;
constexpr qint64 millisecondsBetweenEvents = 30;
constexpr qint64 millisecondsToAppear = 100;

WindowSlot<TProgress> progress(WindowRole::Standing);

template <class Control>
Control* named(const char* name, QWidget* parent) {
    auto* control = new Control(parent);
    control->setObjectName(name);
    return control;
}

QLabel* logo(const char* name, int variant, QWidget* parent) {
    auto* picture = named<QLabel>(name, parent);
    picture->setPixmap(logoPixmap(logoSize, variant));
    picture->setVisible(variant == 0);
    return picture;
}

QString fromLibrary(const char* text) {
    const std::string_view bytes = text ? text : "";
    return platform::isUtf8(bytes) ? toQt(bytes) : fromAnsi(bytes);
}

bool cancelsWhenReleased(const QKeyEvent& event) {
    const int key = event.key();
    return !event.isAutoRepeat() && (key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Escape);
}

/// Activates the window that `hidden` stood over.
void returnKeyboard(const QWidget& hidden) {
    QWindow* owner = hidden.windowHandle()->transientParent();
    if (owner && owner->isVisible()) owner->requestActivate();
}

template <class Work>
int answerOr(int failure, Work work) noexcept {
    try {
        return work() ? 1 : 0;
    } catch (const std::exception&) {
        return failure;
    }
}

}  // namespace

TProgress::TProgress()
    : QWidget(nullptr, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint),
      Label1(named<QLabel>("Label1", this)),
      Image1(logo("Image1", 0, this)),
      Image2(logo("Image2", 1, this)),
      Image3(logo("Image3", 2, this)),
      Gauge1(named<QProgressBar>("Gauge1", this)),
      Button1(named<QPushButton>("Button1", this)),
      TBNArea1(new QSystemTrayIcon(logoPixmap(logoSize), this)) {
    setWindowTitle(TranslateText("Processing"));
    setWindowModality(Qt::ApplicationModal);
    setAttribute(Qt::WA_QuitOnClose, false);
    Label1->setTextFormat(Qt::PlainText);
    Label1->setAlignment(Qt::AlignCenter);
    Gauge1->setValue(0);
    Button1->setText(TranslateText("Cancel"));
    connect(Button1, &QPushButton::clicked, this, &TProgress::Button1Click);
    // After short work the desktop may hand over the keyboard when the window has gone already.
    connect(qGuiApp, &QGuiApplication::focusWindowChanged, this, [this](const QWindow* focused) {
        if (focused && focused == windowHandle() && !isVisible()) returnKeyboard(*this);
    });

    QBoxLayout* content = column({Label1, row({Image1, Image2, Image3, grow(Gauge1), Button1})});
    content->addStrut(smallestWidth);
    content->setSizeConstraint(QLayout::SetFixedSize);
    setLayout(content);
}

void TProgress::begin(const QString& text) {
    if (texts_.empty()) isCancelled_ = false;
    texts_.push_back(text);
    Label1->setText(text);
    if (isCancelled_) return;
    if (!isVisible()) FormShow();
    // Work that never reports would otherwise run behind a window that the desktop has not yet let us paint.
    const QDeadlineTimer patience(millisecondsToAppear);
    do {
        handleEvents();
    } while (isVisible() && !windowHandle()->isExposed() && !patience.hasExpired());
}

void TProgress::endDownTo(std::size_t remainingUses) {
    texts_.resize(std::min(remainingUses, texts_.size()));
    if (texts_.empty()) {
        isCancelled_ = false;
        FormHide();
    } else {
        Label1->setText(texts_.back());
    }
}

void TProgress::FormShow() {
    QWidget* owner = dialogOwner();
    keyWasPressed_ = false;
    showPercent(0);
    adjustSize();
    keepAbove(*this, owner);
    centreOn(*this, owner);
    show();
    activateWindow();
    Button1->setFocus();
    if (QSystemTrayIcon::isSystemTrayAvailable()) TBNArea1->show();
}

void TProgress::FormHide() {
    const bool hadKeyboard = isVisible() && QGuiApplication::focusWindow() == windowHandle();
    hide();
    if (hadKeyboard) returnKeyboard(*this);
    handBackKeyboard(*this);
    TBNArea1->hide();
}

void TProgress::showLogo(int kind) {
    Image1->setVisible(kind == 0);
    Image2->setVisible(kind == 1);
    if (kind >= 0 && kind <= 2) Image3->setVisible(kind == 2);
}

void TProgress::showPercent(int percent) {
    percent_ = percent;
    Gauge1->setValue(std::clamp(percent, 0, 100));
    TBNArea1->setToolTip(QString::number(percent) + '%');
}

bool TProgress::report(int percent) {
    if (percent != percent_ || !sinceEvents_.isValid() || sinceEvents_.hasExpired(millisecondsBetweenEvents)) {
        showPercent(percent);
        handleEvents();
    }
    return goesOn();
}

bool TProgress::report(const QString& text) {
    if (!texts_.empty()) texts_.back() = text;
    Label1->setText(text);
    handleEvents();
    return goesOn();
}

void TProgress::handleEvents() {
    // Only this window keeps the user's clicks from the others.
    if (isVisible()) {
        const QScopedValueRollback handling(isHandlingEvents_, true);
        pumpEvents();
    }
    sinceEvents_.start();
}

bool TProgress::goesOn() {
    if (!isCancelled_) return true;
    FormHide();
    if (texts_.size() <= 1) endDownTo(0);
    return false;
}

void TProgress::Button1Click() {
    isCancelled_ = true;
    if (isHandlingEvents_) return;
    // Nobody is reporting. Should the one who showed the window have forgotten it, it must not block the host for good.
    texts_.clear();
    FormHide();
}

void TProgress::closeEvent(QCloseEvent* event) {
    event->ignore();
    Button1Click();
}

void TProgress::keyPressEvent(QKeyEvent* event) {
    keyWasPressed_ = keyWasPressed_ || cancelsWhenReleased(*event);
}

/// The key that confirmed the dialog before may still be down; only one that was pressed here cancels.
void TProgress::keyReleaseEvent(QKeyEvent* event) {
    if (keyWasPressed_ && cancelsWhenReleased(*event)) Button1Click();
}

TProgress& progressWindow() {
    ensureApplication();
    return progress.open();
}

ProgressScope::ProgressScope(const QString& text) : outerUses_(progressWindow().uses()) {
    progressWindow().begin(TranslateText(text));
}

ProgressScope::~ProgressScope() {
    if (TProgress* window = progress.get()) window->endDownTo(outerUses_);
}

int luUpdateProgress(int percent) noexcept {
    return answerOr(1, [percent] { return !progress.get() || progress.get()->report(percent); });
}

int luUpdateProgressText(const char* text) noexcept {
    return answerOr(1, [text] { return !progress.get() || progress.get()->report(fromLibrary(text)); });
}

int luInitProgress(const char* text, int kind) noexcept {
    return answerOr(0, [text, kind] {
        progressWindow().showLogo(kind);
        progressWindow().begin(TranslateText(fromLibrary(text)));
        return true;
    });
}

int luDestroyProgress() noexcept {
    return answerOr(0, [] {
        if (TProgress* window = progress.get()) window->endDownTo(std::max<std::size_t>(window->uses(), 1) - 1);
        return true;
    });
}

}  // namespace gridman

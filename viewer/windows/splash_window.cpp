/*
 * Shows a banner over the frame for 3.5 seconds, or a warning in its place when the display has
 * fewer than 16 bits per pixel. While visible, the banner filters the events of the whole
 * application, so a key or click anywhere in it closes the banner and goes no further.
 */
#include "viewer/windows/splash_window.h"

#include <QApplication>
#include <QScreen>
#include <QTimer>

#include "platform/ui/app.h"
#include "platform/ui/placement.h"

namespace viewer {
namespace {

using namespace platform::ui;

constexpr std::chrono::milliseconds showingTime{3500};
constexpr int fewestColourBits = 16;
constexpr const char* fewColours =
    "This display is currently configured for %1 color mode.\n"
    "Best results are achieved with a display capable of at least 65535 colors.\n"
    "You can change your display settings to \"High Color\" in the Windows \nControl Panel.";

}  // namespace

void CSplashWnd::ShowSplashScreen(QWidget& frame) {
    const int colourBits = frame.screen()->depth();
    if (colourBits < fewestColourBits) {
        // A depth of 8 bits is reported as 1 << 8, or 256 colors.
        messageBox({.text = QString(fewColours).arg(1 << colourBits), .kind = MessageKind::Warning});
    } else if (!frame.findChild<QWidget*>("CSplashWnd")) {
        (new CSplashWnd(frame))->show();
    }
}

CSplashWnd::CSplashWnd(QWidget& frame) : Banner(&frame, Qt::SplashScreen) {
    setObjectName("CSplashWnd");
    setAttribute(Qt::WA_DeleteOnClose);
    setName("Terrascope");
    setFixedSize(560, 300);
    centreOn(*this, &frame);
    qApp->installEventFilter(this);
    // Having the window as context cancels the call if a key or click has already destroyed it.
    QTimer::singleShot(showingTime, this, &QWidget::close);
}

bool CSplashWnd::eventFilter(QObject*, QEvent* event) {
    // Closing deletes the window only later, from the event loop; until then the filter must let
    // events through.
    if (!isVisible()) return false;
    switch (event->type()) {
        case QEvent::ShortcutOverride: event->accept(); return true;  // the key then arrives as a plain press
        case QEvent::KeyPress:
        case QEvent::MouseButtonPress:
        case QEvent::NonClientAreaMouseButtonPress: close(); return true;
        default: return false;
    }
}

}  // namespace viewer

/*
 * Keeps at most one splash window and shows or deletes it on request. Showing makes the window if
 * there is none, places it by the parent, and then runs a short event loop so that it gets painted
 * before the caller goes on. The version is read once, when the window is made.
 */
#include <QEventLoop>
#include <QLabel>
#include <QPointer>
#include <QTimer>

#include "about/banner.h"
#include "about/luGui.h"
#include "about/product_version.h"
#include "platform/ui/app.h"
#include "platform/ui/placement.h"

namespace about {
namespace {

using namespace platform::ui;

class CLUSplashWnd : public Banner {
public:
    CLUSplashWnd() : Banner(nullptr, Qt::SplashScreen) {
        setObjectName("CLUSplashWnd");
        // Without this, closing the splash while no other window is open could end the
        // application.
        setAttribute(Qt::WA_QuitOnClose, false);
        setFixedSize(650, 356);
        QFont bold("Arial", 12, QFont::Bold);
        addLine("VersionLine", toQt(ProductVersion::ofLoadedApi().line()), bold, 68);
        addLine("PurposeLine", purpose, font(), 112);
        addLine("StateLine", "Starting...", font(), 132);
    }

private:
    void addLine(const char* name, const QString& text, const QFont& lineFont, int top) {
        auto* label = new QLabel(text, this);
        label->setObjectName(name);
        label->setFont(lineFont);
        QPalette light = label->palette();
        light.setColor(QPalette::WindowText, QColor(0xcf, 0xe3, 0xf4));
        label->setPalette(light);
        label->move(textLeft, top);
    }
};

// Becomes null by itself when the window is deleted, so a later Show makes a new one and a Close
// without a window does nothing.
QPointer<CLUSplashWnd> splash;

/// The window is painted meanwhile, but the user can start nothing.
void letTheUserRead() {
    constexpr int milliseconds = 500;
    QEventLoop wait;
    QTimer::singleShot(milliseconds, &wait, &QEventLoop::quit);
    wait.exec(QEventLoop::ExcludeUserInputEvents);
}

}  // namespace

void luDisplaySplashScreen(std::int32_t parent, SplashMode mode) {
    if (mode == SplashMode::Close) delete splash.data();
    // A value other than Show and Close, such as 2 from a plain C caller, changes nothing.
    if (mode != SplashMode::Show) return;

    ensureApplication();
    if (!splash) {
        splash = new CLUSplashWnd;
        keepAbove(*splash, windowOfToken(parent));
        centreOn(*splash, windowOfToken(parent));
        splash->show();
    }
    if (hasDisplay()) letTheUserRead();
}

}  // namespace about

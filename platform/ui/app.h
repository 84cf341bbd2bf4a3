#pragma once

#include <QString>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "platform/door.h"
#include "platform/ui/message_box.h"

class QApplication;
class QWidget;

/// What all windows share: the application object, the host's window, help, and texts on their way to and from Qt.
namespace platform {
namespace ui LU_DOOR {

/// The process's application object, made on first use (off screen when there is no display). It has the product's
/// look, and the C locale that Qt changes while starting is put back.
QApplication& ensureApplication();

/// Whether windows can be seen by anybody.
bool hasDisplay();

/// The caption of message boxes; the program's name until it is set.
QString applicationTitle();
void setApplicationTitle(const QString& title);

/// A window as the small number under which it travels to and from the host. 0 stands for no window.
using WindowToken = std::int32_t;
WindowToken windowToken(QWidget* window);
/// The window of a token; null when that was never given out or its window is gone.
QWidget* windowOfToken(WindowToken token);

/// The window over which tool windows stand; may be null.
QWidget* hostWindow();
void setHostWindow(QWidget* window);

/// The window to which a new dialog belongs: the active modal one, else the active one. Right after a dialog has closed
/// no window is active yet, and it is that dialog's owner; else the host's window.
QWidget* dialogOwner();

/// Keeps `window` above `owner` without handing it over: whoever made the window still frees it.
void keepAbove(QWidget& window, QWidget* owner);
/// Sees to it that a window has the keyboard soon after `closed` has gone: that over which it stood, unless the desktop
/// has chosen another or the user has left for another program.
void handBackKeyboard(const QWidget& closed);

/// Handles the events that are waiting. A call from inside such an event does nothing.
void pumpEvents();

/// Runs `work` and shows the message of whatever it throws: no exception may pass through Qt's event loop.
/// False when it threw.
bool runReported(const std::function<void()>& work);

/// The help that F1 opens: the application folder's, unless another is set; empty for none.
const std::string& helpFile();
void setHelpFile(std::string path);
/// Opens a topic of a help file, which is a folder of pages named "<topic>.html" or a single page with the topics
/// as anchors. A topic without a page opens the contents. False, and nothing happens, when there is no such help.
bool openHelp(const std::string& file, int topic);
/// Opens a document with the program that the desktop has for it. False when it is missing or nothing started.
bool openDocument(const std::string& path);

/// These convert to and from UTF-8, in which paths and the host's texts are.
inline QString toQt(std::string_view utf8) {
    return QString::fromUtf8(utf8.data(), static_cast<qsizetype>(utf8.size()));
}
inline std::string toUtf8(const QString& text) {
    return text.toStdString();
}

/// These convert to and from the system's ANSI code page, in which the texts inside grids and tables are.
QString fromAnsi(std::string_view bytes);
std::string toAnsi(const QString& text);

/// Shows the waiting cursor for as long as it lives.
class WaitCursor {
public:
    WaitCursor();
    ~WaitCursor();
    WaitCursor(const WaitCursor&) = delete;
    WaitCursor& operator=(const WaitCursor&) = delete;
};

}  // namespace ui
}  // namespace platform

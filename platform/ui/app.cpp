#include "platform/ui/app.h"

#include <QApplication>
#include <QDesktopServices>
#include <QElapsedTimer>
#include <QPointer>
#include <QProcess>
#include <QScopedValueRollback>
#include <QStandardPaths>
#include <QTimer>
#include <QUrl>
#include <QWidget>
#include <QWindow>
#include <algorithm>
#include <chrono>
#include <clocale>
#include <exception>
#include <map>
#include <optional>
#include <vector>

#include "platform/code_page.h"
#include "platform/path.h"
#include "platform/system.h"
#include "platform/ui/look.h"

namespace platform::ui {
namespace {

QString title;
std::optional<std::string> currentHelpFile;
QPointer<QWidget> currentHostWindow;
std::map<WindowToken, QPointer<QWidget>> windowsByToken;
WindowToken lastToken = 0;

bool canOwn(const QWidget* window) {
    return window && window->isVisible();
}

/// Grows with every window that comes or goes. Only the last to go looks after the keyboard.
int windowChanges = 0;

/// Counts from when the last window of the program lost the keyboard; not running while one has it.
QElapsedTimer sinceKeyboardWent;

/// Qt says nothing when a window is freed while it has the keyboard, as a message's is.
void followKeyboard(const QApplication& application) {
    QObject::connect(&application, &QGuiApplication::focusWindowChanged, [](const QWindow* focused) {
        static QMetaObject::Connection endOfFocused;
        QObject::disconnect(endOfFocused);
        focused ? sinceKeyboardWent.invalidate() : sinceKeyboardWent.start();
        if (focused) endOfFocused = QObject::connect(focused, &QObject::destroyed, [] { sinceKeyboardWent.start(); });
    });
}

/// Also while the keyboard is on its way from one window to the next.
bool hasKeyboard() {
    constexpr qint64 longestChange = 1000;
    return QGuiApplication::focusWindow() ||
           (sinceKeyboardWent.isValid() && !sinceKeyboardWent.hasExpired(longestChange));
}

void tellWhereItLies(const QUrl& document) {
    messageBox({.text = "No program was found to show this document. You can open it yourself:",
                .detail = document.toLocalFile(),
                .kind = MessageKind::Warning});
}

/// Hands a document to the desktop. Qt reports success as soon as xdg-open has started, also on a machine without a
/// browser, so that program is watched here. It may last as long as the browser, and is left running at the end.
bool showOnDesktop(const QUrl& document) {
    const QString opener = QStandardPaths::findExecutable("xdg-open");
    if (opener.isEmpty() || !hasDisplay()) {
        const bool hasStarted = QDesktopServices::openUrl(document);
        if (!hasStarted) tellWhereItLies(document);
        return hasStarted;
    }
    auto* process = new QProcess;
    process->setProcessChannelMode(QProcess::ForwardedChannels);
    process->setStandardInputFile(QProcess::nullDevice());
    QObject::connect(process, &QProcess::finished, process, [process, document](int exitCode) {
        if (exitCode != 0) tellWhereItLies(document);
        process->deleteLater();
    });
    process->start(opener, {document.toString(QUrl::FullyEncoded)});
    if (process->waitForStarted()) return true;
    delete process;
    tellWhereItLies(document);
    return false;
}

}  // namespace

QApplication& ensureApplication() {
    // Never freed: libraries whose windows outlive main() may still need it.
    static QApplication* application = [] {
        auto* running = qobject_cast<QApplication*>(QCoreApplication::instance());
        if (!running) {
            if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM") && !hasDisplay())
                qputenv("QT_QPA_PLATFORM", "offscreen");
            static int argumentCount = 1;
            static char* arguments[] = {program_invocation_name, nullptr};
            running = new QApplication(argumentCount, arguments);
        }
        std::setlocale(LC_ALL, "C");
        applyLook(*running);
        followKeyboard(*running);
        return running;
    }();
    return *application;
}

bool hasDisplay() {
    const QByteArray chosen = qgetenv("QT_QPA_PLATFORM");
    if (chosen.startsWith("offscreen") || chosen.startsWith("minimal")) return false;
    return !chosen.isEmpty() || !qEnvironmentVariableIsEmpty("DISPLAY") ||
           !qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY");
}

QString applicationTitle() {
    return title.isEmpty() ? QCoreApplication::applicationName() : title;
}

void setApplicationTitle(const QString& newTitle) {
    title = newTitle;
}

WindowToken windowToken(QWidget* window) {
    if (!window) return 0;
    std::erase_if(windowsByToken, [](const auto& entry) { return entry.second.isNull(); });
    for (const auto& [token, known] : windowsByToken) {
        if (known == window) return token;
    }
    windowsByToken[++lastToken] = window;
    return lastToken;
}

QWidget* windowOfToken(WindowToken token) {
    const auto found = windowsByToken.find(token);
    return found != windowsByToken.end() ? found->second.data() : nullptr;
}

QWidget* hostWindow() {
    return currentHostWindow;
}

void setHostWindow(QWidget* window) {
    currentHostWindow = window;
}

QWidget* dialogOwner() {
    static std::vector<QPointer<QWidget>> earlier;  // the last one at the end
    for (QWidget* window : {QApplication::activeModalWidget(), QApplication::activeWindow()}) {
        if (!canOwn(window)) continue;
        std::erase(earlier, window);
        earlier.emplace_back(window);
        return window;
    }
    std::erase_if(earlier, [](const QWidget* window) { return !canOwn(window); });
    if (!earlier.empty()) return earlier.back();
    return canOwn(hostWindow()) ? hostWindow() : nullptr;
}

void keepAbove(QWidget& window, QWidget* owner) {
    ++windowChanges;
    window.winId();  // makes the window's handle
    const bool isOwned = canOwn(owner) && owner->window() != &window;
    window.windowHandle()->setTransientParent(isOwned ? owner->window()->windowHandle() : nullptr);
}

void handBackKeyboard(const QWidget& closed) {
    constexpr std::chrono::milliseconds timeOfDesktop{100};
    if (!closed.windowHandle() || !hasKeyboard()) return;
    std::vector<QPointer<QWindow>> below;
    for (QWindow* owner = closed.windowHandle()->transientParent(); owner; owner = owner->transientParent()) {
        below.emplace_back(owner);
    }
    QTimer::singleShot(timeOfDesktop, qApp, [below, change = ++windowChanges] {
        if (change != windowChanges) return;
        const QWindow* focused = QGuiApplication::focusWindow();
        if (focused && focused->isVisible()) return;
        // A dialog that has come up meanwhile blocks the others.
        if (const QWidget* dialog = QApplication::activeModalWidget()) return dialog->windowHandle()->requestActivate();
        const auto found = std::ranges::find_if(below, [](QWindow* window) { return window && window->isVisible(); });
        if (found != below.end()) (*found)->requestActivate();
    });
}

void pumpEvents() {
    static bool isPumping = false;
    if (isPumping) return;
    const QScopedValueRollback pumping(isPumping, true);
    QCoreApplication::processEvents();
}

bool runReported(const std::function<void()>& work) {
    try {
        work();
        return true;
    } catch (const std::exception& error) {
        messageBox({.text = toQt(error.what())});
        return false;
    }
}

const std::string& helpFile() {
    if (!currentHelpFile) currentHelpFile = applicationFolder() + "lu.chm";
    return *currentHelpFile;
}

void setHelpFile(std::string path) {
    currentHelpFile = std::move(path);
}

bool openHelp(const std::string& file, int topic) {
    if (file.empty()) return false;
    const std::string path = resolvePath(file);
    if (folderExists(path)) {
        const std::string ofTopic = joinPath(path, std::to_string(topic) + ".html");
        return openDocument(fileExists(ofTopic) ? ofTopic : joinPath(path, "index.html"));
    }
    QUrl page = QUrl::fromLocalFile(toQt(path));
    page.setFragment(QString::number(topic));
    return fileExists(path) && showOnDesktop(page);
}

bool openDocument(const std::string& path) {
    const std::string found = resolvePath(path);
    return fileExists(found) && showOnDesktop(QUrl::fromLocalFile(toQt(found)));
}

QString fromAnsi(std::string_view bytes) {
    return QString::fromStdU16String(CodePage::ansi().toUtf16(bytes));
}

std::string toAnsi(const QString& text) {
    return CodePage::ansi().fromUtf16(text.toStdU16String());
}

WaitCursor::WaitCursor() {
    QGuiApplication::setOverrideCursor(Qt::WaitCursor);
}

WaitCursor::~WaitCursor() {
    QGuiApplication::restoreOverrideCursor();
}

}  // namespace platform::ui

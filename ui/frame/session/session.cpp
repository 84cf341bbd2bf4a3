#include "ui/frame/session/session.h"

#include <QDir>

#include "platform/path.h"
#include "platform/system.h"
#include "platform/ui/app.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/settings_faults.h"

namespace gridman {
namespace {

bool started = false;
bool userChoseDirectory = false;

}  // namespace

std::string ApplicationDirectory;
std::string LastOutputDirectory;

void rememberDirectoryOf(const std::string& path) {
    LastOutputDirectory = platform::folderOf(path);
    userChoseDirectory = true;
}

bool hasChosenDirectory() {
    return userChoseDirectory;
}

std::string dataDirectory() {
    return platform::commonDataFolder() + "Kestova/Kestova/Lumatra/350/";
}

bool isStarted() {
    return started;
}

void beginSession(std::string applicationDirectory) {
    ApplicationDirectory = std::move(applicationDirectory);
    LastOutputDirectory = platform::joinPath(platform::ui::toUtf8(QDir::homePath()), "");
    userChoseDirectory = false;
    started = true;
    watchSettingsFaults();
}

void endSession() {
    stopWatchingSettingsFaults();
    started = false;
    HostDispatch = {};
    platform::ui::setHostWindow(nullptr);
}

bool runEntry(const QString& errorPrefix, const std::function<void()>& body) noexcept {
    if (started) {
        const bool done = runGuarded(errorPrefix, body);
        tellSettingsFaults();
        return done;
    }
    notice("Lumatra is not running. Start it from Kestova first.");
    return false;
}

bool runGuarded(const QString& errorPrefix, const std::function<void()>& body) noexcept {
    try {
        body();
        return true;
    } catch (const std::exception& error) {
        plainNotice(TranslateText(errorPrefix) + platform::ui::toQt(error.what()));
        return false;
    }
}

}  // namespace gridman

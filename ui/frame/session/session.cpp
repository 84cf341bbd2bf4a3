#include "ui/frame/session/session.h"

#include <QDir>

#include "platform/path.h"
#include "platform/system.h"
#include "platform/ui/app.h"
#include "platform/ui/last_choice.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/recent_tables.h"
#include "ui/frame/session/settings_faults.h"

namespace gridman {
namespace {

using platform::ui::folderChoice;
using platform::ui::keepChoice;
using platform::ui::lastChoice;
using platform::ui::projectionChoice;

bool started = false;
bool userChoseDirectory = false;

}  // namespace

std::string ApplicationDirectory;
std::string LastOutputDirectory;
std::string LastProjection;

void rememberDirectoryOf(const std::string& path) {
    LastOutputDirectory = platform::folderOf(path);
    keepChoice(folderChoice, LastOutputDirectory);
    userChoseDirectory = true;
}

bool hasChosenDirectory() {
    return userChoseDirectory;
}

void rememberProjection(const std::string& parameters) {
    LastProjection = parameters;
    keepChoice(projectionChoice, parameters);
}

std::string dataDirectory() {
    return platform::commonDataFolder() + "Kestova/Kestova/Lumatra/350/";
}

bool isStarted() {
    return started;
}

void beginSession(std::string applicationDirectory) {
    ApplicationDirectory = std::move(applicationDirectory);
    LastProjection = lastChoice(projectionChoice);
    LastOutputDirectory = lastChoice(folderChoice);
    if (!platform::folderExists(LastOutputDirectory))
        LastOutputDirectory = platform::joinPath(platform::ui::toUtf8(QDir::homePath()), "");
    userChoseDirectory = false;
    forgetRecentTables();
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
        ShowLuMessage({.text = TranslateText(errorPrefix) + platform::ui::toQt(error.what()), .tellsFailure = true});
        return false;
    }
}

}  // namespace gridman

#include "ui/frame/session/settings_faults.h"

#include <QApplication>
#include <algorithm>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "platform/registry.h"
#include "platform/ui/app.h"
#include "ui/frame/session/messages.h"

namespace gridman {
namespace {

std::mutex faultsMutex;
std::vector<std::string> faults;
std::size_t toldCount = 0;

void note(const std::string& message) {
    const std::scoped_lock lock(faultsMutex);
    if (std::ranges::count(faults, message) != 0) return;
    faults.push_back(message);
    // A window that stays open has no entry at whose end this would be told.
    QMetaObject::invokeMethod(qApp, tellSettingsFaults, Qt::QueuedConnection);
}

std::optional<std::string> nextUntold() {
    const std::scoped_lock lock(faultsMutex);
    return toldCount < faults.size() ? std::optional(faults[toldCount++]) : std::nullopt;
}

}  // namespace

void watchSettingsFaults() {
    platform::setRegistryReporter(note);
}

void tellSettingsFaults() {
    while (const std::optional<std::string> message = nextUntold()) plainNotice(platform::ui::toQt(*message));
}

void stopWatchingSettingsFaults() {
    platform::setRegistryReporter({});
    tellSettingsFaults();
    const std::scoped_lock lock(faultsMutex);
    faults.clear();
    toldCount = 0;
}

}  // namespace gridman

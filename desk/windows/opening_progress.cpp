#include "desk/windows/opening_progress.h"

#include <QCoreApplication>

#include "desk/data/host_error.h"
#include "gridfile/format/display_links.h"
#include "platform/module.h"
#include "platform/path.h"

namespace desk {
namespace {

using namespace gridfile::managerLink;

constexpr qint64 millisecondsToAppear = 1000;
constexpr int lastPercentToAppear = 80;  ///< for it would soon be gone again

template <class Procedure>
Procedure* entry(const char* name) {
    return platform::findModule(module).proc<Procedure>(name);
}

}  // namespace

OpeningProgress::OpeningProgress(const std::string& path, std::uint64_t bytesToRead)
    : text_("Opening " + inQuotes(platform::fileNameOf(path))),
      bytesToRead_(bytesToRead),
      progress_(platform::Progress::calling([this](int percent) { return show(percent); })),
      watch_([this](std::int64_t bytes) { return progress_.report(bytes, bytesToRead_); }) {
    elapsed_.start();
}

OpeningProgress::~OpeningProgress() {
    if (!isShown_) return;
    if (auto* hide = entry<luDestroyProgress>("luDestroyProgress")) hide();
}

bool OpeningProgress::show(int percent) {
    const qint64 elapsed = elapsed_.elapsed();
    if (!isShown_ && elapsed >= millisecondsToAppear && percent <= lastPercentToAppear) {
        auto* open = entry<luInitProgress>("luInitProgress");
        isShown_ = open && open(text_.c_str(), 0) != 0;
        if (isShown_) waiting_.reset();  // the Cancel button is for use
    }
    if (isShown_) {
        auto* update = entry<luUpdateProgress>("luUpdateProgress");
        return !update || update(percent) != 0;
    }
    // What stood over the desk's window, such as the file dialog, goes from the screen.
    if (elapsed >= platform::Progress::heartbeat.count())
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    return true;
}

}  // namespace desk

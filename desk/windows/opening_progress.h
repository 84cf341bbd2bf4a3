#pragma once

#include <QElapsedTimer>
#include <cstdint>
#include <optional>
#include <string>

#include "platform/progress.h"
#include "platform/ui/app.h"
#include "tables/reading_watch.h"

namespace desk {

/// The tools' progress window, with its Cancel, for the time in which a long text is read as a table. It stays away
/// from what is soon done, and while the tools are not running.
class OpeningProgress {
public:
    /// The bytes are those that are read on the way (`bytesReadToOpen`).
    OpeningProgress(const std::string& path, std::uint64_t bytesToRead);
    ~OpeningProgress();
    OpeningProgress(const OpeningProgress&) = delete;
    OpeningProgress& operator=(const OpeningProgress&) = delete;

    /// After a cancel the table library fails to read.
    bool isCancelled() const { return watch_.isCancelled(); }

private:
    bool show(int percent);

    std::string text_;
    std::uint64_t bytesToRead_;
    QElapsedTimer elapsed_;
    std::optional<platform::ui::WaitCursor> waiting_{std::in_place};
    bool isShown_ = false;
    platform::Progress progress_;
    tabrix::ReadingWatch watch_;
};

}  // namespace desk

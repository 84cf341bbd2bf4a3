/*
 * Turns the steps of a stage, or plain percentages, into calls of a listener: report scales into
 * the stage and hands on to reportPercent, which makes the calls and keeps a cancel.
 */
#include "platform/progress.h"

#include <algorithm>

namespace platform {

Progress::Progress(ProgressCallback callback) {
    if (callback) listener_ = [callback](int percent) { return callback(percent) != 0; };
}

Progress Progress::calling(std::function<bool(int percent)> listener) {
    Progress progress;
    progress.listener_ = std::move(listener);
    return progress;
}

void Progress::setStage(double fromPercent, double toPercent) {
    stageFrom_ = fromPercent;
    stageTo_ = toPercent;
}

bool Progress::report(std::uint64_t done, std::uint64_t total) {
    // Catches a total of 0 before the division. Otherwise, in a stage from 0 to 30, 50 of 200
    // steps give 7.
    if (done >= total) return reportPercent(int(stageTo_));
    return reportPercent(int(stageFrom_ + (stageTo_ - stageFrom_) * double(done) / double(total)));
}

bool Progress::reportPercent(int percent) {
    // Once cancelled, the listener isn't called again.
    if (cancelled_ || !listener_) return !cancelled_;
    percent = std::clamp(percent, 0, 100);
    const auto now = std::chrono::steady_clock::now();
    if (percent == lastPercent_ && now - lastCall_ < heartbeat) return true;
    lastPercent_ = percent;
    lastCall_ = now;
    cancelled_ = !listener_(percent);
    return !cancelled_;
}

}  // namespace platform

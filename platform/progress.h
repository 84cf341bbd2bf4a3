// How long work tells its caller how far it is, and learns of a cancel.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>

#include "platform/door.h"

namespace platform LU_DOOR {

/// Callbacks that are told a percentage or a text. Both return 0 when the user cancelled.
using ProgressCallback = int (*)(int percent);
using ProgressTextCallback = int (*)(const char* text);

/// Passes a percentage on when it differs from the last, repeats it after 100 ms so that a Cancel button stays alive,
/// and keeps a cancel. It belongs to the thread that made it. A report costs a look at the clock: make one a row, or
/// one for some thousand points.
///
///     Progress progress(callback);
///     progress.setStage(0, 30);
///     for (int row = 0; row < rows; ++row)
///         if (!progress.report(row, rows)) return cancelled;
class Progress {
public:
    static constexpr std::chrono::milliseconds heartbeat{100};

    Progress() = default;
    /// The callback may be null.
    explicit Progress(ProgressCallback callback);
    /// A Progress that reports to a listener with state, which returns false to cancel.
    static Progress calling(std::function<bool(int percent)> listener);

    /// The reports that follow run from one of these percentages to the other; at first from 0 to 100.
    void setStage(double fromPercent, double toPercent);

    /// Reports that `done` of `total` steps of the stage are made. False once the work is cancelled.
    [[nodiscard]] bool report(std::uint64_t done, std::uint64_t total);
    /// Reports a percentage of the whole work, whatever the stage.
    [[nodiscard]] bool reportPercent(int percent);
    /// Repeats the last percentage, so that work that cannot tell how far it is can still be cancelled.
    [[nodiscard]] bool keepAlive() { return reportPercent(lastPercent_); }

    bool cancelled() const { return cancelled_; }
    bool hasListener() const { return listener_ != nullptr; }

private:
    std::function<bool(int)> listener_;
    double stageFrom_ = 0;
    double stageTo_ = 100;
    int lastPercent_ = -1;
    std::chrono::steady_clock::time_point lastCall_;
    bool cancelled_ = false;
};

}  // namespace platform

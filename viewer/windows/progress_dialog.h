#pragma once

#include <QElapsedTimer>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <chrono>

#include "platform/progress.h"
#include "platform/ui/form.h"

namespace viewer {

/// Tells how far long work is and lets the user cancel it. It appears only when the work lasts, and from then on no
/// other window takes input.
class CProgressDlg : public platform::ui::Form {
public:
    /// How long work must have lasted for the dialog to appear.
    static inline std::chrono::milliseconds delay{300};

    explicit CProgressDlg(const QString& caption = "Rendering Scene");

    void SetRange(int lower, int upper);
    void SetStep(int step) { step_ = step; }

    /// For loops: these three handle the events that are waiting, the user's only once the dialog shields the other
    /// windows. The first two return the position before.
    int SetPos(int position);
    int StepIt() { return SetPos(position_ + step_); }
    /// Whether Cancel was pressed since the last call.
    bool CheckCancelButton();

    /// The same two for work that returns to the event loop by itself.
    void showPosition(int position);
    bool takeCancel() { return std::exchange(cancelled_, false); }

    /// For work that reports in percent, in the range that the dialog has at first.
    platform::Progress asProgress();

private:
    bool FormCloseQuery() override;
    void handlePendingEvents();

    QProgressBar* Bar = control<QProgressBar>("Bar");
    QLabel* PercentText = control<QLabel>("PercentText", "0%");
    QPushButton* CancelButton = control<QPushButton>("CancelButton", "Cancel");

    QElapsedTimer clock_;
    int position_ = 0;
    int step_ = 10;
    bool cancelled_ = false;
};

}  // namespace viewer

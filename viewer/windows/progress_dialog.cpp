#include "viewer/windows/progress_dialog.h"

#include <QCoreApplication>
#include <algorithm>
#include <cstdint>

#include "platform/ui/layout.h"

namespace viewer {

using namespace platform::ui;

CProgressDlg::CProgressDlg(const QString& caption) : Form(caption) {
    setWindowModality(Qt::ApplicationModal);
    Bar->setTextVisible(false);
    PercentText->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    PercentText->setMinimumWidth(fontMetrics().horizontalAdvance("100% "));
    setContent(column({row({grow(Bar), PercentText}), buttonRow({CancelButton})}), {380, 0});
    bindCancel(CancelButton);
    clock_.start();
}

void CProgressDlg::SetRange(int lower, int upper) {
    Bar->setRange(lower, upper);
}

int CProgressDlg::SetPos(int position) {
    const int before = position_;
    showPosition(position);
    handlePendingEvents();
    return before;
}

bool CProgressDlg::CheckCancelButton() {
    handlePendingEvents();
    return takeCancel();
}

void CProgressDlg::showPosition(int position) {
    position_ = std::clamp(position, Bar->minimum(), Bar->maximum());
    const std::int64_t done = position_ - Bar->minimum();
    PercentText->setText(QString::number(done * 100 / std::max(Bar->maximum() - Bar->minimum(), 1)) + '%');
    Bar->setValue(position_);
    if (position_ < Bar->maximum() && clock_.elapsed() >= delay.count()) show();
}

platform::Progress CProgressDlg::asProgress() {
    return platform::Progress::calling([this](int percent) {
        SetPos(percent);
        return !takeCancel();
    });
}

/// The dialog stays until the work has come to its end.
bool CProgressDlg::FormCloseQuery() {
    cancelled_ = true;
    return false;
}

void CProgressDlg::handlePendingEvents() {
    QCoreApplication::processEvents(isVisible() ? QEventLoop::AllEvents : QEventLoop::ExcludeUserInputEvents);
}

}  // namespace viewer

#include "ui/frame/forms/style_dialogs.h"

#include <QScopeGuard>

#include "platform/ui/app.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_styles.h"

namespace gridman {
namespace {

/// `current` tells the host's style of that kind.
void chooseClause(QWidget& owner, HostCommand dialog, std::string (*current)(), std::string& clause) {
    const auto restore = qScopeGuard([older = current()] { restoreStyle(older); });
    setCurrentStyle(clause);
    runStyleDialog(owner, dialog);
    clause = current();
}

}  // namespace

void runStyleDialog(QWidget& owner, HostCommand dialog) {
    const std::string setOwner = "Set application window ";
    HostDispatch.run(setOwner + std::to_string(platform::ui::windowToken(&owner)));
    const auto handBack = qScopeGuard([&] { HostDispatch.tryRun(setOwner + hostMainWindow); });
    runHostCommand(dialog);
}

void choosePenClause(QWidget& owner, std::string& pen) {
    chooseClause(owner, HostCommand::LineStyle, currentPenClause, pen);
}

void chooseFontClause(QWidget& owner, std::string& font) {
    chooseClause(owner, HostCommand::TextStyle, currentFontClause, font);
}

}  // namespace gridman

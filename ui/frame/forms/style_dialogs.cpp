#include "ui/frame/forms/style_dialogs.h"

#include <QScopeGuard>

#include "platform/ui/app.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

/// `current` is the expression for the host's style of that kind.
void chooseClause(QWidget& owner, StyleDialog dialog, const std::string& current, std::string& clause) {
    const std::string restoring = "Set Style " + platform::hostStyle(HostDispatch.eval(current));
    const auto restore = qScopeGuard([&restoring] { HostDispatch.tryRun(restoring); });
    HostDispatch.run("Set Style " + platform::hostStyle(clause));
    runStyleDialog(owner, dialog);
    clause = HostDispatch.eval(current);
}

}  // namespace

void runStyleDialog(QWidget& owner, StyleDialog dialog) {
    HostDispatch.run("Set application window " + std::to_string(platform::ui::windowToken(&owner)));
    const auto handBack = qScopeGuard([] { HostDispatch.tryRun("Set application window systeminfo(9)"); });
    HostDispatch.menuCommand(static_cast<std::int32_t>(dialog));
}

void choosePenClause(QWidget& owner, std::string& pen) {
    chooseClause(owner, StyleDialog::Line, "CurrentPen()", pen);
}

void chooseFontClause(QWidget& owner, std::string& font) {
    chooseClause(owner, StyleDialog::Text, "CurrentFont()", font);
}

}  // namespace gridman

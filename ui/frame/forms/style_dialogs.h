#pragma once

#include <string>

#include "platform/door.h"
#include "ui/frame/host/host_commands.h"

class QWidget;

/// The host's own dialogs for its current styles, shown over a form. What the host refuses throws.
namespace gridman LU_DOOR {

/// `dialog` is `HostCommand::LineStyle` or one of its neighbours.
void runStyleDialog(QWidget& owner, HostCommand dialog);

/// These let the user change a clause that the host once gave. The host's current style stays as it was.
void choosePenClause(QWidget& owner, std::string& pen);
void chooseFontClause(QWidget& owner, std::string& font);

}  // namespace gridman

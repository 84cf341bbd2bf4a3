#pragma once

#include <cstdint>
#include <string>

#include "platform/door.h"

class QWidget;

/// The host's own dialogs for its current styles, shown over a form. What the host refuses throws.
namespace gridman LU_DOOR {

/// The dialogs, by the numbers of their menu commands.
enum class StyleDialog : std::int32_t { Line = 501, Region = 502, Text = 504 };

void runStyleDialog(QWidget& owner, StyleDialog dialog);

/// These let the user change a clause that the host once gave. The host's current style stays as it was.
void choosePenClause(QWidget& owner, std::string& pen);
void chooseFontClause(QWidget& owner, std::string& font);

}  // namespace gridman

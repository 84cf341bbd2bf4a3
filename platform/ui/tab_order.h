#pragma once

#include <QWidget>

#include "platform/door.h"

namespace platform {
namespace ui LU_DOOR {

/// The controls of a window or page that can take the focus, in the order of its layouts.
QWidgetList tabStops(const QWidget& window);

/// Makes the Tab key follow that order, and puts the focus on the first control unless another has it.
void orderTabsByLayout(QWidget& window);

}  // namespace ui
}  // namespace platform

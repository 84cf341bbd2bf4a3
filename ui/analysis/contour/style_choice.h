#pragma once

#include "platform/door.h"
#include "ui/analysis/contour/level_style.h"

class QWidget;

/// Pens and brushes are chosen in the host's own dialogs, which stand over `owner` and begin with what they are given.
/// When the host refuses or its answer cannot be read, these throw and change nothing.
namespace gridman LU_DOOR {

void chooseLineStyle(QWidget& owner, HostPen& pen);
void chooseRegionStyle(QWidget& owner, HostBrush& brush, HostPen& border);

}  // namespace gridman

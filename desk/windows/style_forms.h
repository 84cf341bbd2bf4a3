// The dialogs for the current styles. Each changes its styles only when the user confirms.
#pragma once

#include "desk/data/shape.h"

class QWidget;

namespace desk {

void editLineStyle(Pen& pen, QWidget* owner);
void editRegionStyle(Pen& border, Brush& brush, QWidget* owner);
void editTextStyle(Font& font, QWidget* owner);

}  // namespace desk

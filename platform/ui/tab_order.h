#pragma once

class QWidget;

namespace platform::ui {

/// Makes the Tab key visit the controls of `window` in the order in which its layouts hold them. The first
/// gets the focus unless another has it.
void orderTabsByLayout(QWidget& window);

}  // namespace platform::ui

#pragma once

#include <QMargins>

#include "platform/door.h"

class QWidget;

/// Where windows stand. A place is that of a window's inside, which is known before the desktop has put a frame around
/// it: so one that is stored and one that is restored are the same.
namespace platform {
namespace ui LU_DOOR {

/// The frame that the desktop puts around `window`; as long as that has not been shown, the frame of the others.
QMargins frameAround(const QWidget& window);

/// Centres `window` on `owner`, or on the screen when there is none.
void centreOn(QWidget& window, const QWidget* owner);
/// Moves, and if need be shrinks, `window` so that it lies with its frame wholly on a connected screen.
void fitOnScreen(QWidget& window);
/// Puts `window` where it hides least of `shown`, of the other tool windows and of what is under the mouse: in the
/// upper right corner of what `owner` shows, if that is free.
void standBeside(QWidget& window, const QWidget* owner, const QWidget* shown = nullptr);

}  // namespace ui
}  // namespace platform

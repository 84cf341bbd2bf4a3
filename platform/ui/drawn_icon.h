#pragma once

#include <QIcon>

#include "platform/door.h"

namespace platform {
namespace ui LU_DOOR {

/// Two line drawings on a square of 20, in the colour of text and in the accent. "M x y" begins a line, "x y" goes on
/// with it, "Z" closes it, and "O x y r" is a circle; blanks part the words.
struct Drawing {
    const char* plain;
    const char* accented;
};

/// An icon that is drawn anew for each size, and so is sharp at every scale.
QIcon drawnIcon(Drawing drawing);

/// Drawings that several windows share.
namespace drawings {
constexpr Drawing grid{"M 2.5 2.5 17.5 2.5 17.5 17.5 2.5 17.5 Z",
                       "M 7.5 3 7.5 17 M 12.5 3 12.5 17 M 3 7.5 17 7.5 M 3 12.5 17 12.5"};
constexpr Drawing closedFolder{"M 2.5 15.5 2.5 4.5 7.5 4.5 9 6.5 16.5 6.5 16.5 15.5 Z", ""};
constexpr Drawing openFolder{"M 2.5 15.5 2.5 4.5 7.5 4.5 9 6.5 15.5 6.5 15.5 9", "M 2.5 15.5 5 9.5 18 9.5 15.5 15.5 Z"};
constexpr Drawing info{"O 10 10 7.5", "M 10 9.5 10 14 O 10 6.4 0.3"};
}  // namespace drawings

}  // namespace ui
}  // namespace platform

#pragma once

#include <QColor>
#include <QPixmap>

#include "platform/door.h"

class QApplication;
class QPainter;
class QRectF;

namespace platform {
namespace ui LU_DOOR {

/// The one light palette of all windows.
namespace colours {
constexpr QColor accent{0x1f, 0x6f, 0xb2};
constexpr QColor text{0x1d, 0x25, 0x2e};
constexpr QColor quietText{0x5b, 0x67, 0x73};
constexpr QColor disabledText{0x98, 0xa1, 0xab};
constexpr QColor window{0xf3, 0xf5, 0xf7};
constexpr QColor card{0xfb, 0xfc, 0xfd};
constexpr QColor line{0xd5, 0xda, 0xe0};
constexpr QColor border{0xb4, 0xbc, 0xc6};
}  // namespace colours

/// Gives the application the product's palette, font, spacing and icon.
void applyLook(QApplication& application);

/// The product's sign, a hill in coloured height bands, drawn into `box`. Variants 0 to 2 differ in their colours.
void paintLogo(QPainter& painter, const QRectF& box, int variant = 0);
/// The sign as a picture `size` points wide, sharp at the screen's scale.
QPixmap logoPixmap(int size, int variant = 0);

}  // namespace ui
}  // namespace platform

// The styles of tables as Qt paints them.
#pragma once

#include <QBrush>
#include <QFont>
#include <QImage>
#include <QPen>

#include "desk/data/shape.h"
#include "platform/ui/patterns.h"

namespace desk {

using platform::ui::lastBrushPattern;
using platform::ui::lastPenPattern;
using platform::ui::noPattern;
using platform::ui::solidPattern;

/// Bits of `Font::styleBits`.
constexpr std::uint8_t boldBit = 1;
constexpr std::uint8_t italicBit = 2;
constexpr std::uint8_t underlineBit = 4;

/// Colours of tables and statements are 0xRRGGBB.
inline QColor toColour(std::uint32_t colour) {
    return QColor::fromRgb(colour);
}
inline std::uint32_t fromColour(const QColor& colour) {
    return colour.rgb() & 0xFFFFFF;
}

QPen toQPen(const Pen& pen, double pixelRatio = 1);
/// A brush for Qt, with its background unless that is transparent.
QBrush toQBrush(const Brush& brush);
QFont toQFont(const Font& font);

/// A symbol in the middle of a square picture with an odd number of pixels each way.
QImage symbolPicture(const Symbol& symbol, double diameterPixels);

}  // namespace desk

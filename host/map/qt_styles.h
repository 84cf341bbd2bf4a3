// The styles of tables as Qt paints them.
#pragma once

#include <QBrush>
#include <QFont>
#include <QImage>
#include <QPen>

#include "host/data/shape.h"

namespace desk {

/// Patterns of pens and brushes. Higher numbers are dashes and hatches.
constexpr std::uint32_t noPattern = 1;
constexpr std::uint32_t solidPattern = 2;
/// The patterns that look different; higher ones repeat them.
constexpr std::uint32_t lastPenPattern = 9;
constexpr std::uint32_t lastBrushPattern = 15;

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
/// With the background in it, unless that is transparent.
QBrush toQBrush(const Brush& brush);
QFont toQFont(const Font& font);

/// A symbol in the middle of a square picture with an odd number of pixels each way.
QImage symbolPicture(const Symbol& symbol, double diameterPixels);

}  // namespace desk

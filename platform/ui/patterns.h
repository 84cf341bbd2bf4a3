#pragma once

#include <QBrush>
#include <QPen>
#include <cstdint>
#include <optional>

#include "platform/door.h"

/// The host's numbered patterns of pens and brushes as Qt paints them, so that a tool's sample looks as the map will.
namespace platform {
namespace ui LU_DOOR {

/// The patterns that paint nothing and all; higher numbers are dashes and hatches.
constexpr std::uint32_t noPattern = 1;
constexpr std::uint32_t solidPattern = 2;
/// The last patterns that look different; higher ones repeat those before.
constexpr std::uint32_t lastPenPattern = 9;
constexpr std::uint32_t lastBrushPattern = 15;

/// The pen for a line style. Widths up to 10 are pixels, higher ones 10 more than the tenths of a point.
QPen patternPen(int width, std::uint32_t pattern, const QColor& colour);

/// The brush for a fill style. Without a background the map shows through a hatch.
QBrush patternBrush(std::uint32_t pattern, const QColor& foreground, const std::optional<QColor>& background);

}  // namespace ui
}  // namespace platform

#pragma once

#include <QBrush>
#include <QPen>
#include <cstdint>

#include "engines/contour/luContour.h"
#include "platform/door.h"
#include "platform/ui/patterns.h"

/// Pens and brushes in the host's numbers; colours are 0x00RRGGBB.
namespace gridman LU_DOOR {

struct HostPen {
    std::int32_t width = 1;
    std::int32_t pattern = platform::ui::solidPattern;
    std::int32_t colour = 0;

    QPen toQPen() const { return platform::ui::patternPen(width, pattern, QColor::fromRgb(colour)); }
    bool operator==(const HostPen&) const = default;
};

struct HostBrush {
    std::int32_t pattern = platform::ui::solidPattern;
    std::int32_t fore = 0;
    std::int32_t back = contour::ContourLevel::transparent;

    bool isTransparent() const { return back == contour::ContourLevel::transparent; }
    QBrush toQBrush() const {
        const auto background = isTransparent() ? std::nullopt : std::optional(QColor::fromRgb(back));
        return platform::ui::patternBrush(pattern, QColor::fromRgb(fore), background);
    }
    bool operator==(const HostBrush&) const = default;
};

/// How a level looks as a band, and as a line; it keeps both, whichever is in use.
struct LevelStyle {
    HostBrush brush = {};
    HostPen border = {};
    HostPen line = {};

    bool operator==(const LevelStyle&) const = default;
};

}  // namespace gridman

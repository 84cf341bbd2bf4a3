#pragma once

#include <QColor>
#include <array>

#include "engines/geostat/semivar/luSemivar.h"
#include "platform/door.h"

namespace gridman LU_DOOR {

/// The directions in which pairs of points are looked for, in whole degrees clockwise from north.
struct Directions {
    int count = 0;
    std::array<int, semivar::maxDirections> DirectionAngles{};
    std::array<int, semivar::maxDirections> DirectionTolerances{};  ///< to either side

    /// The default for that many, which leaves no pair out.
    static Directions evenlySpread(int count);

    /// The direction with that angle, from 0; -1 when there is none.
    int indexOf(int angle) const;
    bool hasDuplicateAngles() const;

    bool operator==(const Directions&) const = default;
};

/// The colour of a direction, counted from 1; 0 stands for all directions together.
QColor DirectionColour(int index);

/// That colour for lines and texts on a light ground: the same hue, darkened until it can be read.
QColor directionInk(int index);

}  // namespace gridman

/*
 * Spreads directions over the circle, looks them up by angle and gives them colours. Places in the
 * arrays count from 0 but colours from 1, so callers add 1; the -1 of a failed indexOf thereby
 * becomes 0, the neutral colour.
 */
#include "ui/interpolation/variogram/directions.h"

#include <algorithm>

#include "platform/ui/look.h"

namespace gridman {

// The count divides, so it must be at least 1; above semivar::maxDirections `at` throws. Five
// directions get steps of 72 and tolerances of 36.
Directions Directions::evenlySpread(int count) {
    // A pair counts in both its senses, so two directions need only share half the circle.
    const int step = (count <= 2 ? 180 : 360) / count;
    Directions directions{.count = count};
    for (int index = 0; index < count; ++index) {
        directions.DirectionAngles.at(index) = index * step;
        directions.DirectionTolerances.at(index) = step / 2;
    }
    return directions;
}

int Directions::indexOf(int angle) const {
    for (int index = 0; index < count; ++index) {
        if (DirectionAngles[index] == angle) return index;
    }
    return -1;
}

bool Directions::hasDuplicateAngles() const {
    for (int index = 0; index < count; ++index) {
        // indexOf finds the first match, so for 90, 90 the second entry yields 0 instead of 1.
        if (indexOf(DirectionAngles[index]) != index) return true;
    }
    return false;
}

QColor DirectionColour(int index) {
    constexpr QColor orange(255, 128, 0);
    const std::array<QColor, 8> colours{Qt::white, Qt::red,     Qt::green,  Qt::blue,
                                        orange,    Qt::magenta, Qt::yellow, Qt::white};
    return index >= 0 && index < std::ssize(colours) ? colours[index] : Qt::black;
}

QColor directionInk(int index) {
    constexpr float mostLuma = 0.52F;
    constexpr float mostBrightness = 0.9F;
    const QColor colour = DirectionColour(index);
    if (colour == Qt::white || colour == Qt::black) return platform::ui::colours::text;

    const float luma = 0.2126F * colour.redF() + 0.7152F * colour.greenF() + 0.0722F * colour.blueF();  // ITU-R BT.709
    // These colours have full brightness, so luma scales with it: green gets 0.52 / 0.7152 = 0.73,
    // while blue would get 7.2 and is capped at 0.9.
    return QColor::fromHsvF(colour.hsvHueF(), colour.hsvSaturationF(), std::min(mostLuma / luma, mostBrightness));
}

}  // namespace gridman

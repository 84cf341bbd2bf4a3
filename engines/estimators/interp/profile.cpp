#include "engines/estimators/interp/profile.h"

#include <algorithm>
#include <cmath>

namespace interp {
namespace {

/// A power curve from `height` at ratio 1, with this steepness there, down to 0 at ratio 0, `length` away.
double powerArc(double ratio, double length, double height, double steepness) {
    return height > 0 ? height * std::pow(ratio, steepness * length / height) : 0;
}

/// Two power curves that meet at the curve's position: from the start of the band, and to its end.
double before(const ProfileCurve& curve, double place, double height) {
    return powerArc(place / curve.position, curve.position, height, std::abs(curve.slope));
}

double behind(const ProfileCurve& curve, double place, double height) {
    const double length = 1 - curve.position;
    return powerArc(length > 0 ? (1 - place) / length : 1, length, height, std::abs(curve.slope));
}

}  // namespace

Profile::Profile(double exclusionRadius, double searchRadius, const ProfileCurve& decay, const ProfileCurve& rise)
    : exclusionRadius_(exclusionRadius),
      bandWidth_(searchRadius - exclusionRadius),
      decay_(decay),
      rise_(rise),
      flat_(!decays() || (decay.slope < -100000 && decay.position > 0.9999)) {}

double Profile::weightAt(double distance) const {
    if (distance < exclusionRadius_) return 0;
    if (flat_) return 1;
    const double place = std::min((distance - exclusionRadius_) / bandWidth_, 1.0);
    const double falling =
        place < decay_.position ? 1 - before(decay_, place, 1 - decay_.value) : behind(decay_, place, decay_.value);
    if (exclusionRadius_ == 0) return falling;
    const double rising =
        place < rise_.position ? before(rise_, place, rise_.value) : 1 - behind(rise_, place, 1 - rise_.value);
    return falling * rising;
}

}  // namespace interp

/*
 * Turns a distance into the weight of a site: nothing inside the exclusion radius, then one or two
 * curves over the band up to the search radius.
 */
#include "engines/estimators/interp/profile.h"

#include <algorithm>

namespace interp {

// `flat_` asks `decays()`, which reads `decay_`, so `decay_` must stay declared before it. A
// nearly vertical drop at the very end of the band counts as no decay.
Profile::Profile(double exclusionRadius, double searchRadius, const ProfileCurve& decay, const ProfileCurve& rise)
    : exclusionRadius_(exclusionRadius),
      bandWidth_(searchRadius - exclusionRadius),
      decay_(decay),
      rise_(rise),
      flat_(!decays() || (decay.slope < -100000 && decay.position > 0.9999)) {}

double Profile::weightAt(double distance) const {
    if (distance < exclusionRadius_) return 0;
    if (flat_) return 1;
    // Rounding or a distance beyond the band could give a place above 1, and the power of a
    // negative ratio is NaN, hence the limit. With radii 0 and 40, distance 20 is place 0.5.
    const double place = std::min((distance - exclusionRadius_) / bandWidth_, 1.0);
    const double falling = decay_.fallingAt(place);
    return exclusionRadius_ == 0 ? falling : falling * rise_.risingAt(place);
}

}  // namespace interp

#pragma once

#include <cmath>

namespace interp {

/// A curve from one end of a band to the other: at `position` (0 to 1) it has `value` (0 to 1) and `slope`, and
/// there its two power curves meet. All is inline, so that a dialog can draw the very curve that the engine uses.
struct ProfileCurve {
    double position;
    double value;
    double slope;

    /// From 1 at place 0 down to 0 at place 1.
    double fallingAt(double place) const {
        return place < position ? 1 - before(place, 1 - value) : behind(place, value);
    }
    /// From 0 at place 0 up to 1 at place 1.
    double risingAt(double place) const {
        return place < position ? before(place, value) : 1 - behind(place, 1 - value);
    }

private:
    /// A power curve from `height` at ratio 1, as steep there as `slope`, down to 0 at ratio 0, `length` away.
    double powerArc(double ratio, double length, double height) const {
        return height > 0 ? height * std::pow(ratio, std::abs(slope) * length / height) : 0;
    }

    double before(double place, double height) const { return powerArc(place / position, position, height); }

    double behind(double place, double height) const {
        const double length = 1 - position;
        return powerArc(length > 0 ? (1 - place) / length : 1, length, height);
    }
};

/// The weight that the location profiler gives to a distance: a curve that falls from 1 at the exclusion radius to 0
/// at the search radius, times one that rises from 0 to 1 if there is an exclusion radius.
class Profile {
public:
    /// The slope of `decay` is at most 0, that of `rise` at least 0.
    Profile(double exclusionRadius, double searchRadius, const ProfileCurve& decay, const ProfileCurve& rise);

    /// Whether the weight falls with the distance; without decay it is 1 all over the band.
    bool decays() const { return decay_.slope < 0; }

    /// The weight of a site at that distance; 0 inside the exclusion radius.
    double weightAt(double distance) const;

private:
    double exclusionRadius_;
    double bandWidth_;
    ProfileCurve decay_;
    ProfileCurve rise_;
    bool flat_;
};

}  // namespace interp

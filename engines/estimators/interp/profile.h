#pragma once

namespace interp {

/// A curve from one end of a band to the other: at `position` (0 to 1) it has `value` (0 to 1) and `slope`.
struct ProfileCurve {
    double position;
    double value;
    double slope;
};

/// The weight that the location profiler gives to a distance: a curve that falls from 1 at the exclusion radius to 0
/// at the search radius, times one that rises from 0 to 1 if there is an exclusion radius.
class Profile {
public:
    /// The slope of `decay` is at most 0, that of `rise` at least 0.
    Profile(double exclusionRadius, double searchRadius, const ProfileCurve& decay, const ProfileCurve& rise);

    /// Without decay the weight is 1 all over the band.
    bool decays() const { return decay_.slope < 0; }

    /// 0 inside the exclusion radius.
    double weightAt(double distance) const;

private:
    double exclusionRadius_;
    double bandWidth_;
    ProfileCurve decay_;
    ProfileCurve rise_;
    bool flat_;
};

}  // namespace interp

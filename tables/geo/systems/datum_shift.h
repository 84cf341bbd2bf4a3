#pragma once

#include <array>
#include <cstdint>

#include "tables/geo/systems/datum.h"

namespace tabrix::geo {

/// How datums are shifted: nonzero, as at first, by seven parameters; 0 by Molodensky's formulas where they serve.
std::int16_t datumShiftMode();
void setDatumShiftMode(std::int16_t mode);

/// Takes degrees on one datum to degrees on another. A longitude keeps its turn: 350 stays near 350. The formulas are
/// those of IOGP Guidance Note 7-2.
///
/// Points lie at height 0. The two ellipsoids are tens of metres apart, so it matters, by up to 4 mm, on which
/// of them: the seven-parameter way takes the one farther from WGS 84 in both directions, and so the way back ends
/// where the way there began, however often a row is read and written.
class DatumShift {
public:
    DatumShift(const TbxlDatum& from, const TbxlDatum& to, bool sevenParameters);

    /// The datum of which too little is known, if there is one.
    std::optional<int> unknownDatum() const { return unknownDatum_; }

    /// Shifts a point. False, with the point spoilt, when a datum is unknown or the latitude lies beyond a pole.
    bool apply(TbxlPoint& point) const;

private:
    using Vector = std::array<double, 3>;

    /// A datum's place relative to WGS 84.
    struct Frame {
        Ellipsoid figure;
        Vector shift{};
        Vector rotation{};  ///< radians
        double scale = 1;

        bool onlyShifted() const { return rotation == Vector{} && scale == 1; }
        /// Rotation and scale, without the shift.
        Vector turnToWgs84(const Vector& vector) const;
        Vector turnFromWgs84(const Vector& vector) const;
    };

    enum class Method { None, Molodensky, SevenParameters };

    static Frame frameOf(const TbxlDatum& datum, const DatumMeaning& meaning);
    TbxlPoint byMolodensky(TbxlPoint point) const;
    TbxlPoint bySevenParameters(TbxlPoint point) const;

    Frame from_;
    Frame to_;
    /// The source's centre and unit axes in the target's geocentric coordinates: both frames in one step.
    Vector origin_{};
    std::array<Vector, 3> axes_{};
    double fromMeridian_;
    double toMeridian_;
    Method method_ = Method::None;
    bool heightOnTarget_ = false;
    std::optional<int> unknownDatum_;
};

}  // namespace tabrix::geo

#pragma once

#include "tables/geo/systems/coordsys_context.h"

struct PJconsts;

namespace tabrix::geo {

/// Takes points between the coordinates of a system and its geographic ones: degrees on its own datum, or plain metres
/// for a NonEarth system. It belongs to the thread that made it, and is meant for one run of points: the prepared
/// projections behind it are kept for each thread, sixteen at a time.
class Projector {
public:
    explicit Projector(const CoordSysContext& context);

    /// These convert a point in place. False, with it spoilt, when there is no result; always for an unknown system.
    bool toGeographic(TbxlPoint& point) const;
    bool fromGeographic(TbxlPoint& point) const;

private:
    bool usable_ = true;
    bool hasAffine_;
    std::array<double, 6> affine_{};
    std::array<double, 6> inverseAffine_{};
    double unitMetres_ = 1;
    PJconsts* projection_ = nullptr;
};

/// Whether the meaning of a projection number is known, as it is for NonEarth and longitude/latitude.
bool isProjectionKnown(std::int16_t projectionId);

}  // namespace tabrix::geo

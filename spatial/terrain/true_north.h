#pragma once

#include <span>
#include <vector>

#include "spatial/coordinates/coord_sys.h"

namespace spatial {

/// The azimuth of a projected grid's y axis, from true north. It changes slowly, so it is worked out at every 32nd
/// node and interpolated, as a vector so that it may pass through 180 degrees.
class TrueNorth {
public:
    TrueNorth(const TbxlCoordSys& system, const Lattice& lattice);

    /// Turns the vectors of one row from the grid's axes to true east and north. Only their directions stay exact.
    void turn(int row, std::span<float> east, std::span<float> north) const;

private:
    struct Azimuth {
        float sine;
        float cosine;
    };

    int knotsPerRow_;
    std::vector<Azimuth> knots_;
    Lattice lattice_;
};

}  // namespace spatial

// What is true of the sample town, and what an interpolation of its stations should therefore find.
#pragma once

#include "samples/samples.h"

namespace samples::town {

inline constexpr tabrix::TbxlPoint centre{9.02, 48.955};
inline constexpr tabrix::TbxlPoint kilometresPerDegree{73.1, 111.2};

/// East and north of the market square, as the functions below take them.
inline tabrix::TbxlPoint kilometresTo(tabrix::TbxlPoint place) {
    return {(place.x - centre.x) * kilometresPerDegree.x, (place.y - centre.y) * kilometresPerDegree.y};
}

/// On a summer night: warm between the houses and at the works, cool in the park and along the river.
inline double temperatureAt(double x, double y) {
    return 17.6 + 4.2 * bell(std::hypot(x, y), 1.3) + 2.4 * bell(std::hypot(x - 1.5, y + 0.7), 0.5) -
           2 * bell(std::hypot(x + 0.7, y - 0.5), 0.4) - 0.9 * bell(y + 1 - 0.3 * std::sin(2 * x), 0.25);
}

/// Loud along the main road and the ring.
inline double noiseAt(double x, double y) {
    return 41 + 24 * std::max(bell(y - 0.4 * x, 0.22), 0.7 * bell(std::hypot(x, y) - 1.4, 0.18)) +
           7 * bell(std::hypot(x, y), 1);
}

}  // namespace samples::town

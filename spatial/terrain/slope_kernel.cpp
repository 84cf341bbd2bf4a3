#include "spatial/terrain/slope_kernel.h"

#include <cmath>
#include <limits>

#include "gridfile/format/vectorised.h"

namespace spatial {
namespace {

constexpr float null = std::numeric_limits<float>::quiet_NaN();

/// Horner's rule, unrolled so that the loop around it vectorises.
LU_IN_LOOP float polynomial([[maybe_unused]] float x, float lowest, auto... higher) {
    if constexpr (sizeof...(higher) == 0) {
        return lowest;
    } else {
        return lowest + x * polynomial(x, higher...);
    }
}

/// The angle in degrees, 0 to 90, of a direction in the first quadrant; NaN for (0, 0) and when `along` is NaN. The
/// polynomial is 4.4.49 of Abramowitz and Stegun (error 2e-8), which unlike the library's arctangent vectorises.
LU_IN_LOOP float quadrantAngle(float across, float along) {
    constexpr float degreesPerRadian = 57.29577951F;
    const bool isSteep = across > along;
    const float t = (isSteep ? along : across) / (isSteep ? across : along);
    const float angle = t * degreesPerRadian *
                        polynomial(t * t, 1.0F, -0.3333314528F, 0.1999355085F, -0.1420889944F, 0.1065626393F,
                                   -0.0752896400F, 0.0429096138F, -0.0161657367F, 0.0028662257F);
    return isSteep ? 90 - angle : angle;
}

/// Returns whether a cell with a height got no gradient, for want of a neighbour.
LU_VECTORISED bool innerGradients(const HeightRows& rows, float* __restrict east, float* __restrict north) {
    const float* n = rows.north;
    const float* m = rows.middle;
    const float* s = rows.south;
    const float eastScale = rows.eastScale / 8;
    const float northScale = rows.northScale / 8;
    const int last = rows.columns - 1;
    int incomplete = 0;
    for (int i = 1; i < last; ++i) {
        const float rising = n[i + 1] - s[i - 1];
        const float falling = s[i + 1] - n[i - 1];
        const float eastward = (rising + falling + 2 * (m[i + 1] - m[i - 1])) * eastScale;
        const float northward = (rising - falling + 2 * (n[i] - s[i])) * northScale;
        const bool hasHeight = !std::isnan(m[i]);
        east[i] = hasHeight ? eastward : null;
        north[i] = hasHeight ? northward : null;
        incomplete |= static_cast<int>(hasHeight) & static_cast<int>(std::isunordered(eastward, northward));
    }
    return incomplete != 0;
}

/// The rise from one neighbour over the centre to the opposite one.
float riseAcross(float from, float centre, float to, float withoutBoth) {
    if (std::isnan(from)) return std::isnan(to) ? withoutBoth : 2 * (to - centre);
    return std::isnan(to) ? 2 * (centre - from) : to - from;
}

void gradientAtGap(const HeightRows& rows, int column, float& east, float& north) {
    const auto height = [&](const float* row, int step) {
        return column + step >= 0 && column + step < rows.columns ? row[column + step] : null;
    };
    const float centre = rows.middle[column];
    if (std::isnan(centre)) {
        east = north = null;
        return;
    }
    const float eastward = riseAcross(height(rows.middle, -1), centre, height(rows.middle, 1), 0);
    const float northward = riseAcross(height(rows.south, 0), centre, height(rows.north, 0), 0);
    const float rising = riseAcross(height(rows.south, -1), centre, height(rows.north, 1), eastward + northward);
    const float falling = riseAcross(height(rows.north, -1), centre, height(rows.south, 1), eastward - northward);
    east = (rising + falling + 2 * eastward) * (rows.eastScale / 8);
    north = (rising - falling + 2 * northward) * (rows.northScale / 8);
}

}  // namespace

void hornGradients(const HeightRows& rows, float* east, float* north) {
    const int last = rows.columns - 1;
    if (innerGradients(rows, east, north)) {
        for (int i = 1; i < last; ++i) {
            if (std::isunordered(east[i], north[i])) gradientAtGap(rows, i, east[i], north[i]);
        }
    }
    gradientAtGap(rows, 0, east[0], north[0]);
    gradientAtGap(rows, last, east[last], north[last]);
}

LU_VECTORISED void slopeInPercent(std::span<const float> east, const float* north, float* slopes) {
    for (std::size_t i = 0; i < east.size(); ++i) slopes[i] = 100 * std::sqrt(east[i] * east[i] + north[i] * north[i]);
}

LU_VECTORISED void slopeInDegrees(std::span<const float> east, const float* north, float* slopes) {
    for (std::size_t i = 0; i < east.size(); ++i) {
        slopes[i] = quadrantAngle(std::sqrt(east[i] * east[i] + north[i] * north[i]), 1);
    }
}

LU_VECTORISED void aspectInDegrees(std::span<const float> east, const float* north, float* aspects) {
    for (std::size_t i = 0; i < east.size(); ++i) {
        const float fromAxis = quadrantAngle(std::abs(east[i]), std::abs(north[i]));
        const float fromNorth = north[i] > 0 ? 180 - fromAxis : fromAxis;
        aspects[i] = east[i] > 0 ? 360 - fromNorth : fromNorth;
    }
}

}  // namespace spatial

/*
 * Sets up what the variogram builders are asked to compute. The constructor taking a record
 * delegates to the one taking counts, which sizes the vectors; the setters then copy as many
 * values as those vectors hold, so the sizes must be settled first.
 */
#include "engines/geostat/semivar/variogram_control.h"

#include <cmath>
#include <numeric>

#include "engines/estimators/setting_checks.h"

namespace semivar {

VariogramControl::VariogramControl(int directions, int statistics, const std::int32_t* ownTypes) {
    // Checked before resizing, as a negative count would convert to a huge size.
    estimators::requireSetting(statistics >= 1);
    types.resize(statistics);
    std::iota(types.begin(), types.end(), Semivariogram + 0);
    if (ownTypes) types.assign(ownTypes, ownTypes + statistics);
    Init(directions);
}

VariogramControl::VariogramControl(const VCData& settings)
    : VariogramControl(settings.directions, settings.statistics, nullptr) {
    lagSize = settings.lagSize;
    lagCount = settings.lagCount;
    SetTrimmingLimits(settings.lower, settings.upper);
    if (settings.azimuths) SetAzimuths(settings.azimuths);
    if (settings.tolerances) SetTolerances(settings.tolerances);
    for (int i = 0; settings.types && i < statistics(); ++i) {
        const float type = std::trunc(settings.types[i]);
        // Types arrive as floats and lose their fraction; one outside the range becomes 0.
        types[i] = estimators::isWithin(type, Semivariogram, Madogram) ? static_cast<std::int32_t>(type) : 0;
    }
}

void VariogramControl::Init(int directionCount) {
    estimators::requireSetting(directionCount >= 1);
    // Whole-number division: 7 directions give steps of 51, azimuths from 0 to 306 and tolerances
    // of 25.5.
    const int step = 360 / directionCount;
    azimuths.clear();
    for (int i = 0; i < directionCount; ++i) azimuths.push_back(static_cast<float>(step * i));
    tolerances.assign(azimuths.size(), static_cast<float>(step) / 2);
}

void VariogramControl::InitOrto() {
    azimuths = {0, 90};
    tolerances = {45, 45};
}

void VariogramControl::SetTrimmingLimits(float least, float most) {
    lower = least;
    upper = most;
}

}  // namespace semivar

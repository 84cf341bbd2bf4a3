// Samples of a field whose variogram is known.
#pragma once

#include <cmath>
#include <numbers>
#include <random>
#include <vector>

#include "tables/tests/sample_tables.h"

namespace gridman {

/// A Gaussian random field with mean 50, nugget 4 and a Gaussian structure of sill 36, whose range is 240 m towards
/// north and 80 m towards east, sampled at random over 2000 by 1500 m. It is a sum of cosines with frequencies drawn
/// from the structure's spectrum (Shinozuka and Jan 1972).
inline std::vector<tabrix::samples::PointRow> oreBodySamples(int count) {
    constexpr int waveCount = 400;
    struct Wave {
        double east, north, phase;
    };

    std::mt19937 random(7);
    std::normal_distribution<double> normal;
    std::uniform_real_distribution<double> share;
    std::vector<Wave> waves(waveCount);
    for (Wave& wave : waves) {
        wave = {normal(random) * std::numbers::sqrt2 / 80, normal(random) * std::numbers::sqrt2 / 240,
                2 * std::numbers::pi * share(random)};
    }

    std::vector<tabrix::samples::PointRow> samples(count);
    for (auto& [x, y, value] : samples) {
        x = 2000 * share(random);
        y = 1500 * share(random);
        double sum = 0;
        for (const Wave& wave : waves) sum += std::cos(wave.east * x + wave.north * y + wave.phase);
        value = 50 + 6 * std::sqrt(2.0 / waveCount) * sum + 2 * normal(random);
    }
    return samples;
}

}  // namespace gridman

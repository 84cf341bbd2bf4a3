#include "engines/analysis/potfunc/samples.h"

#include <algorithm>
#include <cstdint>

#include "engines/analysis/plain_status.h"

namespace potfunc {
namespace {

constexpr std::uint64_t modulus = 1 << 26;
/// After so many pairs of numbers the generator repeats itself.
constexpr std::uint64_t pairsPerPeriod = modulus / 8;

/// The next number from 0 up to 1 of Pike and Hill's multiplicative generator (Algorithm 266, 1965).
double NextUniform(std::uint64_t& state) {
    state = state * 3125 % modulus;
    return double(state) / modulus;
}

}  // namespace

void ShuffleSamples(Samples& samples, platform::Progress& progress) {
    constexpr std::uint64_t pairsPerReport = 1 << 14;
    std::uint64_t state = 23;
    const auto draw = [&] { return std::size_t(NextUniform(state) * double(samples.size())); };
    const auto featuresOf = [&](std::size_t sample) { return &samples.features[sample * samples.featureCount]; };

    std::size_t exchanges = 0;
    for (std::uint64_t pair = 0, misses = 0; exchanges < 2 * samples.size() && misses < pairsPerPeriod; ++pair) {
        if (pair % pairsPerReport == 0) analysis::stopUnless(progress.report(exchanges, 2 * samples.size()));
        const std::size_t i = draw();
        const std::size_t j = draw();
        if (samples.classes[i] == samples.classes[j]) {
            ++misses;
            continue;
        }
        std::swap(samples.classes[i], samples.classes[j]);
        std::swap_ranges(featuresOf(i), featuresOf(i) + samples.featureCount, featuresOf(j));
        ++exchanges;
        misses = 0;
    }
}

}  // namespace potfunc

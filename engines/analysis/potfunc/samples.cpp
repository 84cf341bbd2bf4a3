#include "engines/analysis/potfunc/samples.h"

#include <algorithm>
#include <cstdint>

#include "engines/analysis/plain_status.h"

namespace potfunc {
namespace {

constexpr std::uint64_t modulus = 1 << 26;
/// Two classes of one size need four. Beyond this the rare class is mixed well enough.
constexpr std::uint64_t mostPairsPerSample = 16;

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

    const std::uint64_t mostPairs = mostPairsPerSample * samples.size();
    std::size_t exchanges = 0;
    for (std::uint64_t pair = 0; exchanges < 2 * samples.size() && pair < mostPairs; ++pair) {
        if (pair % pairsPerReport == 0)
            analysis::stopUnless(progress.report(std::max(exchanges * mostPairsPerSample / 2, pair), mostPairs));
        const std::size_t i = draw();
        const std::size_t j = draw();
        if (samples.classes[i] == samples.classes[j]) continue;
        std::swap(samples.classes[i], samples.classes[j]);
        std::swap_ranges(featuresOf(i), featuresOf(i) + samples.featureCount, featuresOf(j));
        ++exchanges;
    }
}

}  // namespace potfunc

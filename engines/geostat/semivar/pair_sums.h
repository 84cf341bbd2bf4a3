#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "engines/geostat/semivar/variogram_control.h"
#include "platform/progress.h"

namespace semivar {

/// The values at one end of a pair. `second` is no number where the second variable cannot be used.
struct PairEnd {
    float first;
    float second;
};

struct Pair {
    std::uint32_t lag;
    PairEnd tail;
    PairEnd head;
};

/// The builders differ in what they do with pairs that a statistic cannot use, and with unknown statistics.
enum class PairSource { Scattered, Gridded };

/// The sums over the pairs of every direction and lag, from which the statistics of a control follow.
class PairSums {
public:
    /// `centre` is any value near the data: products of differences from it keep their digits.
    PairSums(const VariogramControl& control, PairSource source, double centre);

    void add(int direction, std::span<const Pair> pairs);
    PairSums& operator+=(const PairSums& other);

    /// Writes results and counts. Lags without pairs are 0.
    void finishInto(VariogramControl& control) const;

private:
    struct Sum {
        double terms = 0;
        std::int64_t pairs = 0;
    };

    struct Moments {
        double tails = 0;
        double heads = 0;
        double squaredTails = 0;
        double squaredHeads = 0;
    };

    std::size_t binOf(int direction, std::size_t lag) const { return direction * lags_ + lag; }
    void addTerms(std::size_t statistic, std::size_t firstBin, std::span<const Pair> pairs);
    void addMoments(std::size_t firstBin, std::span<const Pair> pairs);
    double gapOf(const Pair& pair) const;
    double valueOf(std::size_t statistic, std::size_t bin) const;

    std::vector<std::int32_t> types_;
    PairSource source_;
    std::optional<gridfile::Circle> circle_;
    double centre_;
    std::size_t lags_;
    std::vector<std::vector<Sum>> sums_;             ///< by statistic and bin
    std::vector<std::vector<std::int64_t>> unused_;  ///< the pairs among them that gave no term
    std::vector<Moments> moments_;                   ///< by bin; empty when no statistic needs them
};

/// Calls `visit` for the items from 0 to `count` on all cores and adds up what they give; nothing after a cancel. Each
/// item always goes into the same partial sum, so the result does not depend on the number of threads.
std::optional<PairSums> sumOverItems(const PairSums& empty, std::size_t count, std::size_t pairsPerItem,
                                     platform::Progress& progress,
                                     const std::function<void(std::size_t item, PairSums& sums)>& visit);

}  // namespace semivar

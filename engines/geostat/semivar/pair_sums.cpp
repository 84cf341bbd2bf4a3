#include "engines/geostat/semivar/pair_sums.h"

#include <algorithm>
#include <cmath>

#include "platform/parallel.h"

namespace semivar {
namespace {

/// Sums, divisors and arguments of logarithms below this count as 0.
constexpr double negligible = 0.00001;

bool needsMoments(std::int32_t type) {
    return type == Covariance || type == Correlogram || type == GeneralRelative;
}

double square(double value) {
    return value * value;
}

double differenceOf(const Pair& pair) {
    return static_cast<double>(pair.head.first) - pair.tail.first;
}

using Term = std::optional<double>;

Term crossTerm(const Pair& pair) {
    const double product = differenceOf(pair) * (static_cast<double>(pair.head.second) - pair.tail.second);
    return std::isnan(product) ? 0 : product;
}

Term relativeTerm(const Pair& pair, PairSource source) {
    const double sum = static_cast<double>(pair.head.first) + pair.tail.first;
    if ((source == PairSource::Scattered ? std::abs(sum) : sum) <= negligible) return std::nullopt;
    return square(2 * differenceOf(pair) / sum);
}

Term logarithmicTerm(const Pair& pair) {
    if (std::min(pair.head.first, pair.tail.first) <= negligible) return std::nullopt;
    return square(std::log(static_cast<double>(pair.head.first) / pair.tail.first));
}

}  // namespace

PairSums::PairSums(const VariogramControl& control, PairSource source, double centre)
    : types_(control.types), source_(source), circle_(control.circle), centre_(centre), lags_(control.lagCount) {
    const std::size_t bins = binOf(control.directions(), 0);
    sums_.assign(types_.size(), std::vector<Sum>(bins));
    unused_.assign(types_.size(), std::vector<std::int64_t>(bins));
    if (std::any_of(types_.begin(), types_.end(), needsMoments)) moments_.resize(bins);
}

void PairSums::add(int direction, std::span<const Pair> pairs) {
    for (std::size_t statistic = 0; statistic < types_.size(); ++statistic) {
        addTerms(statistic, binOf(direction, 0), pairs);
    }
    if (!moments_.empty()) addMoments(binOf(direction, 0), pairs);
}

/// How far the values of a pair lie apart.
inline double PairSums::gapOf(const Pair& pair) const {
    return circle_ ? circle_->gapBetween(pair.head.first, pair.tail.first) : std::abs(differenceOf(pair));
}

void PairSums::addTerms(std::size_t statistic, std::size_t firstBin, std::span<const Pair> pairs) {
    Sum* const sums = sums_[statistic].data() + firstBin;
    std::int64_t* const unused = unused_[statistic].data() + firstBin;
    const auto addUp = [&](const auto& termOf) {
        for (const Pair& pair : pairs) {
            const Term term = termOf(pair);
            ++sums[pair.lag].pairs;
            sums[pair.lag].terms += term.value_or(0);
            if (!term) ++unused[pair.lag];
        }
    };
    const auto squaredDifference = [this](const Pair& pair) { return square(gapOf(pair)); };
    const auto product = [centre = centre_](const Pair& pair) {
        return (pair.head.first - centre) * (pair.tail.first - centre);
    };
    switch (types_[statistic]) {
        case Semivariogram:
        case GeneralRelative: return addUp(squaredDifference);
        case CrossSemivariogram: return addUp(crossTerm);
        case Covariance:
        case Correlogram: return addUp(product);
        case PairwiseRelative: return addUp([this](const Pair& pair) { return relativeTerm(pair, source_); });
        case OfLogarithms: return addUp(logarithmicTerm);
        case Rodogram: return addUp([this](const Pair& pair) { return std::sqrt(gapOf(pair)); });
        case Madogram: return addUp([this](const Pair& pair) { return gapOf(pair); });
        default:
            if (source_ == PairSource::Gridded) return addUp(squaredDifference);
            return addUp([](const Pair&) { return 0.0; });
    }
}

void PairSums::addMoments(std::size_t firstBin, std::span<const Pair> pairs) {
    for (const Pair& pair : pairs) {
        const double tail = pair.tail.first - centre_;
        const double head = pair.head.first - centre_;
        Moments& moments = moments_[firstBin + pair.lag];
        moments.tails += tail;
        moments.heads += head;
        moments.squaredTails += tail * tail;
        moments.squaredHeads += head * head;
    }
}

PairSums& PairSums::operator+=(const PairSums& other) {
    for (std::size_t statistic = 0; statistic < sums_.size(); ++statistic) {
        for (std::size_t bin = 0; bin < sums_[statistic].size(); ++bin) {
            sums_[statistic][bin].terms += other.sums_[statistic][bin].terms;
            sums_[statistic][bin].pairs += other.sums_[statistic][bin].pairs;
            unused_[statistic][bin] += other.unused_[statistic][bin];
        }
    }
    for (std::size_t bin = 0; bin < moments_.size(); ++bin) {
        moments_[bin].tails += other.moments_[bin].tails;
        moments_[bin].heads += other.moments_[bin].heads;
        moments_[bin].squaredTails += other.moments_[bin].squaredTails;
        moments_[bin].squaredHeads += other.moments_[bin].squaredHeads;
    }
    return *this;
}

double PairSums::valueOf(std::size_t statistic, std::size_t bin) const {
    const Sum& sum = sums_[statistic][bin];
    const auto pairs = static_cast<double>(sum.pairs - (source_ == PairSource::Gridded ? unused_[statistic][bin] : 0));
    if (pairs == 0) return 0;
    const double mean = sum.terms / pairs;
    const std::int32_t type = types_[statistic];
    if (!needsMoments(type)) return mean / 2;

    const Moments& moments = moments_[bin];
    const double tailMean = moments.tails / pairs;
    const double headMean = moments.heads / pairs;
    if (type == GeneralRelative) {
        const double squaredLevel = square(centre_ + (tailMean + headMean) / 2);
        return squaredLevel < negligible ? 0 : mean / (2 * squaredLevel);
    }
    const double covariance = mean - tailMean * headMean;
    if (type == Covariance) return covariance;
    const auto deviation = [pairs](double squares, double ownMean) {
        return std::sqrt(std::max(squares / pairs - square(ownMean), 0.0));
    };
    const double deviations = deviation(moments.squaredTails, tailMean) * deviation(moments.squaredHeads, headMean);
    return deviations < negligible ? 0 : covariance / deviations;
}

void PairSums::finishInto(VariogramControl& control) const {
    control.results.assign(types_.size(), std::vector<Series>(control.directions(), Series(lags_)));
    control.counts.assign(control.directions(), std::vector<std::int64_t>(lags_));
    for (std::size_t statistic = 0; statistic < types_.size(); ++statistic) {
        for (int direction = 0; direction < control.directions(); ++direction) {
            for (std::size_t lag = 0; lag < lags_; ++lag) {
                const std::size_t bin = binOf(direction, lag);
                control.results[statistic][direction][lag] = static_cast<float>(valueOf(statistic, bin));
                control.counts[direction][lag] = sums_[statistic][bin].pairs;
            }
        }
    }
}

std::optional<PairSums> sumOverItems(const PairSums& empty, std::size_t count, std::size_t pairsPerItem,
                                     platform::Progress& progress,
                                     const std::function<void(std::size_t item, PairSums& sums)>& visit) {
    constexpr std::size_t laneCount = 32;
    constexpr std::size_t pairsPerShare = 1 << 19;
    const std::size_t itemsPerRound = laneCount * (1 + pairsPerShare / (pairsPerItem + 1));
    std::vector<PairSums> lanes(laneCount, empty);
    for (std::size_t first = 0; first < count; first += itemsPerRound) {
        if (!progress.report(first, count)) return std::nullopt;
        const std::size_t end = std::min(first + itemsPerRound, count);
        platform::parallelFor(laneCount, 1, [&](platform::Share lane) {
            for (std::size_t item = first + lane.begin; item < end; item += laneCount) visit(item, lanes[lane.begin]);
        });
    }
    PairSums total = empty;
    for (const PairSums& lane : lanes) total += lane;
    return total;
}

}  // namespace semivar

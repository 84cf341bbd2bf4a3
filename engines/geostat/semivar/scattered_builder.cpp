#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numeric>
#include <random>
#include <vector>

#include "engines/estimators/setting_checks.h"
#include "engines/geometry/search/for_each_where.h"
#include "engines/geostat/semivar/pair_sums.h"
#include "engines/geostat/semivar/variogram_control.h"
#include "gridfile/format/vectorised.h"

namespace semivar {
namespace {

using geometry::Point2;

/// Points no farther apart lie at one place.
constexpr double onePlace = 0.00001;
constexpr int mostLags = 100'000;

struct Sample {
    Point2 place;
    PairEnd values;
};

constexpr auto eastingOf = [](const Sample& sample) { return sample.place.x; };

/// The lags within a tolerance of an azimuth.
struct Window {
    Point2 direction;
    double leastCosine;
};

/// Pairs one sample with those behind it. They come sorted by x, so the partners within reach lie together.
class PairFinder {
public:
    PairFinder(std::span<const Sample> samples, const VariogramControl& control)
        : samples_(samples),
          lagSize_(control.lagSize),
          lastLag_(control.lagCount - 1),
          reach_(std::max((lastLag_ - 0.5) * lagSize_, onePlace)) {
        // Points in rows and columns give lags on the very border of a window; rounding must not lose them.
        constexpr double slack = 1e-12;
        for (int i = 0; i < control.directions(); ++i) {
            windows_.push_back({directionOf(control.azimuths[i]), directionOf(control.tolerances[i]).y - slack});
        }
    }

    double firstValue() const { return samples_.empty() ? 0 : samples_.front().values.first; }

    /// How many samples are looked at to pair some of them.
    std::size_t candidatesOf(std::span<const std::size_t> items) const {
        std::size_t candidates = 0;
        for (const std::size_t item : items) {
            const auto end = std::ranges::upper_bound(samples_, samples_[item].place.x + reach_, {}, eastingOf);
            candidates += end - samples_.begin() - item;
        }
        return candidates;
    }

    void addPairsOf(std::size_t item, PairSums& sums) const {
        const Sample& own = samples_[item];
        const Pair withItself{0, own.values, own.values};
        for (int direction = 0; direction < std::ssize(windows_); ++direction) sums.add(direction, {&withItself, 1});

        const double eastmost = own.place.x + reach_;
        std::span<const Sample> others = samples_.subspan(item + 1);
        while (!others.empty() && others.front().place.x <= eastmost) {
            const std::size_t count = std::min(batchSize, others.size());
            addBatch(own, others.first(count), sums);
            others = others.subspan(count);
        }
    }

private:
    static constexpr std::size_t batchSize = 256;

    /// The partners of a sample that lie within the last lag.
    struct Batch {
        std::size_t size = 0;
        std::array<Point2, batchSize> lags;  ///< 0 at one place, which every window holds
        std::array<double, batchSize> distances;
        std::array<std::uint32_t, batchSize> lagNumbers;
        std::array<PairEnd, batchSize> values;
    };

    LU_VECTORISED void addBatch(const Sample& own, std::span<const Sample> others, PairSums& sums) const {
        Batch batch;
        const auto isNear = [&](std::size_t i) {
            return squaredDistance(others[i].place, own.place) <= reach_ * reach_;
        };
        std::size_t size = 0;
        geometry::forEachWhere(others.size(), isNear, [&](std::size_t i) {
            const Point2 lag = others[i].place - own.place;
            const double distance = std::sqrt(dot(lag, lag));
            const double inLags = distance / lagSize_ + 0.5;
            const auto whole = static_cast<std::uint32_t>(inLags);
            const bool apart = distance > onePlace;
            batch.lags[size] = apart ? lag : Point2{0, 0};
            batch.distances[size] = apart ? distance : 0;
            batch.lagNumbers[size] = apart ? std::min(whole + (whole < inLags ? 1 : 0), lastLag_) : 0;
            batch.values[size++] = others[i].values;
        });
        batch.size = size;
        addOneOrder<true>(own.values, batch, sums);
        addOneOrder<false>(own.values, batch, sums);
    }

    /// A pair counts in the first window that holds it. One at right angles to that window tries the next ones too.
    template <bool fromOwn>
    LU_IN_LOOP void addOneOrder(PairEnd own, const Batch& batch, PairSums& sums) const {
        std::array<Pair, batchSize> pairs;
        std::array<double, batchSize> distances;  // no number for a pair that is used up
        std::array<double, batchSize> margins;
        std::copy_n(batch.distances.begin(), batch.size, distances.begin());
        for (int direction = 0; direction < std::ssize(windows_); ++direction) {
            const Point2 axis = (fromOwn ? 1 : -1) * windows_[direction].direction;
            const double leastCosine = windows_[direction].leastCosine;
            for (std::size_t i = 0; i < batch.size; ++i) {
                const double along = dot(batch.lags[i], axis);
                margins[i] = along - leastCosine * distances[i];
                distances[i] = margins[i] >= 0 && along != 0 ? std::numeric_limits<double>::quiet_NaN() : distances[i];
            }
            std::size_t count = 0;
            geometry::forEachWhere(
                batch.size, [&](std::size_t i) { return margins[i] >= 0; },
                [&](std::size_t i) {
                    pairs[count++] = {batch.lagNumbers[i], fromOwn ? own : batch.values[i],
                                      fromOwn ? batch.values[i] : own};
                });
            sums.add(direction, {pairs.data(), count});
        }
    }

    std::span<const Sample> samples_;
    std::vector<Window> windows_;
    double lagSize_;
    std::uint32_t lastLag_;
    double reach_;  ///< the far end of the last lag
};

/// Fills a control with the pairs that each item forms with the samples behind it. False after a cancel.
bool addUpPairs(const PairFinder& finder, std::span<const std::size_t> items, VariogramControl& control,
                platform::Progress& progress) {
    const std::size_t pairsPerItem = finder.candidatesOf(items) / std::max<std::size_t>(items.size(), 1);
    const std::optional<PairSums> sums =
        sumOverItems(PairSums(control, PairSource::Scattered, finder.firstValue()), items.size(), pairsPerItem,
                     progress, [&](std::size_t item, PairSums& own) { finder.addPairsOf(items[item], own); });
    if (sums) sums->finishInto(control);
    return sums.has_value();
}

bool pairAll(std::span<const Sample> samples, VariogramControl& control, platform::Progress& progress) {
    std::vector<std::size_t> items(samples.size());
    std::iota(items.begin(), items.end(), 0);
    return addUpPairs(PairFinder(samples, control), items, control, progress);
}

/// One item of each of `count` equal stretches, always the same ones. Every nth would fall into step with points that
/// lie in rows and columns.
std::vector<std::size_t> spreadChoice(std::size_t size, std::size_t count) {
    std::mt19937 random;
    std::vector<std::size_t> choice(count);
    for (std::size_t i = 0; i < count; ++i) {
        const std::size_t begin = i * size / count;
        choice[i] = begin + random() % ((i + 1) * size / count - begin);
    }
    return choice;
}

/// How many lags come before the first that has so many pairs.
int lagsBefore(std::int64_t pairs, const VariogramControl& control) {
    for (int lag = 1; lag < control.lagCount; ++lag) {
        std::int64_t found = 0;
        for (const PairCounts& counts : control.counts) found += counts[lag];
        if (found >= pairs) return lag;
    }
    return control.lagCount;
}

/// Puts the lags of `near` in the place of a control's own, whose counts are brought into proportion with theirs.
void replaceNearLags(const VariogramControl& near, double share, VariogramControl& control) {
    for (int direction = 0; direction < control.directions(); ++direction) {
        PairCounts& counts = control.counts[direction];
        for (std::int64_t& pairs : counts) pairs = std::llround(static_cast<double>(pairs) * share);
        std::ranges::copy(near.counts[direction], counts.begin());
        for (int statistic = 0; statistic < control.statistics(); ++statistic) {
            std::ranges::copy(near.results[statistic][direction], control.results[statistic][direction].begin());
        }
    }
}

/// Pairs `count` of the samples with each other. That leaves next to no pairs at the near lags, on which a model
/// depends most, so these come from whole neighbourhoods.
bool pairChoice(std::span<const Sample> samples, std::size_t count, VariogramControl& control,
                platform::Progress& progress) {
    const std::vector<std::size_t> choice = spreadChoice(samples.size(), count);
    std::vector<Sample> chosen;
    for (const std::size_t item : choice) chosen.push_back(samples[item]);
    progress.setStage(0, 50);
    if (!pairAll(chosen, control, progress)) return false;

    VariogramControl near = control;
    near.lagCount = lagsBefore(std::ssize(chosen), control);
    if (near.lagCount == 1) return true;
    const PairFinder finder(samples, near);
    // Where points crowd, fewer neighbourhoods keep the work within that of the choice.
    const std::size_t step = 1 + 2 * finder.candidatesOf(choice) / (count * count);
    std::vector<std::size_t> centres;
    for (std::size_t i = 0; i < count; i += step) centres.push_back(choice[i]);
    progress.setStage(50, 100);
    if (!addUpPairs(finder, centres, near, progress)) return false;

    const double chosenShare = static_cast<double>(count) / static_cast<double>(samples.size());
    const double centreShare = static_cast<double>(centres.size()) / static_cast<double>(samples.size());
    replaceNearLags(near, centreShare / (chosenShare * chosenShare), control);
    return true;
}

/// Marks the lags at the end that have no pairs or the value 0, and returns how many stand before them.
int markTail(Series& series) {
    auto end = series.end();
    while (end != series.begin() && *(end - 1) == 0) *--end = noLagValue;
    return static_cast<int>(end - series.begin());
}

}  // namespace

int VariogramIrregularly::VariogramBuilder(std::span<const geostat::T_point_XY> points, std::span<const float> first,
                                           std::span<const float> second, float valueNull, ProgressCallback callback) {
    estimators::requireSetting(first.size() == points.size() && second.size() == points.size());
    results.clear();
    counts.clear();
    if (points.empty() || !estimators::isPositive(lagSize)) return 0;
    const double lags = lagCount != 0 ? lagCount : geostat::MaxMinT_point_XY(points).diagonal() / 2 / lagSize + 1;
    estimators::requireSetting(estimators::isWithin(lags, 1, mostLags));
    lagCount = static_cast<int>(lags);

    std::vector<Sample> samples;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const float usable = accepts(second[i], valueNull) ? second[i] : std::numeric_limits<float>::quiet_NaN();
        if (accepts(first[i], valueNull)) samples.push_back({points[i], {first[i], usable}});
    }
    std::ranges::stable_sort(samples, {}, eastingOf);
    platform::Progress progress(callback);
    const bool isDone = samples.size() <= mostPaired ? pairAll(samples, *this, progress)
                                                     : pairChoice(samples, mostPaired, *this, progress);
    if (!isDone) return -1;

    int longest = 0;
    for (std::vector<Series>& statistic : results) {
        for (Series& series : statistic) longest = std::max(longest, markTail(series));
    }
    return longest;
}

int VariogramIrregularly::VariogramBuilder(const geostat::TTable& table, ProgressCallback progress) {
    geostat::T_point_data data;
    data.AcceptTable(table);
    if (lagSize == 0) lagSize = data.DefineVarXlag();
    const int kept = VariogramBuilder(data.places(), data.values, data.values, data.valueNull, progress);
    if (kept >= 0) lagCount = kept;
    return kept;
}

}  // namespace semivar

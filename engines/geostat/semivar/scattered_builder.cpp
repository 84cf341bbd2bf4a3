#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <vector>

#include "engines/estimators/run_status.h"
#include "engines/geostat/semivar/pair_sums.h"
#include "engines/geostat/semivar/variogram_control.h"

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

/// The lags within a tolerance of an azimuth.
struct Window {
    Point2 direction;
    double leastCosine;
};

/// Pairs one sample with those behind it. Samples are sorted by x, so the partners within reach lie together.
class PairFinder {
public:
    PairFinder(std::vector<Sample> samples, const VariogramControl& control)
        : samples_(std::move(samples)), lagSize_(control.lagSize), lastLag_(control.lagCount - 1) {
        // Points in rows and columns give lags on the very border of a window; rounding must not lose them.
        constexpr double slack = 1e-12;
        for (int i = 0; i < control.directions(); ++i) {
            windows_.push_back({directionOf(control.azimuths[i]), directionOf(control.tolerances[i]).y - slack});
        }
        std::stable_sort(samples_.begin(), samples_.end(),
                         [](const Sample& a, const Sample& b) { return a.place.x < b.place.x; });
    }

    std::size_t size() const { return samples_.size(); }

    void addPairsOf(std::size_t item, PairSums& sums) const {
        const Sample& own = samples_[item];
        const Pair withItself{0, own.values, own.values};
        for (int direction = 0; direction < std::ssize(windows_); ++direction) sums.add(direction, {&withItself, 1});

        const double eastmost = own.place.x + std::max(lastLag_ * lagSize_, onePlace);
        std::span<const Sample> others = std::span(samples_).subspan(item + 1);
        while (!others.empty() && others.front().place.x <= eastmost) {
            const std::size_t count = std::min(batchSize, others.size());
            addBatch(own, others.first(count), sums);
            others = others.subspan(count);
        }
    }

private:
    static constexpr std::size_t batchSize = 256;

    struct Partner {
        Point2 lag;  ///< 0 at one place, which every window holds
        double distance;
        std::uint32_t lagNumber;
        PairEnd values;
    };

    // The loops below write every element and count only the wanted ones: their branches could not be predicted.

    void addBatch(const Sample& own, std::span<const Sample> others, PairSums& sums) const {
        std::array<Partner, batchSize> partners;
        std::size_t count = 0;
        for (const Sample& other : others) {
            const Point2 lag = other.place - own.place;
            const double distance = std::sqrt(dot(lag, lag));
            const double inLags = std::min(distance / lagSize_ + 0.5, lastLag_ + 1.0);
            const auto whole = static_cast<std::uint32_t>(inLags);
            partners[count] = {lag, distance, whole + (whole < inLags), other.values};
            if (distance <= onePlace) [[unlikely]]
                partners[count] = {{0, 0}, 0, 0, other.values};
            count += partners[count].lagNumber <= lastLag_;
        }
        addOneOrder<true>(own.values, {partners.data(), count}, sums);
        addOneOrder<false>(own.values, {partners.data(), count}, sums);
    }

    /// A pair counts in the first window that holds it. One at right angles to that window tries the next ones too.
    template <bool fromOwn>
    void addOneOrder(PairEnd own, std::span<const Partner> partners, PairSums& sums) const {
        std::array<Pair, batchSize> pairs;
        std::array<bool, batchSize> open;
        open.fill(true);
        for (int direction = 0; direction < std::ssize(windows_); ++direction) {
            const Point2 axis = (fromOwn ? 1 : -1) * windows_[direction].direction;
            const double leastCosine = windows_[direction].leastCosine;
            std::size_t count = 0;
            for (std::size_t i = 0; i < partners.size(); ++i) {
                const Partner& partner = partners[i];
                const double along = dot(partner.lag, axis);
                const bool counts = open[i] & (along >= leastCosine * partner.distance);
                pairs[count] = {partner.lagNumber, fromOwn ? own : partner.values, fromOwn ? partner.values : own};
                count += counts;
                open[i] = open[i] & !(counts & (along != 0));
            }
            sums.add(direction, {pairs.data(), count});
        }
    }

    std::vector<Sample> samples_;
    std::vector<Window> windows_;
    double lagSize_;
    std::uint32_t lastLag_;
};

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
    const PairSums empty(*this, PairSource::Scattered, samples.empty() ? 0 : samples.front().values.first);
    const PairFinder finder(std::move(samples), *this);
    platform::Progress progress(callback);
    const std::optional<PairSums> sums =
        sumOverItems(empty, finder.size(), finder.size(), progress,
                     [&](std::size_t item, PairSums& own) { finder.addPairsOf(item, own); });
    if (!sums) return -1;

    sums->finishInto(*this);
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

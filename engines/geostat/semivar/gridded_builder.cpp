#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "engines/estimators/setting_checks.h"
#include "engines/geostat/semivar/pair_sums.h"
#include "engines/geostat/semivar/variogram_control.h"

namespace semivar {
namespace {

using geometry::Point2;

constexpr float unusable = std::numeric_limits<float>::quiet_NaN();

/// One step of a walk, in cells: a whole row or a whole column, and at most one of the other.
Point2 stepAlong(float azimuth, const geostat::TNet& net) {
    constexpr double onAxisBelow = 0.00001;
    const Point2 direction = directionOf(azimuth);
    const Point2 inCells{std::abs(direction.x) < onAxisBelow ? 0 : direction.x / net.dx,
                         std::abs(direction.y) < onAxisBelow ? 0 : direction.y / net.dy};
    const double longer = std::max(std::abs(inCells.x), std::abs(inCells.y));
    return {inCells.x / longer, inCells.y / longer};
}

/// A diagonal must meet the nodes that it misses only by rounding.
double snapped(double cells) {
    return std::abs(cells - std::round(cells)) < 1e-9 ? std::round(cells) : cells;
}

class GridWalker {
public:
    GridWalker(const geostat::TNet& net, const VariogramControl& control) : net_(net), control_(control) {}

    /// The first height that takes part, or 0.
    double anyHeight() const {
        for (int row = 0; row < net_.ny; ++row) {
            for (const float height : std::span(net_.heights[row], net_.nx)) {
                if (control_.accepts(height, net_.nullValue)) return height;
            }
        }
        return 0;
    }

    /// Appends the pairs of a cell with all crossings ahead of it.
    void walk(Point2 cell, Point2 step, std::vector<Pair>& pairs) const {
        const PairEnd tail = valuesAt(cell);
        if (std::isnan(tail.first)) return;
        for (std::uint32_t lag = 1;; ++lag) {
            const Point2 crossing{snapped(cell.x + lag * step.x), snapped(cell.y + lag * step.y)};
            if (crossing.x < 0 || crossing.x > net_.nx - 1 || crossing.y < 0 || crossing.y > net_.ny - 1) return;
            const PairEnd head = valuesAt(crossing);
            if (!std::isnan(head.first)) pairs.push_back({lag, tail, head});
        }
    }

private:
    PairEnd valuesAt(Point2 crossing) const {
        return {valueAt(net_.heights, crossing), net_.secondRows ? valueAt(net_.secondRows, crossing) : unusable};
    }

    /// Between the two cells around a place on a row or a column.
    float valueAt(const float* const* rows, Point2 crossing) const {
        const Point2 low{std::floor(crossing.x), std::floor(crossing.y)};
        const float before = rows[static_cast<int>(low.y)][static_cast<int>(low.x)];
        const float behind = rows[static_cast<int>(std::ceil(crossing.y))][static_cast<int>(std::ceil(crossing.x))];
        if (!geostat::isPresent(before, net_.nullValue) || !geostat::isPresent(behind, net_.nullValue)) return unusable;
        const float value = std::lerp(before, behind, static_cast<float>(crossing.x - low.x + crossing.y - low.y));
        return value >= control_.lower && value <= control_.upper ? value : unusable;
    }

    const geostat::TNet& net_;
    const VariogramControl& control_;
};

}  // namespace

void VariogramGridded::VariogramBuilder(const geostat::TNet& net) {
    using estimators::isPositive;
    estimators::requireSetting(net.heights && net.nx > 0 && net.ny > 0 && isPositive(net.dx) && isPositive(net.dy));
    lagCount = std::max(net.nx, net.ny);
    std::vector<Point2> steps;
    directionLag.clear();
    for (const float azimuth : azimuths) {
        estimators::requireSetting(std::isfinite(azimuth));
        steps.push_back(stepAlong(azimuth, net));
        directionLag.push_back(static_cast<float>(std::hypot(steps.back().x * net.dx, steps.back().y * net.dy)));
    }

    const GridWalker walker(net, *this);
    const auto addRow = [&](std::size_t row, PairSums& sums) {
        std::vector<Pair> pairs;
        for (int direction = 0; direction < directions(); ++direction) {
            for (int column = 0; column < net.nx; ++column) {
                pairs.clear();
                walker.walk({static_cast<double>(column), static_cast<double>(row)}, steps[direction], pairs);
                sums.add(direction, pairs);
            }
        }
    };
    platform::Progress unwatched;
    const PairSums empty(*this, PairSource::Gridded, walker.anyHeight());
    sumOverItems(empty, net.ny, std::size_t(net.nx) * lagCount, unwatched, addRow).value_or(empty).finishInto(*this);

    for (std::vector<Series>& statistic : results) {
        for (int direction = 0; direction < directions(); ++direction) {
            for (int lag = 0; lag < lagCount; ++lag) {
                if (counts[direction][lag] == 0) statistic[direction][lag] = noLagValue;
            }
        }
    }
}

VariogramResults CastVarArray(const VariogramResults& results, std::span<float> directionLag) {
    estimators::requireSetting(!results.empty() && !directionLag.empty() && results[0].size() == directionLag.size());
    const auto [shortest, longest] = std::ranges::minmax(directionLag);
    // The end is left out; in degrees a whole unit would be many lags.
    const double reach = double{longest} * static_cast<double>(results[0][0].size()) - std::min(shortest, 1.0F);
    estimators::requireSetting(shortest > 0 &&
                               estimators::isWithin(reach / shortest, 0, std::numeric_limits<int>::max()));

    VariogramResults cast = results;
    for (std::vector<Series>& statistic : cast) {
        for (std::size_t direction = 0; direction < directionLag.size(); ++direction) {
            Series even(static_cast<std::size_t>(reach / shortest));
            for (std::size_t lag = 0; lag < even.size(); ++lag) {
                even[lag] = geostat::LinearInterpolation(statistic[direction], 0, static_cast<float>(lag) * shortest,
                                                         directionLag[direction], noLagValue);
            }
            statistic[direction] = std::move(even);
        }
    }
    directionLag[0] = shortest;
    return cast;
}

}  // namespace semivar

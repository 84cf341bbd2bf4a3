/*
 * Turns a variogram model into the covariances of a kriging system. The constructor settles the
 * sill, the points of the block and the mean covariance within it. After that, `among` gives the
 * matrix of the samples and `towards` its right side; both list their lags first and pass them
 * through `at`, so the two sides rest on the same function. The nugget is left out there and added
 * afterwards only where a sample meets itself.
 */
#include "engines/geostat/kriging/covariances.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "engines/estimators/setting_checks.h"

namespace kriging {
namespace {

using geometry::Neighbour;
using geometry::Point2;

// The mean within a block runs over pairs of its points, so 100 points already mean 10,000 lags.
constexpr std::int64_t mostBlockPoints = 100;

// Adds up the nugget and the structures. Simple kriging needs the exact sum, as its weights need
// not add up to 1; the other types get a tenth more as a margin.
double sillOf(const semivar::VMD_Trans& model, const geostat::KrigParm& parm, double diagonal) {
    double sum = model.nugget;
    for (int i = 0; i < model.count; ++i) {
        if (model.type[i] == semivar::NoModel) continue;
        // A power structure has no sill; no two samples differ by more than its value across all of them.
        const bool power = model.type[i] == semivar::Power;
        // A ratio below 1 stretches distances across the main direction: at 0.5 the power function
        // is taken at twice the diagonal. Ratios above 1 count as 1.
        const double shortening = model.anisotropic ? std::min(model.ratio[i], 1.0F) : 1;
        sum += model.sill[i] * (power ? semivar::unitShape(semivar::Power, diagonal / shortening, model.range[i]) : 1);
    }
    return parm.krigingType == geostat::SimpleKriging ? sum : 1.1 * sum;
}

/// The centres of the parts of a cell.
std::vector<Point2> blockOf(const geostat::KrigParm& parm, Point2 cell) {
    const int columns = std::max(parm.blockNx[0], 1);
    const int rows = std::max(parm.blockNy[0], 1);
    // The product is formed in 64 bits, as two large counts could overflow an int and slip under
    // the limit.
    estimators::requireSetting(std::int64_t{columns} * rows <= mostBlockPoints);
    std::vector<Point2> offsets;
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            // Two columns give offsets of -0.25 and 0.25 cells. A single one gives 0, the node
            // itself.
            offsets.push_back({((column + 0.5) / columns - 0.5) * cell.x, ((row + 0.5) / rows - 0.5) * cell.y});
        }
    }
    return offsets;
}

double meanOf(std::span<const double> values) {
    return std::accumulate(values.begin(), values.end(), 0.0) / static_cast<double>(values.size());
}

}  // namespace

// The limit for one place is a 100,000th of the diagonal but at most about 0.00316, which it
// reaches at a diagonal of about 316. Members are initialised in the order of their declaration,
// so `sill_` is ready when `withinBlock_` copies it.
Covariances::Covariances(const semivar::VMD_Trans& model, const geostat::KrigParm& parm, Point2 cell, double diagonal)
    : nugget_(model.nugget),
      sill_(sillOf(model, parm, diagonal)),
      onePlace_(std::min(std::sqrt(1e-5), 1e-5 * diagonal)),
      block_(blockOf(parm, cell)),
      withinBlock_(sill_) {
    for (int i = 0; i < model.count; ++i) structures_.emplace_back(model, i, model.anisotropic != 0);
    // A single point keeps the full sill with its nugget. A block gets the mean over all pairs,
    // each point with itself included, without the nugget.
    if (block_.size() == 1) return;
    for (const Point2 from : block_) {
        for (const Point2 to : block_) lags_.push_back(to - from);
    }
    at(lags_, values_);
    withinBlock_ = meanOf(values_);
    lags_.clear();
    values_.clear();
}

// `addTo` adds semivariances to what is there, hence the zeros first; the last loop turns the sums
// into covariances.
void Covariances::at(std::span<const Point2> lags, std::vector<double>& covariances) const {
    covariances.assign(lags.size(), 0);
    for (const semivar::Structure& structure : structures_) structure.addTo(covariances, lags);
    const double continuous = sill_ - nugget_;
    for (double& covariance : covariances) covariance = continuous - covariance;
}

bool Covariances::isOnSample(Samples samples) const {
    return std::ranges::any_of(samples, [this](const Neighbour& sample) { return sample.distance <= onePlace_; });
}

void Covariances::among(Samples samples, std::vector<double>& triangle) {
    const std::size_t size = samples.size();
    lags_.resize(size * (size + 1) / 2);
    Point2* lag = lags_.data();
    for (std::size_t column = 0; column < size; ++column) {
        const Point2 from = samples[column].point->place;
        for (const Neighbour& sample : samples.subspan(column)) *lag++ = sample.point->place - from;
    }
    at(lags_, triangle);
    // Column after column shrinks by one entry, so for three samples the diagonal lies at 0, 3 and
    // 5. `at` left the nugget out there, and the sample's own variance replaces its value.
    for (std::size_t column = 0, top = 0; column < size; top += size - column++) {
        triangle[top] = ownVariance(*samples[column].point);
    }
}

// The lags of one sample stand together, one for each block point, so that each mean can be taken
// over a run of `block_.size()` values.
void Covariances::towards(Point2 node, Samples samples, std::vector<double>& column) {
    if (block_.size() == 1) return towardsPoint(node, samples, column);
    lags_.clear();
    for (const Neighbour& sample : samples) {
        for (const Point2 offset : block_) lags_.push_back(sample.point->place - node - offset);
    }
    at(lags_, values_);
    column.resize(samples.size());
    for (std::size_t i = 0; i < samples.size(); ++i) {
        column[i] = meanOf(std::span(values_).subspan(i * block_.size(), block_.size()));
    }
}

// Needs at least one sample, since it reads the nearest.
void Covariances::towardsPoint(Point2 node, Samples samples, std::vector<double>& column) {
    // A node on a sample gets that sample's very column of the matrix, or a smooth model would magnify the difference.
    const Neighbour& nearest = *std::ranges::min_element(samples, {}, &Neighbour::distance);
    const auto isAtNode = [this](const Neighbour& sample) { return sample.distance <= onePlace_; };
    const Point2 place = isAtNode(nearest) ? nearest.point->place : node;
    lags_.resize(samples.size());
    for (std::size_t i = 0; i < samples.size(); ++i) lags_[i] = samples[i].point->place - place;
    at(lags_, column);
    if (!isAtNode(nearest)) return;

    const auto sharers = static_cast<double>(std::ranges::count_if(samples, isAtNode));
    for (std::size_t i = 0; i < samples.size(); ++i) {
        // With a sill of 10 and a nugget of 2, `at` gives 8 at distance 0. A lone unrepeated
        // sample gets 2 more, and two sharers get 1 each.
        if (isAtNode(samples[i])) column[i] += (ownVariance(*samples[i].point) - (sill_ - nugget_)) / sharers;
    }
}

}  // namespace kriging

/*
 * Krigs a grid of estimates and one of variances from scattered samples. `krige` checks the
 * settings, empties both grids and lets `Estimation` fill them; worker threads take pieces of
 * rows, each thread with its own copy of a kriger. Simple and ordinary kriging gather nodes into
 * batches, while universal kriging goes node by node. Afterwards the estimates are limited to a
 * plausible range and both grids are reflected. `CallKriging` does this once, and
 * `krigeDirections` does it for sines and cosines and joins the results.
 */
#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>
#include <numeric>
#include <optional>
#include <utility>
#include <vector>

#include "engines/estimators/row_pieces.h"
#include "engines/estimators/setting_checks.h"
#include "engines/estimators/source_points.h"
#include "engines/geostat/kriging/external_drift.h"
#include "engines/geostat/kriging/kriging_system.h"
#include "engines/geostat/kriging/luKrigLib.h"
#include "engines/geostat/kriging/node_batch.h"
#include "engines/geostat/kriging/sample_search.h"
#include "engines/geostat/kriging/universal.h"
#include "gridfile/format/circle.h"

namespace kriging {
namespace {

using estimators::RowPiece;
using geostat::T_net_parm;

/// All samples of one place become one, whose number tells how many they were.
geometry::PointIndex indexOf(const geostat::T_point_data& points) {
    std::vector<geometry::IndexedPoint> samples;
    samples.reserve(points.values.size());
    for (std::uint32_t number = 0; number < points.values.size(); ++number) {
        const float value = points.values[number];
        // Samples without a value are left out, so the index may be empty. Until the merge below,
        // `number` is the sample's position in `points`.
        if (geostat::isPresent(value, points.valueNull)) samples.push_back({points.places()[number], value, number});
    }
    estimators::mergeRepeatedPlaces(samples);
    return geometry::PointIndex(std::move(samples));
}

// What one thread needs for simple and ordinary kriging: a system for nodes taken singly, and the
// batches. It is copied from a pattern, so nothing in it may be shared between threads.
struct PointKriger {
    KrigingSystem system;
    std::vector<NodeBatch> batches;  ///< by the number of samples
};

/// Fills the nets of estimates and variances, the southern row first.
class Estimation {
public:
    // The limits are made to fit each other and the data. A minimum of 5 and a maximum of 3 become
    // 5 and 5, and with only two places the minimum falls to 2. Both need the size of `index_`,
    // which is therefore declared before them.
    Estimation(geostat::T_point_data& points, geostat::T_net_Krig& run, const VMD_Trans& model,
               platform::Progress& progress)
        : estimates_(points),
          variances_(run.variance),
          parm_(run.parm),
          covariances_(model, parm_, {points.dx, points.dy}, geostat::MaxMinT_point_XY(points.places()).diagonal()),
          index_(indexOf(points)),
          least_(std::min<std::size_t>(std::max(parm_.minPoints[0], 1), index_.points().size())),
          most_(std::max<std::size_t>(std::max(parm_.maxPoints[0], 1), least_)),
          progress_(progress) {}

    void KrigeSimpleOrdinary() {
        gridfile::require(!index_.points().empty(), estimators::status::nothingEstimated);
        // The given mean counts for simple kriging only; its absence is what tells the systems to
        // krig ordinarily.
        const auto mean =
            parm_.krigingType == geostat::SimpleKriging ? std::optional<double>(parm_.mean[0]) : std::nullopt;
        // One more than `mostSamples`, so that a count of samples serves directly as the index.
        const std::vector<NodeBatch> batches(NodeBatch::mostSamples + 1, {covariances_, mean});
        forEachPiece(PointKriger{KrigingSystem(covariances_, mean), batches},
                     [&](PointKriger& kriger, const RowPiece& piece) { krigPiece(kriger, piece); });
    }

    void KrigeUniversal(const ExternalDrift* drift) {
        const UniversalKriger pattern(covariances_, parm_, drift);
        const std::size_t needed = pattern.termCount() + 1;
        const auto places = index_.points();
        const auto addSamples = [](std::size_t sum, const geometry::IndexedPoint& place) { return sum + place.number; };
        // Repeated samples count singly here, although the index holds their place only once:
        // three samples at one place add 3.
        estimators::requireSetting(std::accumulate(places.begin(), places.end(), std::size_t{0}, addSamples) >= needed);
        // At least as many samples as the terms need, if there are so many places. With an
        // external drift the search is held to no minimum.
        const std::size_t least = drift ? 0 : std::min(std::max(least_, needed), places.size());
        forEachPiece(pattern, [&](UniversalKriger& kriger, const RowPiece& piece) {
            SampleSearch search(index_, least, std::max(most_, needed), parm_.searchRadius[0]);
            for (int column = piece.firstColumn; column < piece.endColumn; ++column) {
                const std::optional<double> driftAtNode = drift ? drift->atNode(piece.row, column) : 0.0;
                // Where the drift has no value the node is passed over and remains a hole in both
                // grids.
                if (!driftAtNode) continue;
                const geometry::Point2 node = nodeAt(piece.row, column);
                store(piece.row, column, kriger.at(node, search.at(node), *driftAtNode));
            }
        });
        // Must wait until all pieces are done: the left neighbour may lie in a piece that another
        // thread fills.
        replaceUnreliable(estimates_);
        replaceUnreliable(variances_);
    }

private:
    /// Each thread keeps one copy of the pattern for all its pieces, and with it the matrix that it factored last.
    template <class Kriger, class Estimate>
    void forEachPiece(const Kriger& pattern, const Estimate& estimate) {
        // One slot for each worker. A worker touches its own slot only, so no lock is needed, and
        // threads that get no piece make no copy.
        std::vector<std::unique_ptr<Kriger>> krigers(platform::workerCount());
        const auto withOwnKriger = [&](const RowPiece& piece) {
            std::unique_ptr<Kriger>& kriger = krigers[piece.worker];
            if (!kriger) kriger = std::make_unique<Kriger>(pattern);
            estimate(*kriger, piece);
        };
        // A system costs the cube of its size, and a piece must not keep a cancel waiting.
        constexpr double stepsPerPiece = 3e7;
        // With 100 samples a system costs a million steps and a piece gets 30 nodes; with 300 it
        // would get one, and the lower limit makes it 4.
        const double affordable = stepsPerPiece / std::pow(std::min(most_, index_.points().size()), 3);
        const auto length = static_cast<int>(std::clamp<double>(affordable, 4, estimators::usualPieceLength));
        // A false result means that the run was cancelled, which ends it with an exception rather
        // than with a half-filled grid.
        gridfile::require(estimators::forEachRowPiece(estimates_.ny, estimates_.nx, progress_, withOwnKriger, length),
                          estimators::status::plainCancel);
    }

    /// Krigs the nodes of a piece together, and one by one those that a batch doesn't take or can't solve.
    void krigPiece(PointKriger& kriger, const RowPiece& piece) {
        SampleSearch search(index_, least_, most_, parm_.searchRadius[0]);
        const auto krigAlone = [&](int column, Samples samples) {
            // Without a solution the node isn't stored and stays a hole.
            if (const auto solution = kriger.system.at(nodeAt(piece.row, column), samples)) {
                store(piece.row, column, solution->estimate);
            }
        };
        const auto krigBatch = [&](NodeBatch& batch) {
            for (const auto& [column, estimate] : batch.solve()) {
                if (estimate) {
                    store(piece.row, column, estimate);
                } else {
                    // The batch returns only the column, and the search has moved on to other
                    // nodes since, so the samples are looked up again.
                    krigAlone(column, search.at(nodeAt(piece.row, column)));
                }
            }
        };
        for (int column = piece.firstColumn; column < piece.endColumn; ++column) {
            const Samples samples = search.at(nodeAt(piece.row, column));
            if (!NodeBatch::takes(covariances_, samples)) {
                krigAlone(column, samples);
                continue;
            }
            // Nodes share a batch when they have equally many samples. The index stays in range
            // only as long as `takes` refuses more than `mostSamples`.
            NodeBatch& batch = kriger.batches[samples.size()];
            batch.add(column, nodeAt(piece.row, column), samples);
            if (batch.isFull()) krigBatch(batch);
        }
        // The batches left partly filled must be solved before the piece ends: they know their
        // nodes by column alone, and the next piece may lie in another row.
        for (NodeBatch& batch : kriger.batches) krigBatch(batch);
    }

    // Row 0 is the southern one, at `ymin`.
    geometry::Point2 nodeAt(int row, int column) const {
        return {estimates_.xmin + column * estimates_.dx, estimates_.ymin + row * estimates_.dy};
    }

    void store(int row, int column, const std::optional<NodeEstimate>& estimate) {
        // Leaves both grids untouched at once, so a hole in the estimates is also one in the
        // variances.
        if (!estimate || std::isnan(estimate->value) || std::isnan(estimate->variance)) return;
        const auto asCell = [](double value, double least) {
            // The mark for an unreliable node passes unclamped, or `replaceUnreliable` would no
            // longer recognise it.
            const bool isMark = value == UniversalKriger::unreliable;
            return static_cast<float>(isMark ? value
                                             : std::clamp<double>(value, least, std::numeric_limits<float>::max()));
        };
        // The lower limit keeps a wild estimate apart from the mark for missing values, and the
        // upper one keeps it finite as a float.
        estimates_.heights[row][column] = asCell(estimate->value, geostat::loadedNull / 2);
        // A variance that rounding pushes just below 0 becomes 0.
        variances_.heights[row][column] = asCell(estimate->variance, 0);
    }

    /// An unreliable node repeats its left neighbour.
    static void replaceUnreliable(T_net_parm& net) {
        for (int row = 0; row < net.ny; ++row) {
            float left = net.nullValue;
            for (float& height : net.heights[row]) {
                if (height == UniversalKriger::unreliable) height = left;
                // Takes the value just replaced, so a run of marks repeats the last reliable one:
                // 5, mark, mark, 7 becomes 5, 5, 5, 7. At the start of a row there is no
                // neighbour, and marks become holes.
                left = height;
            }
        }
    }

    // Refers to the very object that holds the samples: the estimates go into its grid.
    T_net_parm& estimates_;
    T_net_parm& variances_;
    const geostat::KrigParm& parm_;
    Covariances covariances_;
    geometry::PointIndex index_;
    std::size_t least_;
    std::size_t most_;
    platform::Progress& progress_;
};

// Works on offsets from `zmin`, as squares of large heights would lose the digits that the
// variance needs. For 10, 12 and 14 with a `zmin` of 10 the offsets are 0, 2 and 4, with the sum 6
// and squares of 20: the mean is 12 and the variance (20 - 36 / 3) / 3 = 2.67.
void summarise(const T_net_parm& estimates, geostat::T_net_Krig& run) {
    double count = 0;
    double sum = 0;
    double squares = 0;
    for (const float estimate : estimates.heights.cells()) {
        if (estimate == estimates.nullValue) continue;
        const double offset = static_cast<double>(estimate) - estimates.zmin;
        ++count;
        sum += offset;
        squares += offset * offset;
    }
    // With nothing but holes the results in `run` stay as they were.
    if (count == 0) return;
    run.estimateMean = static_cast<float>(estimates.zmin + sum / count);
    run.estimateVariance = static_cast<float>((squares - sum * sum / count) / count);
}

/// Overshoots move to the nearer end of the range, where `SetHeightBounds` would make holes of them.
void limitTo(T_net_parm& estimates, float low, float high) {
    for (float& estimate : estimates.heights.cells()) {
        // Holes are skipped, since clamping would turn them into heights at the end of the range.
        if (estimate != estimates.nullValue) estimate = std::clamp(estimate, low, high);
    }
    estimates.zmin = low;
    estimates.zmax = high;
}

void krige(geostat::T_point_data& points, geostat::T_net_Krig& run, const semivar::VariogramModel& model,
           const float* const* templateRows, platform::Progress& progress) {
    const bool universal = run.parm.krigingType == geostat::UniversalKriging;
    estimators::requireSetting(
        estimators::isWithin(run.parm.krigingType, geostat::SimpleKriging, geostat::UniversalKriging));
    estimators::requireSetting(points.nx >= 2 && points.ny >= 2 && semivar::isSound(model));
    gridfile::require(estimators::isPositive(points.dx) && estimators::isPositive(points.dy),
                      gridfile::status::badCellSize);
    gridfile::require(estimators::isPositive(run.parm.searchRadius[0]), estimators::status::badSearchRadius);
    // Changes the caller's own parameters, before `Estimation` takes its reference to them.
    if (universal) run.parm.useTrend = 1;

    points.InitHeight();
    // The variances get the same nodes as the estimates, since one row and column addresses both
    // grids.
    run.variance.place(points.xmin, points.ymin, points.nx, points.ny, points.dx, points.dy);
    run.variance.nullValue = points.nullValue;
    run.variance.InitHeight();

    const std::optional<ExternalDrift> drift = ExternalDrift::of(templateRows, points);
    Estimation estimation(points, run, model, progress);
    if (universal) {
        estimation.KrigeUniversal(drift ? &*drift : nullptr);
    } else {
        estimation.KrigeSimpleOrdinary();
        // Comes before `limitTo`, so the statistics still include the overshoots.
        summarise(points, run);
    }

    run.variance.minZmax();
    // A grid of holes leaves its bounds crossed, which shows that no node was estimated.
    gridfile::require(run.variance.zmin <= run.variance.zmax, estimators::status::nothingEstimated);
    const ExternalDrift::Range also = drift ? drift->range() : ExternalDrift::Range{points.zmin, points.zmax};
    // Without a drift the estimates keep to the samples' range. With one the range widens to hold
    // both: samples from 10 to 50 and a drift from 0 to 80 allow 0 to 80.
    limitTo(points, std::min(points.zmin, also.low), std::max(points.zmax, also.high));
    // Both grids were filled from the south and are turned together, so that their nodes still
    // correspond.
    points.XReflect();
    run.variance.XReflect();
}

/// Krigs the sines or the cosines of directions.
geostat::T_point_data krigePart(double (*part)(double angle), const geostat::T_point_data& points,
                                geostat::T_net_Krig& run, const semivar::VariogramModel& model,
                                const float* const* templateRows, platform::Progress& progress) {
    constexpr gridfile::Circle circle;
    const auto partOf = [&](float direction) { return static_cast<float>(part(circle.radiansOf(direction))); };
    // Works on a copy, as the second part needs the directions again.
    geostat::T_point_data parts = points;
    // The old mark for a missing value could equal a true sine or cosine, such as 0, so the parts
    // get another.
    parts.valueNull = geostat::loadedNull;
    for (float& value : parts.values) {
        value = geostat::isPresent(value, points.valueNull) ? partOf(value) : parts.valueNull;
    }
    // Renews the range from the sines or cosines, because `krige` limits its estimates by it.
    parts.MaxMinZ();
    const float mean = run.parm.mean[0];
    // The mean is a direction too and needs the same conversion. It is put back afterwards, so
    // that the other part starts from the direction again.
    run.parm.mean[0] = partOf(mean);
    krige(parts, run, model, templateRows, progress);
    run.parm.mean[0] = mean;
    return parts;
}

}  // namespace

// The estimates end up in the grid of `points` itself.
void CallKriging(geostat::T_point_data& points, geostat::T_net_Krig& run, const semivar::VariogramModel& model,
                 const float* const* templateRows, ProgressCallback callback) {
    platform::Progress progress(callback);
    krige(points, run, model, templateRows, progress);
}

// Directions can't be averaged as numbers: 350 and 10 degrees would give 180. Their sines cancel
// and their cosines add up, which gives 0, so the two parts are kriged apart and joined at each
// node.
void krigeDirections(geostat::T_point_data& points, geostat::T_net_Krig& run, const semivar::VariogramModel& model,
                     const float* const* templateRows, ProgressCallback callback) {
    platform::Progress progress(callback);
    const auto sine = [](double angle) { return std::sin(angle); };
    const auto cosine = [](double angle) { return std::cos(angle); };
    // Each of the two passes reports half of the progress.
    progress.setStage(0, 50);
    const geostat::T_point_data sines = krigePart(sine, points, run, model, templateRows, progress);
    progress.setStage(50, 100);
    // Uses the same `run`, so the variances left in it are those of this pass.
    const geostat::T_point_data cosines = krigePart(cosine, points, run, model, templateRows, progress);

    points.InitHeight();
    // `krige` has already reflected both parts, so the rows match as they are and `points` must
    // not be reflected again.
    for (int row = 0; row < points.ny; ++row) {
        for (int column = 0; column < points.nx; ++column) {
            const float north = cosines.heights[row][column];
            // A node without a cosine stays as `InitHeight` left it.
            if (north == cosines.nullValue) continue;
            points.heights[row][column] = static_cast<float>(gridfile::directionOf(sines.heights[row][column], north));
        }
    }
    // The passes set the bounds of their own copies only, so `points` needs its bounds from the
    // joined directions.
    points.minZmax();
}

}  // namespace kriging

/*
 * Turns checked settings and source points into a finished grid. RunInterpolation refuses unusable
 * outputs first, then picks an estimator and passes it to estimateInto, which fills bands of rows
 * in parallel and spools them from the top down. For each node an estimator asks a Neighbourhood
 * for candidates and applies the rule of the run. Directions take two such estimators, whose
 * results are joined into an angle. The spooled rows go into the output at the end, followed by
 * the notes and the finishing call.
 */
#include "engines/estimators/interp/interpolation.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "engines/estimators/interp/clause_texts.h"
#include "engines/estimators/row_pieces.h"
#include "engines/estimators/status.h"
#include "gridfile/format/circle.h"
#include "gridfile/grid_creation.h"
#include "gridfile/grid_spool.h"
#include "platform/file.h"
#include "spatial/source_table.h"

namespace interp {
namespace {

namespace status = estimators::status;

/// Rows are estimated in bands of about this many nodes: enough for all cores, few enough to stay in their caches.
constexpr int nodesPerBand = 1 << 19;

/// Fails before the work rather than after it, and touches no older file.
void requireWritable(const std::string& path) {
    gridfile::withFileStatus([&] { const platform::NewFile probe(path); }, status::outputNotWritable);
}

// Holds the point index and applies the run's rule to nodes. It keeps a reference to the settings,
// which must outlive it. `estimate` is const and changes no member, so threads can share one
// estimator.
class NodeEstimator {
public:
    // Members are initialised in the order of their declaration, so `gridScale_` must stay
    // declared before `sectors_`, which is built from it.
    NodeEstimator(const InterpSettings& settings, std::vector<geometry::IndexedPoint> points)
        : settings_(settings),
          index_(std::move(points), settings.metric),
          gridScale_(gridScaleOf(settings)),
          sectors_(settings.search.sectorCount, settings.search.orientation, axisMarginOf(gridScale_)) {}

    /// Fills the nodes of a piece, whose row is counted from the south.
    void estimate(const estimators::RowPiece& piece, std::span<float> nodes) const {
        const estimators::NodeLayout& layout = settings_.layout;
        // A Neighbourhood reuses its buffers from node to node, so each piece needs its own.
        Neighbourhood neighbourhood(index_, sectors_, settings_.search);
        const auto applyRule = [&](const auto& rule) {
            for (int column = piece.firstColumn; column < piece.endColumn; ++column) {
                const geometry::Point2 place{layout.xmin + column * layout.cellSize,
                                             layout.ymin + piece.row * layout.cellSize};
                // The candidates are valid only until the next `at`, so the rule is applied at
                // once. A rule is never called without candidates.
                const Candidates candidates = neighbourhood.at(place);
                nodes[column - piece.firstColumn] =
                    candidates.empty() ? noValue : rule(Node{place, gridScale_}, candidates);
            }
        };
        // Visiting outside the loop picks the type of the rule once per piece instead of once per
        // node.
        std::visit(applyRule, settings_.rule);
    }

private:
    static double gridScaleOf(const InterpSettings& settings) {
        // Half the longer side of the grid: 2001 columns and 1001 rows of cell size 10 give 10000.
        // Tolerances are taken relative to this length.
        const double half =
            (std::max(settings.layout.columns, settings.layout.rows) - 1) * settings.layout.cellSize / 2;
        // On a sphere the half side is an angle in degrees; in radians, times the sphere's radius,
        // it is a length.
        return settings.metric.onSphere() ? geometry::radiansOf(half) * settings.metric.sphereRadius : half;
    }

    const InterpSettings& settings_;
    geometry::PointIndex index_;
    double gridScale_;
    geometry::Sectors sectors_;
};

/// Estimates directions by way of their sines and cosines.
class DirectionEstimator {
public:
    DirectionEstimator(const InterpSettings& settings, const std::vector<geometry::IndexedPoint>& points)
        : sines_(settings, withValues(points, [](double angle) { return std::sin(angle); })),
          cosines_(settings, withValues(points, [](double angle) { return std::cos(angle); })) {}

    void estimate(const estimators::RowPiece& piece, std::span<float> nodes) const {
        std::vector<float> sines(nodes.size());
        sines_.estimate(piece, sines);
        // The cosines go straight into the output. Weights don't depend on values, so a node that
        // is null here is null among the sines as well.
        cosines_.estimate(piece, nodes);
        for (std::size_t i = 0; i < nodes.size(); ++i) {
            if (nodes[i] != noValue) nodes[i] = static_cast<float>(gridfile::directionOf(sines[i], nodes[i]));
        }
    }

private:
    static std::vector<geometry::IndexedPoint> withValues(std::vector<geometry::IndexedPoint> points,
                                                          double (*part)(double angle)) {
        // The vector was passed by value, so the caller's angles stay intact for the second
        // estimator.
        for (geometry::IndexedPoint& point : points) {
            point.value = static_cast<float>(part(gridfile::Circle().radiansOf(point.value)));
        }
        return points;
    }

    NodeEstimator sines_;
    NodeEstimator cosines_;
};

/// Whether a run blends the values of the points, and these are directions.
bool blendsDirections(const NodeRule& rule, const spatial::PointFileHeader& points) {
    // The other rules use values as weights or add them up, so averaging on a circle doesn't apply
    // to them.
    const bool blends =
        std::holds_alternative<InverseDistanceRule>(rule) || std::holds_alternative<RectangularRule>(rule);
    return blends && gridfile::circleOf(gridfile::GridUnitCode{points.valueKind}, points.zmin, points.zmax);
}

void estimateInto(gridfile::GridSpool& spool, const auto& estimator, platform::Progress& progress) {
    const int rows = spool.nrows();
    const int columns = spool.ncols();
    // With 2500 columns a band has 524288 / 2500 = 209 rows. The lower limit of 1 keeps the loop
    // advancing on grids wider than a band.
    const int bandRows = std::max(1, nodesPerBand / columns);
    std::vector<float> band;
    bool anyValue = false;
    for (int top = 0; top < rows; top += bandRows) {
        const int count = std::min(bandRows, rows - top);
        band.resize(std::size_t(count) * columns);
        progress.setStage(100.0 * top / rows, 100.0 * (top + count) / rows);
        const bool done = estimators::forEachRowPiece(count, columns, progress, [&](estimators::RowPiece piece) {
            // The offset needs the row within the band, so it must be computed before the next
            // line renumbers `piece.row`.
            const std::size_t first = std::size_t(piece.row) * columns + piece.firstColumn;
            // Bands run from the north, estimators count from the south: of 1000 rows, the first
            // row of the band at 209 is row 790.
            piece.row = rows - 1 - (top + piece.row);
            estimator.estimate(piece, std::span(band).subspan(first, piece.endColumn - piece.firstColumn));
        });
        // A cancelled band is only partly filled, so it must not reach the spool.
        gridfile::require(done, gridfile::status::cancelled);
        anyValue = anyValue || std::any_of(band.begin(), band.end(), [](float value) { return value > noValue; });
        spool.writeRows(top, band);
    }
    gridfile::require(progress.reportPercent(100), gridfile::status::cancelled);
    gridfile::require(anyValue, status::nothingInterpolated);
}

}  // namespace

// Cheap refusals come before any estimating, and `finish` comes last, so that an exception on the
// way leaves the output unfinished.
void RunInterpolation(const InterpSettings& settings, estimators::SourcePoints source) {
    spatial::refuseToReplaceSource(settings.outputPath, source.header.sourceTable);
    requireWritable(settings.outputPath);
    const gridfile::Lattice lattice = settings.layout.lattice();
    gridfile::require(lattice.hasArea(), status::nothingInterpolated);

    const spatial::PointFileHeader& header = source.header;
    gridfile::GridCreation output({.tablePath = settings.outputPath,
                                   .coordSys = withOriginInBounds(header.coordSys),
                                   .lattice = lattice,
                                   .description = header.description});
    platform::Progress progress(settings.progress);
    gridfile::GridSpool spool(output.tablePath(), lattice.ncols, lattice.nrows);
    if (blendsDirections(settings.rule, header)) {
        // The direction estimator makes its own copies of the points, one for sines and one for
        // cosines. The other branch moves them, after which only the header of `source` is used.
        estimateInto(spool, DirectionEstimator(settings, source.points), progress);
    } else {
        estimateInto(spool, NodeEstimator(settings, std::move(source.points)), progress);
    }

    const estimators::ValueUnits units = settings.units.value_or(estimators::ValueUnits::of(header));
    if (std::holds_alternative<HuffRule>(settings.rule)) {
        // Shares lie between 0 and 1 by definition, so the range is set without regard to the
        // cells.
        output.setRange(0, 1, units.kind, units.name);
        spool.copyRowsInto(output);
    } else {
        spool.writeInto(output, units.kind, units.name);
    }
    settings.notes.signInto(output);
    output.finish();
}

}  // namespace interp

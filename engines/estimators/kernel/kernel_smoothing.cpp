/*
 * Estimates the density of points on a grid by summing kernels around each node, optionally with a
 * variance and a bias grid. luKernelSmooth checks the settings, turns the points into weights,
 * builds the NeighbourField and begins the grids; a Smoother then fills the nets, which are
 * written, signed and finished together. The first pass uses one bandwidth per node. A second
 * follows if the bandwidth adapts to the density or a bias is wanted, since both need the finished
 * density of the first. Nets, paths and grids keep the order density, variance, bias.
 */
#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "engines/estimators/area_units.h"
#include "engines/estimators/kernel/adaptive_bandwidth.h"
#include "engines/estimators/kernel/kernel_shapes.h"
#include "engines/estimators/kernel/luKernel.h"
#include "engines/estimators/kernel/neighbour_field.h"
#include "engines/estimators/kernel/net_grid.h"
#include "engines/estimators/setting_checks.h"
#include "gridfile/format/units.h"
#include "spatial/grid_history.h"
#include "spatial/source_table.h"

namespace kernel {
namespace {

namespace text = spatial::text;

constexpr int weighByValues = 1;

struct Smoothing {
    KernelShape shape;
    // Above 0 it switches the adaptive pass on; refine treats anything beyond 1 as 1.
    double adaptiveExponent;
    bool withVariance;
    bool withBias;
};

struct SmoothedNets {
    T_net_parm density;
    std::optional<T_net_parm> variance{};
    std::optional<T_net_parm> bias{};
};

/// What no cell can hold, as the density under a kernel of no width, is no estimate.
float asCell(double value) {
    // Infinity and NaN fail the comparison as well, so the cast only sees numbers that fit a
    // float.
    return std::abs(value) < std::numeric_limits<float>::max() ? static_cast<float>(value) : noEstimate;
}

void rescale(T_net_parm& net) {
    net.minZmax();
    net.Normalize();
}

/// The second derivative of the density, by five nodes; none next to a null cell.
std::optional<double> curvatureAt(const T_net_parm& density, int row, int column) {
    // Past the edge the clamp returns the edge node itself, which is then the centre, so that side
    // adds 0 to the sum.
    const auto heightAt = [&](int north, int east) {
        return density
            .heights[std::clamp(row + north, 0, density.ny - 1)][std::clamp(column + east, 0, density.nx - 1)];
    };
    const float centre = heightAt(0, 0);
    double sum = 0;
    for (const float beside : {heightAt(1, 0), heightAt(-1, 0), heightAt(0, 1), heightAt(0, -1)}) {
        // A null value is an ordinary number in the net and would otherwise enter the sum as a
        // height.
        if (beside == density.nullValue || centre == density.nullValue) return std::nullopt;
        sum += static_cast<double>(beside) - centre;
    }
    // With a centre of 4 and neighbours 5, 5, 3 and 6 the sum is 1 + 1 - 1 + 2 = 3; cells of 10 by
    // 10 make that 0.03.
    return sum / (density.dx * density.dy);
}

/// Estimates the nets in one pass over the nodes, or in two where the second builds on the density of the first.
class Smoother {
public:
    // The shape indexes kernelTraits unchecked, so it must have passed isKernelShape. The optional
    // nets start as copies of the empty density net, and nodes that get no estimate keep its
    // content.
    Smoother(const NeighbourField& field, const Smoothing& smoothing)
        : field_(field),
          smoothing_(smoothing),
          traits_(kernelTraits[smoothing.shape]),
          areaFactor_(
              estimators::areaUnit(int(gridfile::UnitsCodeFromName(field.header().distanceUnit))).perSquareMetre),
          nets_{field.emptyNet()} {
        if (smoothing.withVariance) nets_.variance = nets_.density;
        if (smoothing.withBias) nets_.bias = nets_.density;
    }

    // Moves the nets out, which is why it can only be called on an expiring Smoother and only
    // once.
    SmoothedNets run(platform::Progress progress) && {
        const bool adaptive = smoothing_.adaptiveExponent > 0;
        // Variance alone needs no second pass, because keepDensity derives it from the density of
        // the same node.
        const bool twoPasses = adaptive || nets_.bias;
        progress.setStage(0, twoPasses ? 50 : 100);
        estimatePilot(progress);
        requireEstimates(nets_.density);
        nets_.density.Normalize();

        if (twoPasses) {
            progress.setStage(50, 100);
            refine(progress, adaptive);
        }
        // Scaled only now, because an adaptive second pass overwrites the variance of the first.
        if (nets_.variance) rescale(*nets_.variance);
        if (nets_.bias) rescale(*nets_.bias);
        return std::move(nets_);
    }

private:
    /// The density with one bandwidth for all points of a node.
    void estimatePilot(platform::Progress& progress) {
        const std::optional<int> power = bellPower(smoothing_.shape);
        // Gaussian and triangular kernels have no such power and are summed neighbour by
        // neighbour. The null pointer stands for a factor of 1 at each point.
        if (!power || !field_.hasSums())
            return field_.visit(progress, [this](const NodeNeighbours& node) { estimateDensity(node, nullptr); });
        // At distance 0 the term (1 - distance²)^power is 1, so this is the constant multiple of
        // the kernel, 3/π for the bi-weight. It can thus be applied once to the finished sum. The
        // dereferenced radius requires that a field with sums has one.
        const double height = kernelHeight(smoothing_.shape, 0);
        field_.visitSums(progress, *power, [&](int row, int column, double sum) {
            keepDensity(row, column, *field_.radius(), height * sum);
        });
    }

    void refine(platform::Progress& progress, bool adaptive) {
        T_net_parm pilot;
        // The curvature at a node reads the four nodes beside it, which an adaptive pass may
        // already have overwritten in nets_.density. Hence the copy.
        CopyNet(nets_.density, pilot);
        std::optional<AdaptiveBandwidth> bandwidths;
        // Without adaptation refine is only called for the bias, so the bias net exists here. A
        // fixed radius then spares the search for neighbours; otherwise the bandwidth differs by
        // node and the visit below has to supply it.
        if (!adaptive && field_.radius()) return estimateBiases(progress, pilot, *field_.radius());
        if (adaptive) bandwidths.emplace(field_.points(), pilot, std::min(smoothing_.adaptiveExponent, 1.0));
        field_.visit(progress, [&](const NodeNeighbours& node) {
            if (bandwidths) estimateDensity(node, &*bandwidths);
            if (nets_.bias) estimateBias(node.row, node.column, field_.bandwidthOf(node), pilot);
        });
        // Without adaptation the density is still that of the first pass, which run has already
        // normalized.
        if (!adaptive) return;
        requireEstimates(nets_.density);
        nets_.density.Normalize();
    }

    double KernelArea(double bandwidth) const { return areaFactor_ * std::numbers::pi * bandwidth * bandwidth; }

    void estimateDensity(const NodeNeighbours& node, const AdaptiveBandwidth* adaptive) {
        const double bandwidth = field_.bandwidthOf(node);
        // The level is shared by the neighbours of the node and divided by each point's own. With
        // exponent 0.5 and densities 4 and 1 the level is about 1.414 and the own levels are 2 and
        // 1. The factors become 0.707 and 1.414, so the kernel narrows where points are dense.
        const double level = adaptive ? adaptive->levelOf(node.neighbours) : 1;
        KernelSum sum(smoothing_.shape, bandwidth);
        for (const auto& [distance, point] : node.neighbours) {
            sum.add(distance, point->value, adaptive ? adaptive->factorOf(*point, level) : 1);
        }
        keepDensity(node.row, node.column, bandwidth, sum.sum());
    }

    void keepDensity(int row, int column, double bandwidth, double sumOfKernels) {
        const float density = isDensity(sumOfKernels) ? asCell(sumOfKernels / KernelArea(bandwidth)) : noEstimate;
        nets_.density.heights[row][column] = density;
        if (!nets_.variance) return;
        // The variance has a gap wherever the density has one. For a density of 2, a bandwidth of
        // 10 and the Epanechnikov roughness it is 2 * 0.42441317 / 100, about 0.0085.
        nets_.variance->heights[row][column] =
            density == noEstimate ? noEstimate : asCell(density * traits_.roughness / (bandwidth * bandwidth));
    }

    /// With one bandwidth for all nodes nobody needs their neighbours.
    void estimateBiases(platform::Progress& progress, const T_net_parm& pilot, double bandwidth) {
        // Each node reads only the pilot and writes only its own cell, so the result does not
        // depend on the order of the pieces.
        const auto estimatePiece = [&](const estimators::RowPiece& piece) {
            for (int column = piece.firstColumn; column < piece.endColumn; ++column) {
                estimateBias(piece.row, column, bandwidth, pilot);
            }
        };
        gridfile::require(estimators::forEachRowPiece(pilot.ny, pilot.nx, progress, estimatePiece),
                          estimators::status::plainCancel);
    }

    void estimateBias(int row, int column, double bandwidth, const T_net_parm& pilot) {
        const std::optional<double> curvature = curvatureAt(pilot, row, column);
        // The cell keeps what the empty net put there.
        if (!curvature) return;
        // For Epanechnikov, a bandwidth of 10 and a curvature of 0.03 this is 0.33333334 / 2 * 100
        // * 0.03, about 0.5.
        nets_.bias->heights[row][column] = asCell(traits_.secondMoment / 2 * bandwidth * bandwidth * *curvature);
    }

    // Held by reference, so the field must outlive the Smoother.
    const NeighbourField& field_;
    Smoothing smoothing_;
    KernelTraits traits_;
    double areaFactor_;
    SmoothedNets nets_;
};

/// Makes one event of all in one place, which weighs as much as they. Else the closest points of a node might all lie
/// there, on the rim of their kernel, where it weighs nothing.
void gatherByPlace(std::vector<geometry::IndexedPoint>& events) {
    estimators::mergeRepeatedPlaces(events);
    std::uint32_t number = 0;
    for (geometry::IndexedPoint& event : events) {
        // After merging, the number is read as the count of points in the event: three points of
        // weight 1 in one place become one event of weight 3.
        event.value *= static_cast<float>(event.number);
        // Numbers must run from 0 without gaps again, because AdaptiveBandwidth uses them as
        // indices into a vector of one entry per point.
        event.number = number++;
    }
}

spatial::GridHistory notesOf(const spatial::PointFileHeader& points, const FieldRequest& request,
                             const Smoothing& smoothing) {
    spatial::GridHistory notes;
    notes.add(text::CreationMethodKey, "Kernel Smoothing (3.0)")
        .addSource(points)
        .addReal(text::CellSizeKey, request.cellSize)
        .add(text::KernelModeKey, request.modeName())
        .add(text::KernelNameKey, kernelTraits[smoothing.shape].name)
        .addCount(text::MinPointsKey, request.minPoints);
    if (request.byRadius()) {
        notes.addReal(text::SearchRadiusKey, request.radius);
    } else {
        notes.addCount(text::MaxPointsKey, request.maxPoints);
    }
    if (smoothing.adaptiveExponent > 0) notes.addReal(text::AdaptiveExponentKey, smoothing.adaptiveExponent);
    return notes;
}

/// Fills the grids of the nets, which follow each other as in `SmoothedNets`. Variance and bias have no unit.
void writeNets(SmoothedNets nets, const spatial::PointFileHeader& points, std::span<gridfile::GridCreation> grids) {
    WriteNetGrid(std::move(nets.density), unitsOfPoints(points), grids.front());
    if (nets.variance) WriteNetGrid(std::move(*nets.variance), {}, grids[1]);
    // The bias grid is the last one whether or not a variance grid precedes it, so its index is 1
    // or 2.
    if (nets.bias) WriteNetGrid(std::move(*nets.bias), {}, grids.back());
}

}  // namespace

LuErrorCode luKernelSmooth(const char* pointFile, const char* gridFile, double cellSize, double bandwidth,
                           double adaptiveExponent, int searchMode, int minPoints, int maxPoints, int kernel,
                           int weightMode, int variance, int bias, ProgressCallback progress) {
    return gridfile::guarded([&] {
        estimators::requireSetting(gridFile != nullptr);
        const FieldRequest request{cellSize, bandwidth, searchMode, minPoints, maxPoints};
        estimators::SourcePoints source = readPointsFor(pointFile, request);
        // A NaN exponent would fail the test for being above 0 and quietly turn adaptation off, so
        // it is refused here. The shape must be checked before it is used as an index.
        estimators::requireSetting(isKernelShape(kernel) && !std::isnan(adaptiveExponent));
        for (geometry::IndexedPoint& point : source.points) {
            // Any weight mode other than 1 counts each point once. Values weigh by their size, -3
            // as much as 3. This must precede gatherByPlace, which multiplies the weights.
            point.value = weightMode == weighByValues ? std::abs(point.value) : 1;
        }

        std::vector<std::string> paths{gridFile};
        if (variance != 0) paths.push_back(AddNameSuffix(gridFile, "_Variance"));
        if (bias != 0) paths.push_back(AddNameSuffix(gridFile, "_Bias"));
        // All targets are checked before the first grid is begun.
        for (const std::string& path : paths) spatial::refuseToReplaceSource(path, source.header.sourceTable);

        FieldRequest search = request;
        // Only limits that fit the original points are adjusted; others reach the field as they
        // were given.
        if (!request.byRadius() && minPoints <= maxPoints && maxPoints <= std::ssize(source.points)) {
            gatherByPlace(source.points);
            const auto places = static_cast<int>(source.points.size());
            // Merging can leave fewer places than the limits ask for: with 10 points in 4 places,
            // limits of 6 and 8 both become 4.
            search.minPoints = std::min(minPoints, places);
            search.maxPoints = std::min(maxPoints, places);
        }
        // The source is moved from here on, so the header is read through the field.
        const NeighbourField field(std::move(source), search);
        const Smoothing smoothing{static_cast<KernelShape>(kernel), adaptiveExponent, variance != 0, bias != 0};
        std::vector<gridfile::GridCreation> grids;
        for (const std::string& path : paths) {
            grids.push_back(BeginNetGrid(path, field, grids.empty() ? field.header().description : ""));
        }
        writeNets(Smoother(field, smoothing).run(platform::Progress(progress)), field.header(), grids);
        // Notes the limits as the caller gave them, not those reduced to the number of places.
        // Only the density grid carries the history.
        notesOf(field.header(), request, smoothing).signInto(grids.front());
        gridfile::GridCreation::finishTogether(grids);
    });
}

}  // namespace kernel

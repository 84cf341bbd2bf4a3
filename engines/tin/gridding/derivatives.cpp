/*
 * Estimates the slope and the second derivatives at each vertex of a surface from the triangles
 * that meet there. The estimator first collects these triangles into one fan per vertex. A first
 * pass weighs the fans and stores limited slopes; a second takes the gradients of those slopes,
 * using the same weights. Within a pass a vertex writes only to its own fan and its own result, so
 * vertices can run in parallel, but the second pass reads the neighbours' slopes and must wait
 * until the first has ended.
 */
#include "engines/tin/gridding/derivatives.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "engines/tin/buckets.h"
#include "platform/parallel.h"

namespace tin {
namespace {

using geometry::Point2;

// Larger triangles gain more than their share: twice the area weighs 2^1.75, or about 3.4 times as
// much.
constexpr double areaExponent = 1.75;
/// Up to a centroid the tangent plane may rise by this multiple of the largest step to a neighbour,
constexpr double riseFactor = 2;
/// and by this share of the range of all values.
constexpr double largestRise = 0.3;
constexpr double riseTolerance = 1e-10;
/// Over half the side of the grid.
constexpr double steepestGradient = 1e9;
constexpr std::size_t verticesPerShare = 2048;
constexpr double percentAtStart = 10;
constexpr double percentAfterSlopes = 15;
constexpr double percentAtEnd = 20;

/// A triangle at a vertex. The weights of a vertex add up to 1.
struct Incidence {
    Corners triangle;
    // Stays 0 until weigh fills it in.
    double weight;
};

class Estimator {
public:
    Estimator(const Surface& surface, Weighting weighting)
        : surface_(surface),
          weighting_(weighting),
          steepest_(steepestGradient / surface.halfSide()),
          fans_(surface.places.size(),
                [&](auto add) {
                    // Buckets runs this twice, first to count and then to place, so both runs must
                    // give the same items. A triangle goes into three fans, one for each corner.
                    for (const Corners& triangle : surface.triangles) {
                        for (const std::int32_t vertex : triangle) add(vertex, Incidence{triangle, 0});
                    }
                }),
          derivatives_(surface.places.size()) {}

    // Weighs the fan first, and findCurvature later relies on those weights. A vertex without
    // triangles has an empty fan and keeps a slope of zero.
    void findSlope(std::size_t vertex) {
        weigh(vertex);
        Point2 slope{0, 0};
        for (const auto& [triangle, weight] : fans_[vertex]) {
            slope = slope + weight * gradient(triangle, surface_.valuesOf(triangle));
        }
        derivatives_[vertex].slope = limited(slope, vertex);
    }

    /// Needs the slopes of all vertices.
    void findCurvature(std::size_t vertex) {
        // The sums build on the zeros that the constructor put there, so a second run for the same
        // vertex would double them.
        Derivatives& own = derivatives_[vertex];
        for (const auto& [triangle, weight] : fans_[vertex]) {
            const std::array slopes{derivatives_[triangle[0]].slope, derivatives_[triangle[1]].slope,
                                    derivatives_[triangle[2]].slope};
            const Point2 ofX = gradient(triangle, {slopes[0].x, slopes[1].x, slopes[2].x});
            const Point2 ofY = gradient(triangle, {slopes[0].y, slopes[1].y, slopes[2].y});
            own.xx += weight * ofX.x;
            // The mixed derivative comes out twice, as the change of the x slope along y and of
            // the y slope along x. On estimated slopes the two can differ, so their mean is taken:
            // 0.2 and 0.4 give 0.3.
            own.xy += weight * (ofX.y + ofY.x) / 2;
            own.yy += weight * ofY.y;
        }
    }

    // Moves the results out, so the estimator is of no use afterwards.
    geometry::BulkVector<Derivatives> takeResult() { return std::move(derivatives_); }

private:
    Point2 towardsCentroid(std::size_t vertex, const Corners& triangle) const {
        const Point2 from = surface_.places[vertex];
        const auto [a, b, c] = surface_.placesOf(triangle);
        return 1.0 / 3 * ((a - from) + (b - from) + (c - from));
    }

    // Works in two rounds, because the reach depends on the farthest centroid of the whole fan.
    // With factor 2 and centroids at distances 1 and 2 the reach is 4, so exponent 2 gives 0.5625
    // and 0.25 before the areas count.
    void weigh(std::size_t vertex) {
        const std::span<Incidence> fan = fans_[vertex];
        const auto distance = [&](const Corners& triangle) {
            const Point2 offset = towardsCentroid(vertex, triangle);
            return std::sqrt(dot(offset, offset));
        };
        double reach = 0;
        for (const Incidence& incidence : fan)
            reach = std::max(reach, weighting_.factor * distance(incidence.triangle));
        double sum = 0;
        for (auto& [triangle, weight] : fan) {
            const auto [a, b, c] = surface_.placesOf(triangle);
            const double area = std::abs(cross(b - a, c - a)) / 2;
            // The factor must be above 1 to keep the base of the power above 0 for the farthest
            // triangle too.
            weight = std::pow(1 - distance(triangle) / reach, weighting_.exponent) * std::pow(area, areaExponent);
            sum += weight;
        }
        for (Incidence& incidence : fan) {
            // If no triangle has an area, the sum is 0, or not a number when the reach is 0 as
            // well. Both fail the comparison, and the triangles then share equally: four get 0.25
            // each.
            incidence.weight = sum > 0 ? incidence.weight / sum : 1 / static_cast<double>(fan.size());
        }
    }

    /// Of the plane through a quantity at the corners of a triangle.
    Point2 gradient(const Corners& triangle, const std::array<double, 3>& heights) const {
        const auto [a, b, c] = surface_.placesOf(triangle);
        // For corners (0, 0), (1, 0) and (0, 1) with heights 0, 2 and 3 this is (-3, 2) and twice
        // the area is 1, which gives the gradient (2, 3).
        const Point2 across = (heights[1] - heights[0]) * (c - a) - (heights[2] - heights[0]) * (b - a);
        const double twiceArea = cross(b - a, c - a);
        // Corners on one line define no plane, and dividing by their area would give no usable
        // number.
        if (twiceArea == 0) return {0, 0};
        return {std::clamp(across.y / twiceArea, -steepest_, steepest_),
                std::clamp(-across.x / twiceArea, -steepest_, steepest_)};
    }

    // The limit comes from the neighbours' values: a largest step of 0.1 allows a rise of 0.2,
    // while one of 0.5 is held to 0.3. With a limit of 0.2, a rise of 0.5 scales the slope by 0.4.
    Point2 limited(Point2 slope, std::size_t vertex) {
        const double value = surface_.values[vertex];
        double largestStep = 0;
        for (const Incidence& incidence : fans_[vertex]) {
            for (const std::int32_t other : incidence.triangle) {
                largestStep = std::max(largestStep, std::abs(surface_.valueNear(other, value) - value));
            }
        }
        const double limit = std::min(riseFactor * largestStep, largestRise);
        for (const Incidence& incidence : fans_[vertex]) {
            const double rise = std::abs(dot(towardsCentroid(vertex, incidence.triangle), slope));
            // Scaling down lowers the rise towards the other centroids in the same proportion, so
            // triangles already checked stay within the limit. The tolerance ignores rounding and
            // keeps the divisor above 0 even when the limit is 0.
            if (rise > limit + riseTolerance) slope = limit / rise * slope;
        }
        return slope;
    }

    // Only a reference, so the surface must outlive the estimator.
    const Surface& surface_;
    Weighting weighting_;
    double steepest_;
    Buckets<Incidence> fans_;
    geometry::BulkVector<Derivatives> derivatives_;
};

}  // namespace

std::optional<geometry::BulkVector<Derivatives>> estimateDerivatives(const Surface& surface, Weighting weighting,
                                                                     platform::Progress& progress) {
    Estimator estimator(surface, weighting);
    const auto forEachVertex = [&](void (Estimator::*step)(std::size_t)) {
        return platform::parallelFor(surface.places.size(), verticesPerShare, progress, [&](platform::Share share) {
            for (std::size_t vertex = share.begin; vertex < share.end; ++vertex) (estimator.*step)(vertex);
        });
    };
    progress.setStage(percentAtStart, percentAfterSlopes);
    // The first pass has to be complete for all vertices here, since the next one reads slopes
    // across triangles.
    if (!forEachVertex(&Estimator::findSlope)) return std::nullopt;
    progress.setStage(percentAfterSlopes, percentAtEnd);
    if (!forEachVertex(&Estimator::findCurvature)) return std::nullopt;
    return estimator.takeResult();
}

}  // namespace tin

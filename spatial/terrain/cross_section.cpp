// A grid's values at single points and along lines.
#include <cmath>
#include <optional>

#include "spatial/coordinates/ground_measure.h"
#include "spatial/grids/grid_view.h"
#include "spatial/operation.h"

namespace spatial {
namespace {

constexpr float noSurfaceDistance = 1e37F;

/// How many units of distance one z unit is; nothing when either is no unit of distance.
std::optional<double> heightScale(const GridHeader& grid, std::optional<double> metresPerDistance) {
    const std::optional<double> metresPerHeight =
        grid.isContinuous() ? gridfile::metresPerUnit(grid.surface->valueKind) : std::nullopt;
    return metresPerHeight && metresPerDistance ? std::optional(*metresPerHeight / *metresPerDistance) : std::nullopt;
}

/// Sample k lies at `placeOf(k)`, k times `spacing` from the start.
void sampleProfile(const GridHeader& grid, std::optional<double> scale, double spacing, auto placeOf,
                   std::span<CrossSectionSample> samples) {
    const gridfile::GridReader reader(grid);
    gridfile::PointSampler sampler(reader);
    std::optional<double> previous;
    double surfaceDistance = 0;
    for (int k = 0; k < std::ssize(samples); ++k) {
        const Point place = placeOf(k);
        const std::optional<double> value = valueAt(sampler, place);
        surfaceDistance =
            value && previous && scale ? surfaceDistance + std::hypot(spacing, (*value - *previous) * *scale) : 0;
        previous = value;
        samples[k] = {static_cast<float>(value.value_or(missingValue)), static_cast<float>(k * spacing),
                      scale ? static_cast<float>(surfaceDistance) : noSurfaceDistance, static_cast<float>(place.x),
                      static_cast<float>(place.y)};
    }
}

}  // namespace

LuErrorCode luXSection(GridHeader* grid, const std::int32_t* nodeCount, const double* nodes, std::int32_t* sampleCount,
                       CrossSectionSample* samples) {
    return runOperation([&] {
        const GridHeader& source = validGrid(grid);
        require(given(nodeCount) >= 2, status::tooFewNodes);
        require(given(sampleCount) >= 1, status::outOfRange, "no samples are asked for");
        const auto* points = reinterpret_cast<const Point*>(&given(nodes));
        const Course course(Rings{Ring(points, points + *nodeCount)});
        const double spacing = course.length() / *sampleCount;
        sampleProfile(
            source, heightScale(source, gridfile::metresPerUnit(source.coordinateUnit())), spacing,
            [&](int k) { return course.pointAt(k * spacing); }, std::span(&given(samples), *sampleCount));
    });
}

LuErrorCode GetValuesAlongGeodesic(GridHeader* grid, double x1, double y1, double x2, double y2, std::int32_t count,
                                   CrossSectionSample* samples) {
    return runOperation([&] {
        const GroundMeasure measure(validGrid(grid));
        require(count >= 1, status::outOfRange, "no samples are asked for");
        const Point from{x1, y1};
        const Point to{x2, y2};
        const double steps = std::max(count - 1, 1);
        sampleProfile(
            *grid, heightScale(*grid, 1), measure.metresBetween(from, to) / steps,
            [&](int k) { return measure.between(from, to, k / steps); }, std::span(&given(samples), count));
    });
}

int GetBilinearValue(GridHeader* grid, double x, double y, double* value) {
    return gridfile::guardedOr(0, [&] {
        const gridfile::GridReader reader(validGrid(grid));
        gridfile::PointSampler sampler(reader, 2);
        const std::optional<double> found = valueAt(sampler, {x, y});
        if (found) given(value) = *found;
        return found ? 1 : 0;
    });
}

}  // namespace spatial

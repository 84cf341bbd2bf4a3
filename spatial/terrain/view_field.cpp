#include "spatial/terrain/view_field.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "platform/parallel.h"
#include "tables/geo/units.h"

namespace spatial {
namespace {

using gridfile::CellBlock;
using tabrix::geo::earthRadiusMetres;

constexpr int cellsPerStep = 1 << 19;
constexpr double null = std::numeric_limits<double>::quiet_NaN();
/// A cell exactly on the radius is within it, whatever the rounding.
constexpr double radiusTolerance = 1 + 1e-9;

double haversine(double degrees) {
    const double sine = std::sin(degrees * radiansPerDegree / 2);
    return sine * sine;
}

/// How many degrees of longitude a circle on the sphere reaches to either side; infinite when it holds a pole.
double longitudeReach(double radiusDegrees, double latitude) {
    if (radiusDegrees + std::abs(latitude) >= 90) return std::numeric_limits<double>::infinity();
    return std::asin(std::sin(radiusDegrees * radiansPerDegree) / std::cos(latitude * radiansPerDegree)) /
           radiansPerDegree;
}

CellBlock windowAround(const Observer& observer, const Lattice& lattice, const GroundMeasure& measure) {
    const auto [row, column] = observer.node;
    const double reach = observer.radiusMetres / measure.metresPerUnit();
    const auto cellsFor = [&](double length) {
        return static_cast<int>(std::min<double>(length / lattice.cellSize() + 1, gridfile::maxNodesPerSide));
    };
    const int rows = cellsFor(reach);
    const int columns = measure.isLongLat() ? cellsFor(longitudeReach(reach, lattice.y(row))) : rows;
    const int firstRow = std::max(row - rows, 0);
    const int firstColumn = std::max(column - columns, 0);
    return {firstRow, firstColumn, std::min(row + rows + 1, lattice.nrows) - firstRow,
            std::min(column + columns + 1, lattice.ncols) - firstColumn};
}

int rowsPerStep(const CellBlock& window) {
    return std::max(cellsPerStep / window.columns, 1);
}

}  // namespace

ViewField::ViewField(const gridfile::GridReader& ground, const GroundMeasure& measure, double drop,
                     const Observer& observer)
    : ground_(ground),
      measure_(measure),
      drop_(drop),
      observer_(observer),
      window_(windowAround(observer, ground.lattice(), measure)) {
    if (!measure.isLongLat()) return;
    for (int i = 0; i < window_.columns; ++i) columnHaversines_.push_back(haversine(i * ground.header().cellSize));
}

bool ViewField::sweep(platform::Progress& progress, const RowReceiver& receive) {
    const int eyeRow = observer_.node.row;
    Half north{-1, eyeRow - window_.firstRow + 1};
    Half south{1, window_.firstRow + window_.rows - eyeRow};
    std::array<Quadrant, 4> quadrants{{{&north, -1}, {&north, 1}, {&south, -1}, {&south, 1}}};
    const int steps = std::max(north.rowCount, south.rowCount);
    for (int firstStep = 0; firstStep < steps; firstStep += rowsPerStep(window_)) {
        if (!progress.report(firstStep, steps)) return false;
        platform::parallelFor(2, 1, [&](platform::Share share) { load(share.begin == 0 ? north : south, firstStep); });
        platform::parallelFor(quadrants.size(), 1, [&](platform::Share share) {
            Quadrant& quadrant = quadrants[share.begin];
            for (int i = 0; i < quadrant.half->block.rows; ++i) {
                sweepRow(quadrant, eyeRow + quadrant.half->direction * (firstStep + i));
            }
        });
        platform::parallelFor(north.block.rows + south.block.rows, 1, [&](platform::Share share) {
            const bool isNorth = static_cast<int>(share.begin) < north.block.rows;
            const Half& half = isNorth ? north : south;
            const std::size_t index = isNorth ? share.begin : share.begin - north.block.rows;
            const int row = half.block.firstRow + static_cast<int>(index);
            // Both halves begin with the observer's row.
            if (isNorth && row == eyeRow) return;
            receive(row, window_.firstColumn, {&half.shortfalls[index * window_.columns], 1U * window_.columns});
        });
    }
    return true;
}

void ViewField::load(Half& half, int firstStep) {
    const int rows = std::clamp(half.rowCount - firstStep, 0, rowsPerStep(window_));
    const int nearest = observer_.node.row + half.direction * firstStep;
    half.block = {half.direction > 0 ? nearest : nearest - rows + 1, window_.firstColumn, rows, window_.columns};
    if (rows == 0) return;
    half.ground.resize(half.block.cellCount());
    half.shortfalls.resize(half.block.cellCount());
    ground_.readBlock(half.block, half.ground);
}

void ViewField::sweepRow(Quadrant& quadrant, int row) const {
    const int eyeColumn = observer_.node.column - window_.firstColumn;
    const std::ptrdiff_t step = quadrant.direction;
    const int count = step > 0 ? window_.columns - eyeColumn : eyeColumn + 1;
    for (auto* values : {&quadrant.distances, &quadrant.gradients, &quadrant.horizons}) values->resize(count);
    const std::size_t start =
        static_cast<std::size_t>(row - quadrant.half->block.firstRow) * window_.columns + eyeColumn;
    const float* ground = &quadrant.half->ground[start];
    float* shortfalls = &quadrant.half->shortfalls[start];
    const double* distances = quadrant.distances.data();
    const auto aboveEye = [&](int i) {
        const double height = gridfile::isNull(ground[i * step]) ? null : ground[i * step];
        return height - drop_ * distances[i] * distances[i] - observer_.eyeLevel;
    };

    measureDistances(row, quadrant.distances);
    for (int i = 0; i < count; ++i) quadrant.gradients[i] = aboveEye(i) / distances[i];
    quadrant.horizon.advance(quadrant.gradients, quadrant.horizons);

    const double offset = observer_.targetOffset;
    const double radius = observer_.radiusMetres * radiusTolerance;
    // The observer's column belongs to both quadrants of a half; the eastern one writes it.
    for (int i = step > 0 ? 0 : 1; i < count; ++i) {
        // Taken as a difference of gradients, so that its sign is exactly the answer of their comparison.
        const double belowHorizon = (quadrant.horizons[i] - (aboveEye(i) + offset) / distances[i]) * distances[i];
        const double shortfall = belowHorizon > -offset ? belowHorizon : -offset;
        const bool hasResult = distances[i] <= radius && !gridfile::isNull(ground[i * step]);
        shortfalls[i * step] = hasResult ? static_cast<float>(shortfall) : gridfile::nullValue;
    }
}

void ViewField::measureDistances(int row, std::span<double> metres) const {
    const Lattice lattice = ground_.lattice();
    const double rows = row - observer_.node.row;
    const int count = static_cast<int>(metres.size());
    if (!measure_.isLongLat()) {
        const double cellMetres = lattice.cellSize() * measure_.metresPerUnit();
        for (int i = 0; i < count; ++i) metres[i] = std::sqrt(rows * rows + 1.0 * i * i) * cellMetres;
        return;
    }
    const double northward = haversine(rows * lattice.cellSize());
    const double parallels = std::abs(std::cos(lattice.y(row) * radiansPerDegree) *
                                      std::cos(lattice.y(observer_.node.row) * radiansPerDegree));
    for (int i = 0; i < count; ++i) {
        const double sine = std::sqrt(std::min(northward + parallels * columnHaversines_[i], 1.0));
        metres[i] = 2 * earthRadiusMetres * std::asin(sine);
    }
}

}  // namespace spatial

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <vector>

#include "gridfile/format/circle.h"
#include "platform/text.h"
#include "spatial/coordinates/coord_sys.h"
#include "spatial/coordinates/ground_measure.h"
#include "spatial/grids/bands.h"
#include "spatial/grids/grid_view.h"
#include "spatial/grids/new_grid.h"
#include "spatial/operation.h"

namespace spatial {
namespace {

using gridfile::fullCircle;

constexpr int probesPerSide = 33;
constexpr int blockSide = 32;
/// In source cells: how far an interpolated place may lie from the exact one.
constexpr double placeTolerance = 0.01;

/// How far apart two neighbouring places are, in the units of their system.
struct Step {
    double length;
    bool isAtPole = false;  ///< where a single cell spans any number of degrees of longitude
};

/// At a pole a cell counts as wide as it is in degrees of latitude.
Step stepBetween(Point place, Point neighbour, bool isLongLat) {
    double east = neighbour.x - place.x;
    const double north = neighbour.y - place.y;
    if (isLongLat) {
        east = std::remainder(east, fullCircle);
        const double onGround = std::hypot(east * std::cos(place.y * radiansPerDegree), north);
        if (std::abs(place.y) + onGround >= fullCircle / 4) return {onGround, true};
    }
    return {std::hypot(east, north)};
}

/// The whole extent, as far east and west as `sides` reaches.
Extent between(const Extent& sides, const Extent& whole) {
    Extent extent;
    extent.include({sides.rect().xMin, whole.rect().yMin});
    extent.include({sides.rect().xMax, whole.rect().yMax});
    return extent;
}

/// Where a grid comes to lie in another system, and how far apart its nodes are there.
struct Footprint {
    Extent extent;
    double largestStep;
    double smallestStep;
};

Footprint footprintOf(const GridHeader& grid, const TbxlCoordSys& target) {
    const Reprojection reprojection(systemOf(grid.coordSys), target);
    const bool isLongLat = target.projectionId == tabrix::longLatProjection;
    Footprint footprint{};
    Extent sides;         // without places at a pole, where any longitude would do
    Extent eastOfOrigin;  // the same with longitudes from 0 to 360
    std::vector<double> steps;
    for (int probe = 0; probe < probesPerSide * probesPerSide; ++probe) {
        const auto [row, column] = std::div(probe, probesPerSide);
        const double x = std::lerp(grid.xmin, grid.xmax, column / (probesPerSide - 1.0));
        const double y = std::lerp(grid.ymin, grid.ymax, row / (probesPerSide - 1.0));
        std::array<Point, 4> places{{{x, y}, {x + grid.cellSize, y}, {x, y + grid.cellSize}, {x, y - grid.cellSize}}};
        reprojection.convertEach(places);
        if (std::isnan(places[0].x)) continue;
        footprint.extent.include(places[0]);
        bool isAtPole = stepBetween(places[0], places[3], isLongLat).isAtPole;
        for (const Point neighbour : {places[1], places[2]}) {
            const Step step = stepBetween(places[0], neighbour, isLongLat);
            if (step.length > 0) steps.push_back(step.length);
            isAtPole |= step.isAtPole;
        }
        if (isAtPole) continue;
        sides.include(places[0]);
        eastOfOrigin.include({places[0].x < 0 ? places[0].x + fullCircle : places[0].x, places[0].y});
    }
    if (steps.empty()) {
        std::array corner{Point{grid.xmin, grid.ymin}};
        reprojection.convertAll(corner);
        throw tabrix::TableError(tabrix::error::badArgument, "the grid has no place in that system");
    }
    if (isLongLat && !sides.empty()) {
        const bool liesAcrossDateLine = eastOfOrigin.width() < sides.width() / 2;
        footprint.extent = between(liesAcrossDateLine ? eastOfOrigin : sides, footprint.extent);
    }
    footprint.largestStep = std::ranges::max(steps);
    // At a pole the nodes of a parallel are one place, but for rounding.
    std::erase_if(steps, [&](double step) { return step < 1e-9 * footprint.largestStep; });
    footprint.smallestStep = std::ranges::min(steps);
    return footprint;
}

TbxlCoordSys targetSystem(const std::string& clause) {
    require(platform::findNoCase(clause, "coordsys") != std::string::npos, status::stepFailed, clause);
    return systemOf(clause);
}

struct NodeCounts {
    double columns;
    double rows;
};

NodeCounts countNodes(const Extent& extent, double cellSize, const GridHeader& source) {
    const NodeCounts counts{std::trunc(extent.width() / cellSize + 1 + nodeTolerance),
                            std::trunc(extent.height() / cellSize + 1 + nodeTolerance)};
    require(counts.columns <= gridfile::maxNodesPerSide && counts.rows <= gridfile::maxNodesPerSide &&
                counts.columns * counts.rows * source.bytesPerCell <= std::numeric_limits<std::int32_t>::max(),
            status::plainReprojectionTooLarge);
    return counts;
}

/// Fills one band of the new grid. Projections are smooth, so only the corners of a block of nodes are converted and
/// the rest interpolated; a block whose midpoints show that this is not good enough is halved.
class BandWarp {
public:
    BandWarp(const gridfile::GridReader& source, const Reprojection& toSource, bool isSourceLongLat,
             const Lattice& lattice, const Band& band)
        : grid_(source.header()),
          toSource_(toSource),
          isSourceLongLat_(isSourceLongLat),
          lattice_(lattice),
          band_(band),
          sampler_(source) {}

    void fill(const CellBlock& block) {
        const double west = lattice_.x(block.firstColumn);
        const double north = lattice_.y(block.firstRow);
        if (block.cellCount() == 1) {
            const Point place = inSource(std::array{Point{west, north}})[0];
            band_.row(block.firstRow - band_.firstRow)[block.firstColumn] = sampler_.at(place);
            return;
        }
        const double east = lattice_.x(block.firstColumn + block.columns - 1);
        const double south = lattice_.y(block.firstRow + block.rows - 1);
        const Point centre{(west + east) / 2, (north + south) / 2};
        const auto [northWest, northEast, southWest, southEast, northMiddle, westMiddle, middle] =
            inSource(std::to_array<Point>({{west, north},
                                           {east, north},
                                           {west, south},
                                           {east, south},
                                           {centre.x, north},
                                           {west, centre.y},
                                           centre}));
        // The middle alone would not do: in a conformal projection the errors of the two directions cancel there.
        if (!isMidway(northMiddle, northWest, northEast) || !isMidway(westMiddle, northWest, southWest) ||
            !isMidway(middle, pointBetween(northWest, northEast, 0.5), pointBetween(southWest, southEast, 0.5))) {
            fillQuarters(block);
            return;
        }
        for (int row = 0; row < block.rows; ++row) {
            const double share = row / std::max(block.rows - 1.0, 1.0);
            fillLine(pointBetween(northWest, southWest, share), pointBetween(northEast, southEast, share),
                     band_.row(block.firstRow + row - band_.firstRow).subspan(block.firstColumn, block.columns));
        }
    }

private:
    /// NaN where there is no such place.
    template <std::size_t Count>
    std::array<Point, Count> inSource(std::array<Point, Count> places) const {
        toSource_.convertEach(places);
        if (!isSourceLongLat_) return places;
        // A grid may count its longitudes beyond 180 degrees.
        const double centre = (grid_.xmin + grid_.xmax) / 2;
        for (Point& place : places) {
            if (std::abs(place.x - centre) > fullCircle / 2) place.x -= std::copysign(fullCircle, place.x - centre);
        }
        return places;
    }

    bool isMidway(Point place, Point from, Point to) const {
        return distanceBetween(place, pointBetween(from, to, 0.5)) <= placeTolerance * grid_.cellSize;
    }

    void fillLine(Point from, Point to, std::span<float> cells) {
        const double steps = std::max(static_cast<double>(cells.size()) - 1, 1.0);
        const Point step{(to.x - from.x) / steps, (to.y - from.y) / steps};
        for (int i = 0; i < std::ssize(cells); ++i) cells[i] = sampler_.at({from.x + i * step.x, from.y + i * step.y});
    }

    void fillQuarters(const CellBlock& block) {
        const auto [row, column, rows, columns] = block;
        const int north = rows / 2;
        const int west = columns / 2;
        for (const CellBlock& quarter :
             {CellBlock{row, column, north, west}, CellBlock{row, column + west, north, columns - west},
              CellBlock{row + north, column, rows - north, west},
              CellBlock{row + north, column + west, rows - north, columns - west}}) {
            if (quarter.cellCount() > 0) fill(quarter);
        }
    }

    const GridHeader& grid_;
    const Reprojection& toSource_;
    bool isSourceLongLat_;
    const Lattice& lattice_;
    const Band& band_;
    CellSampler sampler_;
};

bool warp(const GridHeader& grid, const TbxlCoordSys& target, GridCreation& output, Progress& progress) {
    gridfile::GridReader source(grid);
    source.restoreWholeNumbers();
    const TbxlCoordSys system = systemOf(grid.coordSys);
    const Reprojection toSource(target, system);
    const Lattice lattice = output.lattice();
    const auto compute = [&](const Band& band) {
        BandWarp bandWarp(source, toSource, system.projectionId == tabrix::longLatProjection, lattice, band);
        for (int column = 0; column < lattice.ncols; column += blockSide) {
            for (int row = 0; row < band.rows; row += blockSide) {
                bandWarp.fill({band.firstRow + row, column, std::min(blockSide, band.rows - row),
                               std::min(blockSide, lattice.ncols - column)});
            }
        }
    };
    return fillLike({&grid}, output, progress, compute, blockSide);
}

}  // namespace

LuErrorCode luCheckReprojectParameters(GridHeader* grid, const char* clause, ReprojectParameters* parameters) {
    return runOperation([&] {
        const Footprint footprint = footprintOf(validGrid(grid), targetSystem(textOf(clause)));
        const auto [columns, rows] = countNodes(footprint.extent, footprint.largestStep, *grid);
        const tabrix::TbxlRect rect = footprint.extent.rect();
        given(parameters) = {
            rect.xMax, rect.xMin, rect.yMax,     rect.yMin, footprint.largestStep, footprint.smallestStep,
            columns,   rows,      columns * rows};
    });
}

LuErrorCode luReprojectGrid(GridHeader* grid, const char* output, const char* clause, double cellSize,
                            ProgressCallback callback) {
    return runOperation([&] {
        const GridHeader& source = validGrid(grid);
        const TbxlCoordSys target = targetSystem(textOf(clause));
        checkCellSize(cellSize);
        const Extent extent = footprintOf(source, target).extent;
        const auto [columns, rows] = countNodes(extent, cellSize, source);
        const Lattice lattice = latticeFrom({extent.rect().xMin, extent.rect().yMin}, cellSize, columns, rows);
        GridCreation projected = createLike(source, outputTablePath(output, source.type, {&source}), clause, lattice);
        Progress progress(callback);
        if (!warp(source, target, projected, progress)) return status::cancelled;
        return finishGrid(projected, GridHistory("Grid Reproject", {source.tablePath}).addRoundingOf({&source}));
    });
}

}  // namespace spatial

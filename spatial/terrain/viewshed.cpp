#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <vector>

#include "gridfile/point_sampler.h"
#include "platform/numbers.h"
#include "spatial/grids/bands.h"
#include "spatial/grids/class_list.h"
#include "spatial/grids/new_grid.h"
#include "spatial/operation.h"
#include "spatial/terrain/view_field.h"
#include "tables/geo/systems.h"

namespace spatial {
namespace {

using gridfile::isNull;

constexpr double sweptPercent = 90;

struct Curvature {
    double radiusFactor;
    text::Number name;
};

/// By EarthCurvature.
constexpr std::array<Curvature, 3> curvatures{
    {{0, text::NoCurvature}, {1, text::NormalCurvature}, {4.0 / 3, text::FourThirdsCurvature}}};

double radiusInMetres(const ViewPoint& point) {
    require(point.radius >= 0, status::outOfRange, "the radius is negative");
    if (point.radius == 0) return std::numeric_limits<double>::infinity();
    const auto unit = static_cast<gridfile::GridUnitCode>(point.radiusUnit);
    const double metres = unit == gridfile::GridUnitCode::Degrees ? tabrix::geo::earthRadiusMetres * radiansPerDegree
                                                                  : gridfile::metresPerUnit(unit).value_or(0);
    require(metres > 0, status::noDistanceUnit(point.radiusUnit), "the radius has no unit of distance");
    return point.radius * metres;
}

/// Each view point stands on the node of its cell; those without ground are left out.
std::vector<Observer> observersOf(std::span<ViewPoint* const> points, const gridfile::GridReader& ground) {
    std::vector<Observer> observers;
    for (const ViewPoint* point : points) {
        require(std::isfinite(given(point).height) && std::isfinite(point->offset), status::outOfRange);
        const double x = gridfile::xOnGrid(ground.header(), point->x);
        const std::optional<gridfile::NodeIndex> node = ground.lattice().nodeAt(x, point->y);
        if (!node) continue;
        std::array<float, 1> height{};
        ground.readBlock({node->row, node->column, 1, 1}, height);
        if (!isNull(height[0])) {
            observers.push_back({*node, height[0] + point->height, point->offset, radiusInMetres(*point)});
        }
    }
    require(!observers.empty(), status::outOfRange, "no view point lies on a cell with a value");
    return observers;
}

/// Adds some cells of one observer to what the others gave: the count of those who see a cell, or its least shortfall.
void accumulate(std::span<const float> shortfalls, bool isSimple, float* totals) {
    for (std::size_t i = 0; i < shortfalls.size(); ++i) {
        const float seen = shortfalls[i] <= 0 ? 1 : 0;
        const float first = isSimple ? seen : shortfalls[i];
        const float further = isSimple ? totals[i] + seen : std::min(totals[i], shortfalls[i]);
        const float total = isNull(totals[i]) ? first : further;
        totals[i] = isNull(shortfalls[i]) ? totals[i] : total;
    }
}

/// Class 1 + k for the cells that k observers see; the last is that of their own cells.
ClassList visibilityClasses(int observers) {
    constexpr int brightest = 255;
    constexpr int darkest = 80;
    ClassList classes;
    classes.add(luApiGetString(text::Invisible), {brightest, 0, 0});
    const std::string_view pattern = luApiGetString(text::VisibleCountFormat);
    for (int count = 1; count <= observers; ++count) {
        const int green = brightest - (brightest - darkest) * (count - 1) / std::max(observers - 1, 1);
        const std::string counted = std::string(pattern.substr(0, pattern.find('%'))) + std::to_string(count);
        classes.add(observers == 1 ? luApiGetString(text::Visible) : counted, {0, static_cast<std::uint8_t>(green), 0});
    }
    classes.add(luApiGetString(text::ViewPoint), {0, 0, brightest});
    return classes;
}

bool writeClasses(const gridfile::GridSpool& counts, const std::vector<Observer>& observers, GridCreation& grid,
                  Progress& progress) {
    const auto viewPointClass = static_cast<float>(observers.size() + 2);
    return fillGrid(grid, progress, [&](const Band& band) {
        counts.readRows(band.firstRow, band.cells);
        for (float& cell : band.cells) cell += 1;
        for (const Observer& observer : observers) {
            const int row = observer.node.row - band.firstRow;
            if (row >= 0 && row < band.rows) band.row(row)[observer.node.column] = viewPointClass;
        }
    });
}

GridHistory historyOf(const GridHeader& grid, std::span<ViewPoint* const> points, const Curvature& curvature) {
    const ViewPoint& first = *points.front();
    const text::Number method = first.method == ViewshedSimple ? text::SimpleViewshed : text::ComplexViewshed;
    return GridHistory(luApiGetString(text::ViewshedMethod), {grid.tablePath})
        .addReal(text::ViewPointHeightKey, first.height)
        .addReal(text::ViewshedOffsetKey, first.offset)
        .addReal(text::ViewingRadiusKey, first.radius)
        .addText(text::EarthCurvatureKey, curvature.name)
        .addText(text::ViewshedTypeKey, method)
        .addCount(text::ViewPointNumberKey, static_cast<int>(points.size()));
}

bool sweepAll(const gridfile::GridReader& ground, const std::vector<Observer>& observers, double drop, bool isSimple,
              gridfile::GridSpool& totals, Progress& progress) {
    const GroundMeasure measure(ground.header());
    const auto receive = [&](gridfile::NodeIndex first, std::span<const float> shortfalls) {
        std::vector<float> cells(shortfalls.size());
        totals.readCells(first, cells);
        accumulate(shortfalls, isSimple, cells.data());
        totals.writeCells(first, cells);
    };
    const double share = sweptPercent / static_cast<double>(observers.size());
    for (int i = 0; i < std::ssize(observers); ++i) {
        progress.setStage(i * share, (i + 1) * share);
        if (!ViewField(ground, measure, drop, observers[i]).sweep(progress, receive)) return false;
    }
    return true;
}

LuErrorCode writeViewshed(const GridHeader& source, std::span<ViewPoint* const> points, const Curvature& curvature,
                          const char* output, const char* description, Progress progress) {
    const double drop = curvatureDrop(curvature.radiusFactor, metresPerHeightUnit(source));
    const gridfile::GridReader ground(source);
    const std::vector<Observer> observers = observersOf(points, ground);
    const bool isSimple = points.front()->method == ViewshedSimple;
    const gridfile::NewGrid newGrid{
        .tablePath = outputTablePath(output, isSimple ? GridType::Classified : GridType::Continuous, {&source}),
        .coordSys = source.coordSys,
        .lattice = source.lattice(),
        .description = shortText(description)};
    GridCreation grid =
        isSimple ? visibilityClasses(static_cast<int>(observers.size())).create(newGrid) : GridCreation(newGrid);

    gridfile::GridSpool totals(grid.tablePath(), source.ncols, source.nrows, spoolMemory);
    if (!sweepAll(ground, observers, drop, isSimple, totals, progress)) return status::cancelled;
    progress.setStage(sweptPercent, 100);
    const bool written = isSimple
                             ? writeClasses(totals, observers, grid, progress)
                             : fillGridFrom(totals, grid, source.surface->valueKind, source.surface->zUnits, progress);
    return written ? finishGrid(grid, historyOf(source, points, curvature)) : status::cancelled;
}

}  // namespace

LuErrorCode luViewShed(std::int16_t count, ViewPoint* const* viewPoints, GridHeader* grid, const char* output,
                       const char* description, std::int16_t curvature, ProgressCallback progress) {
    return runOperation([&] {
        requireContinuous(grid, status::viewshedNeedsHeights);
        require(viewPoints != nullptr && count > 0, status::outOfRange, "no view points");
        require(curvature >= 0 && curvature < std::ssize(curvatures), status::outOfRange, "no such curvature");
        return writeViewshed(*grid, std::span(viewPoints, count), curvatures[curvature], output, description,
                             Progress(progress));
    });
}

}  // namespace spatial

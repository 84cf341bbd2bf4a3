/*
 * Fills point sets, gives them a default net, and counts or thins their points. AcceptTable copies
 * a table, while Init shares the places and labels of another set; both then take the range of the
 * values and lay the net over the points. Thinning leaves the set alone and records its decisions
 * in marks, which refer to points by index.
 */
#include "engines/geostat/support/point_data.h"

#include <algorithm>
#include <limits>
#include <tuple>
#include <utility>

namespace geostat {
namespace {

constexpr double beyondAll = 1e25;

// Clamps before the cast, since converting a double outside the integer's range is undefined. NaN
// becomes `least`, because fmax returns its other argument.
std::int32_t truncatedWithin(double value, std::int32_t least, std::int32_t most) {
    return static_cast<std::int32_t>(std::fmin(std::fmax(value, least), most));
}

void MarkCellDuplicates(std::span<const T_point_XY> points, double cellSize, T_point_XY shift, BlkArr<T_ps>& marks) {
    constexpr std::int32_t most = std::numeric_limits<std::int32_t>::max();
    for (T_ps& mark : marks) {
        const T_point_XY place = points[mark.index] - shift;
        mark.cellX = truncatedWithin(place.x / cellSize, -most, most);
        mark.cellY = truncatedWithin(place.y / cellSize, -most, most);
    }
    // Within a cell, points dropped earlier sort first and kept ones follow by index, so the loop
    // below spares only the last. Kept points 2 and 5 beside a dropped 7 leave 5.
    std::sort(marks.begin(), marks.end(), [](const T_ps& a, const T_ps& b) {
        return std::tie(a.cellX, a.cellY, a.keep, a.index) < std::tie(b.cellX, b.cellY, b.keep, b.index);
    });
    for (std::size_t i = 1; i < marks.size(); ++i) {
        if (marks[i - 1].cellX == marks[i].cellX && marks[i - 1].cellY == marks[i].cellY) marks[i - 1].keep = 0;
    }
}

}  // namespace

geometry::Box MaxMinT_point_XY(std::span<const T_point_XY> points) {
    // Starts inside out, so that the first point sets both corners.
    geometry::Box extent{{beyondAll, beyondAll}, {-beyondAll, -beyondAll}};
    for (const T_point_XY point : points) extent.add(point);
    return extent;
}

// Copies what it needs, so the table may be freed afterwards. A negative count is taken as 0, and
// without a title `aux` keeps its text.
void T_point_data::AcceptTable(const TTable& table) {
    const std::size_t count = std::max(table.count, 0);
    BlkArr<T_point_XY> ownPoints(count);
    for (std::size_t i = 0; i < count; ++i) ownPoints[i] = {table.x[i], table.y[i]};
    points = std::make_shared<const BlkArr<T_point_XY>>(std::move(ownPoints));
    names = table.names ? std::make_shared<const BlkArr<std::string>>(table.names, table.names + count) : nullptr;
    values.assign(table.z, table.z + count);
    valueNull = table.valueNull;
    MaxMinZ();
    SetScale();
    if (table.title) aux = table.title;
}

void T_point_data::Init(std::string name, std::int32_t ownTag, float ownNull, const T_point_data& sharing,
                        BlkArr<float> ownValues) {
    pointSetName = std::move(name);
    tag = ownTag;
    valueNull = ownNull;
    points = sharing.points;
    names = sharing.names;
    values = std::move(ownValues);
    // Gives each place exactly one value, filling up with nulls or cutting the surplus;
    // ArealDistribution relies on this when it looks up places by the index of a value.
    values.resize(places().size(), valueNull);
    MaxMinZ();
    SetScale();
    aux = "New Grig";
}

void T_point_data::MaxMinXY() {
    const geometry::Box extent = MaxMinT_point_XY(places());
    XYminmax(extent.low.x, extent.high.x, extent.low.y, extent.high.y);
}

void T_point_data::MaxMinZ() {
    zmin = static_cast<float>(beyondAll);
    zmax = -zmin;
    for (const float value : values) {
        if (!isPresent(value, valueNull)) continue;
        zmin = std::min(zmin, value);
        zmax = std::max(zmax, value);
    }
}

void T_point_data::SetScale() {
    constexpr int steps = 99;
    MaxMinXY();
    nullValue = -999999;
    const double longerSide = std::max(xmax - xmin, ymax - ymin);
    // Without points the sides are negative, and with a single place they are 0; both get a net of
    // one node, as there is no length to divide.
    if (!(longerSide > 0)) return UpbH(1, 1, 0, 0);
    // Points spanning 200 by 50 get 100 by 25 nodes, as 24.75 steps are cut to 24, with a spacing
    // of about 2.02.
    const auto nodes = [longerSide](double side) { return static_cast<int>(side / longerSide * steps) + 1; };
    UpbH(nodes(xmax - xmin), nodes(ymax - ymin), longerSide / steps, longerSide / steps);
    // Cutting to whole steps can leave the last row short of the northernmost point, so the extent
    // is drawn back to that row.
    ymax = ymin + (ny - 1) * dy;
}

float T_point_data::DefineVarXlag() const {
    return static_cast<float>(std::hypot(xmax - xmin, ymax - ymin) / 500);
}

std::vector<int> T_point_data::ArealDistribution(int columns, int rows) const {
    if (columns < 1 || rows < 1) return {};
    std::vector<int> counts(std::size_t(columns) * rows);
    for (std::size_t i = 0; i < values.size(); ++i) {
        if (!isPresent(values[i], valueNull)) continue;
        // With 4 columns from 0 to 100, 60 falls in column 2, and 100 would give 4 but is clamped
        // to 3. If the net has no width, 0 / 0 is NaN and lands in column 0.
        const int column = truncatedWithin((places()[i].x - xmin) / ((xmax - xmin) / columns), 0, columns - 1);
        const int row = truncatedWithin((places()[i].y - ymin) / ((ymax - ymin) / rows), 0, rows - 1);
        ++counts[std::size_t(row) * columns + column];
    }
    return counts;
}

int T_point_data::ThinOut_init(double cellSize, BlkArr<T_ps>& marks) const {
    marks.assign(places().size(), {});
    for (std::size_t i = 0; i < marks.size(); ++i) marks[i].index = static_cast<std::int32_t>(i);
    const double half = cellSize / 2;
    // Neighbours parted by a cell border meet in a shifted lattice: with cells of 10, 9 and 11 lie
    // apart, but shifted by 5 they share cell 0. `keep` carries over, so a point once dropped
    // stays dropped. Afterwards the marks are in the order of the last lattice's cells, not of the
    // points.
    for (const T_point_XY shift : {T_point_XY{0, 0}, {half, 0}, {0, half}, {half, half}}) {
        MarkCellDuplicates(places(), cellSize, shift, marks);
    }
    return static_cast<int>(std::count_if(marks.begin(), marks.end(), [](const T_ps& mark) { return mark.keep == 1; }));
}

}  // namespace geostat

/*
 * Turns a table of teaching regions into samples for training. The calls build on each other: the
 * units are checked, the regions are read and grouped into classes, overlaps between classes are
 * refused, and then cells are drawn. Regions and samples name a class by its index in
 * Teaching::classes, not by the value in the table. Each of the later steps looks at a region row
 * by row through pointsInPolygon. The class with the fewest cells sets how many samples any class
 * may give.
 */
#include "engines/analysis/potfunc/teaching.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engines/analysis/plain_status.h"
#include "engines/analysis/potfunc/ring_points.h"
#include "engines/analysis/region_table.h"
#include "spatial/class_colour.h"
#include "tables/geo/systems.h"

namespace potfunc {
namespace {

using analysis::stopUnless;
using analysis::wholeCellsIn;
using geometry::Box;
using geometry::Point2;
using gridfile::require;

constexpr int mostRows = 200;
// Serves as the tolerance in RegionsOverlap: with cells of 25, a point within 2.5 of an edge
// counts as outline and can't make an overlap.
constexpr double widestSliver = 0.1;  // of a cell

std::string unitOf(const char* clause) {
    char name[gridfile::unitsNameBufferSize] = {};
    spatial::luGetUnitsFromCoordSys(clause, name);
    return name;
}

// Drops the fraction and holds large numbers at the limits of int, since converting them directly
// would be undefined. So 2.9 becomes 2, 3e9 becomes 2147483647, and 0.7 becomes 0, which means no
// class.
int classValueOf(double number) {
    using Limits = std::numeric_limits<int>;
    return int(std::clamp<double>(number, Limits::min(), Limits::max()));
}

/// The points in and on a region of a lattice that begins at its south-west; 0 when it is narrower than a cell.
double CountRegionCells(const TrainingRegion& region, double cellSize, platform::Progress& progress) {
    // The rows start at the region's own corner, not at the common lattice, and outline points
    // count too. A square of 100 with cells of 25 gives 5 rows of 5 points, thus 25, whereas
    // sampleRegion finds 9 to 16 cells inside it, depending on where the lattice lies. The count
    // is an upper estimate, not a promise.
    const Box& box = region.box;
    const double rows = wholeCellsIn(box.height(), cellSize);
    if (rows < 1 || wholeCellsIn(box.width(), cellSize) < 1) return 0;
    double count = 0;
    for (std::int64_t row = 0; double(row) <= rows; ++row) {
        stopUnless(progress.keepAlive());
        for (const PointRun& run :
             pointsInPolygon(region.rings, {box.low.x, box.low.y + double(row) * cellSize}, cellSize))
            count += double(run.end - run.first);
    }
    return count;
}

/// The rows of a lattice that a region may reach, counted from its origin; they may lie outside.
struct RowReach {
    double first;
    double last;
    const TrainingRegion* region;
};

std::vector<RowReach> rowReaches(const Teaching& teaching, const analysis::CommonLattice& lattice) {
    std::vector<RowReach> reaches;
    for (const TrainingRegion& region : teaching.regions) {
        const auto rowsTo = [&](double y) { return (y - lattice.origin().y) / lattice.cellSize(); };
        // A region that lies between two rows gets a last row below its first: from 1.2 to 1.8
        // gives 2 and 1.
        reaches.push_back({std::ceil(rowsTo(region.box.low.y)), std::floor(rowsTo(region.box.high.y)), &region});
    }
    std::ranges::sort(reaches, {}, &RowReach::first);
    return reaches;
}

/// Whether points of the row lie well inside regions of different classes. Where a field borders on two others,
/// rounding and changes of the coordinate system leave slivers between them.
bool RegionsOverlap(std::span<const RowReach> regions, Point2 start, double cellSize) {
    struct ClassRun {
        std::int64_t first;
        std::int64_t end;
        int classIndex;
    };
    std::vector<ClassRun> runs;
    for (const RowReach& reach : regions)
        for (const PointRun& run : pointsInPolygon(reach.region->rings, start, cellSize, widestSliver * cellSize))
            if (!run.isOnOutline) runs.push_back({run.first, run.end, reach.region->classIndex});
    std::ranges::sort(runs, {}, &ClassRun::first);
    // As long as no classes overlap, the run that reaches farthest east is the only one that the next can meet.
    ClassRun farthest{0, std::numeric_limits<std::int64_t>::min(), 0};
    for (const ClassRun& run : runs) {
        // The end is exclusive, so runs that only touch pass: after class 0 from 2 to 9, class 1
        // may begin at 9 but not at 8. Runs of one class may overlap freely.
        if (run.first < farthest.end && run.classIndex != farthest.classIndex) return true;
        if (run.end > farthest.end) farthest = run;
    }
    return false;
}

/// Adds the cells of one region to the samples while `wanted` is above 0, and counts that down.
void sampleRegion(const TrainingRegion& region, const CellFeatures& features, double& wanted, Samples& samples,
                  platform::Progress& progress) {
    const analysis::CommonLattice& lattice = features.lattice();
    const auto rowOf = [&](double y) {
        // A region beyond the lattice is held to its nearest row, where pointsInPolygon then finds
        // nothing inside it.
        return int(std::clamp<double>(wholeCellsIn(y - lattice.origin().y, lattice.cellSize()), 0, lattice.rows() - 1));
    };
    std::vector<double> cells;
    const Box& box = region.box;
    for (int row = rowOf(box.low.y); row <= rowOf(box.high.y) && wanted > 0; ++row) {
        stopUnless(progress.keepAlive());
        const Point2 start{lattice.origin().x, lattice.origin().y + row * lattice.cellSize()};
        for (const PointRun& run : pointsInPolygon(region.rings, start, lattice.cellSize())) {
            const std::int64_t first = std::max<std::int64_t>(run.first, 0);
            const std::int64_t columns = std::min<std::int64_t>(run.end, lattice.columns()) - first;
            if (run.isOnOutline || columns <= 0) continue;
            features.readRow(row, int(first), columns, cells);
            for (std::int64_t i = 0; i < columns && wanted > 0; ++i) {
                // Only the first feature is tested, so a cell is left out when readRow puts NaN
                // there.
                if (std::isnan(cells[i])) continue;
                samples.classes.push_back(region.classIndex);
                // A row holds all columns of one feature before those of the next; samples need
                // the features of one cell together. With 5 columns, feature 2 of cell 3 is at 13.
                for (std::size_t feature = 0; feature < features.count(); ++feature)
                    samples.features.push_back(cells[feature * columns + i]);
                --wanted;
            }
        }
    }
}

}  // namespace

void CheckTableUnits(analysis::Grids grids, const std::string& tablePath) {
    // Any failure in here gets the same code, even a table that can't be opened. Each grid must
    // have the table's unit, but only the system of the first grid must be reachable by a
    // transformation, as the regions are read in that one.
    gridfile::failingAs(status::teachingUnitDiffers, [&] {
        const tabrix::Table table = tabrix::Table::open(tablePath);
        const std::string clause = analysis::clauseOfTable(table);
        for (const GridHeader* grid : grids)
            require(unitOf(grid->coordSys) == unitOf(clause.c_str()), status::teachingUnitDiffers, grid->gridPath);
        tabrix::TbxlCoordSys ofGrids;
        require(spatial::luCoordString2CoordStruct(grids.front()->coordSys, &ofGrids) != 0 &&
                    tabrix::geo::CoordTransform(*table.coordSys(), ofGrids).possible(),
                status::teachingUnitDiffers, clause);
    });
}

Teaching ReadTrainingRegions(const std::string& tablePath, int classColumn, const std::string& clause) {
    analysis::RegionTable input =
        gridfile::failingAs(status::teachingUnreadable, [&] { return analysis::RegionTable(tablePath, clause); });
    const tabrix::Table& table = input.table();
    require(table.rowCount() <= mostRows, status::tooManyRegions, tablePath);
    const int classField = table.fieldMeantBy(classColumn);
    require(classField >= 1 && classField <= table.fieldCount(), status::noClassColumn, tablePath);

    Teaching teaching;
    for (int row = 1; row <= table.rowCount(); ++row) {
        auto rings = gridfile::failingAs(status::teachingUnreadable, [&] { return input.readRings(row); });
        const int value = rings.empty() ? 0 : classValueOf(input.numberIn(classField));
        // Rows without rings or with class 0 teach nothing. The others get an index in order of
        // first appearance: values 5, 7, 5 become 0, 1, 0. A class takes the colour of its first
        // region.
        if (value == 0) continue;
        const auto index = std::ranges::find(teaching.classes, value, &TrainingClass::value) - teaching.classes.begin();
        if (index == std::ssize(teaching.classes))
            teaching.classes.push_back({value, spatial::classColour(table.object().region.brush, int(index))});
        teaching.regions.push_back({int(index), {}, {}});
        TrainingRegion& region = teaching.regions.back();
        region.rings.reserve(rings.size());
        for (geometry::Ring& ring : rings) {
            region.box = region.box.joinedWith(region.rings.emplace_back(std::move(ring)).box());
        }
    }
    // This also ensures that there are regions at all, on which requireSeparateClasses and
    // SelectTrainingSamples rely.
    require(teaching.classes.size() >= 2, status::tooFewClasses, tablePath);
    return teaching;
}

void requireSeparateClasses(const Teaching& teaching, const analysis::CommonLattice& lattice,
                            platform::Progress& progress) {
    const std::vector<RowReach> reaches = rowReaches(teaching, lattice);
    const double firstRow = reaches.front().first;
    const double rowCount = std::ranges::max(reaches, {}, &RowReach::last).last - firstRow + 1;
    std::vector<RowReach> met;
    auto next = reaches.begin();
    // Sweeps the rows northwards with `met` as the regions that reach the current one. When none
    // is left, it jumps to the next region: after rows 2 to 5 and before 90 to 95, row 6 becomes
    // 90. Rows outside the lattice are checked as well, so an overlap there is refused too.
    for (double row = firstRow; next != reaches.end() || !met.empty(); ++row) {
        std::erase_if(met, [row](const RowReach& reach) { return reach.last < row; });
        if (met.empty() && next != reaches.end()) row = std::max(row, next->first);
        for (; next != reaches.end() && next->first <= row; ++next) met.push_back(*next);
        const Point2 start{lattice.origin().x, lattice.origin().y + row * lattice.cellSize()};
        require(met.size() < 2 || !RegionsOverlap(met, start, lattice.cellSize()), status::regionsOverlap);
        stopUnless(progress.report(std::uint64_t(row - firstRow), std::uint64_t(rowCount)));
    }
}

Samples SelectTrainingSamples(const Teaching& teaching, const CellFeatures& features, platform::Progress& progress) {
    std::vector<double> covered(teaching.classes.size());
    for (const TrainingRegion& region : teaching.regions)
        covered[region.classIndex] += CountRegionCells(region, features.lattice().cellSize(), progress);
    // Classes with 400, 90 and 250 cells all get a quota of 90. Regions are used in table order
    // and from south to north, so a large class may be sampled from its first regions alone.
    const double quota = std::ranges::min(covered);
    require(quota > 0, status::classWithoutCells);

    // Growing by doubling would need three times the memory at its last step.
    constexpr double mostReserved = 1 << 23;
    const auto expected = std::size_t(std::min(quota * double(covered.size()), mostReserved));
    Samples samples{features.count()};
    samples.classes.reserve(expected);
    samples.features.reserve(expected * features.count());
    std::vector<double> wanted(teaching.classes.size(), quota);
    for (std::size_t done = 0; done < teaching.regions.size(); ++done) {
        stopUnless(progress.report(done, teaching.regions.size()));
        const TrainingRegion& region = teaching.regions[done];
        sampleRegion(region, features, wanted[region.classIndex], samples, progress);
    }
    // A value still equal to the quota means that the class gave no sample; a quota partly used is
    // accepted. With a quota of 90, the rest 0, 12, 90 ends as classWithoutCells, and 0, 90, 90 as
    // tooFewClasses, which is tested first.
    const auto withoutSamples = std::ranges::count(wanted, quota);
    require(std::ssize(wanted) - withoutSamples >= 2, status::tooFewClasses);
    require(withoutSamples == 0, status::classWithoutCells);
    return samples;
}

}  // namespace potfunc

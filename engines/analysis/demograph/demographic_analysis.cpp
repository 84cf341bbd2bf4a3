/*
 * Adds up the values of a continuous grid by the classes of a classified one and writes the sums,
 * or densities, to a table. Rows stand either for classes or for connected regions with their
 * outlines. Both ways share one walk over the window, which asks its caller for the tally that a
 * stretch of cells belongs to. For classes that is a lookup by number; for regions an earlier pass
 * over the classes must have found the areas first.
 */
#include <algorithm>

#include "engines/analysis/demograph/class_window.h"
#include "engines/analysis/demograph/operation.h"
#include "engines/analysis/demograph/overlay_polygon.h"
#include "engines/analysis/result_table.h"
#include "engines/geometry/rings/region_plan.h"
#include "gridfile/open_grid.h"
#include "platform/numbers.h"
#include "tables/Tabrix.h"

namespace demograph {
namespace {

using gridfile::GridHeader;
using gridfile::OpenGrid;

struct Tally {
    double sum = 0;
    double cells = 0;
};

/// The table of results, being made.
class ResultTable {
public:
    ResultTable(const std::string& path, const GridHeader& values, const GridHeader& classes, bool holdsObjects,
                std::optional<double> densityCellArea)
        : classes_(*classes.classes),
          densityCellArea_(densityCellArea),
          writer_(path, {fieldsFor(values), holdsObjects ? std::optional(systemOf(classes)) : std::nullopt}) {}

    void addClass(int number, Tally tally) { writer_.add({nameOf(number), resultOf(tally)}); }
    void addArea(int number, Tally tally, std::span<const geometry::Ring> rings) {
        addRegionRow(writer_, {nameOf(number), resultOf(tally)}, rings,
                     gridfile::packHostColour(classes_.find(number)->colour()));
    }
    void finish() { writer_.finish(); }

private:
    static tabrix::TbxlCoordSys systemOf(const GridHeader& grid) {
        tabrix::TbxlCoordSys system;
        require(spatial::luCoordString2CoordStruct(grid.coordSys, &system) != 0, spatial::status::badCoordSys,
                grid.coordSys);
        return system;
    }

    std::vector<tabrix::TbxlFieldInfo> fieldsFor(const GridHeader& values) const {
        // Starting at 1 keeps the field from having no width when all names are empty.
        std::size_t width = 1;
        for (int number = 1; number <= classes_.highest; ++number) width = std::max(width, nameOf(number).size());
        return {tabrix::makeFieldInfo("Class", tabrix::FieldType::Char, int(width)),
                tabrix::makeFieldInfo(values.description, tabrix::FieldType::Float)};
    }

    // A number without an entry gets an empty name, and an entry without text is named by its
    // value. Longer texts are cut to what a character field can hold.
    std::string nameOf(int number) const {
        const gridfile::ClassDictItem* item = classes_.find(number);
        if (item == nullptr) return {};
        if (item->text == nullptr) return platform::formatExact(item->value);
        return std::string(tabrix::CutText(item->text, tabrix::maxCharWidth));
    }

    double resultOf(Tally tally) const {
        // A sum of 500 over 4 cells of area 25 gives a density of 5. A tally without cells would
        // divide by zero, so its sum, which is then 0, is returned as it is.
        return densityCellArea_ && tally.cells > 0 ? tally.sum / (*densityCellArea_ * tally.cells) : tally.sum;
    }

    tabrix::LibraryUse library_;
    const gridfile::ClassDictionary& classes_;
    std::optional<double> densityCellArea_;
    // This has to stay below classes_: members are set up in the order of their declaration, and
    // the fields passed to the writer are worked out from the dictionary.
    tabrix::RowWriter writer_;
};

/// Adds each stretch of one class in the window to the tally that `tallyOf(row, firstColumn, classNumber)` names.
template <class TallyOf>
void tallyStretches(ClassWindow& window, platform::Progress& progress, TallyOf tallyOf) {
    for (int row = 0; row < window.rows(); ++row) {
        const std::span<const std::uint16_t> classes = window.readClasses(row);
        const std::span<const double> sums = window.readSums(row);
        // The end of one stretch is the start of the next: classes 3, 3, 5 give the stretches 0 to
        // 1 and 2 to 2.
        for (int first = 0, end = 0; first < window.columns(); first = end) {
            double sum = 0;
            for (; end < window.columns() && classes[end] == classes[first]; ++end) sum += sums[end];
            // One lookup serves the whole stretch, which holds for regions too, because cells side
            // by side in one class belong to one area.
            Tally& tally = tallyOf(row, first, classes[first]);
            tally.sum += sum;
            tally.cells += end - first;
        }
        stopUnless(progress.report(row + 1, window.rows()));
    }
}

void writeClasses(ClassWindow& window, int highestClass, ResultTable& table, platform::Progress& progress) {
    // The class number is the index, so there is a place for 0 as well. It collects the cells of
    // class 0, but no row is written for it, while a class without cells still gets one with a sum
    // of 0.
    std::vector<Tally> tallies(highestClass + 1);
    tallyStretches(window, progress, [&](int, int, std::uint16_t number) -> Tally& { return tallies[number]; });
    for (int number = 1; number <= highestClass; ++number) table.addClass(number, tallies[number]);
}

/// The areas that begin a region, from the south-west, but each behind all that it encloses.
std::vector<std::uint32_t> inOrderOfWriting(std::span<const geometry::CellArea> areas,
                                            const geometry::RegionPlan& plan) {
    std::vector<std::uint32_t> order;
    std::vector<bool> isListed(areas.size());
    for (std::uint32_t start = 0; start < areas.size(); ++start) {
        // Passes over areas already listed inside an earlier one, cells of class 0, and areas that
        // are drawn as part of another.
        if (isListed[start] || areas[start].classNumber == 0 || plan.drawnAs(start) != start) continue;
        // Each area before its holes, the last hole first, is the wanted order backwards.
        const auto begin = std::ssize(order);
        // The first of an area's rings is its own and the others are its holes. For A with holes B
        // and C the stack gives A, C, B, which turns into B, C, A.
        for (std::vector<std::uint32_t> waiting{start}; !waiting.empty();) {
            const std::vector<std::uint32_t> rings = plan.ringsOf(waiting.back());
            waiting.pop_back();
            waiting.insert(waiting.end(), rings.begin() + 1, rings.end());
            // Areas of class 0 are marked too, though not written, and their own holes are still
            // followed.
            isListed[rings.front()] = true;
            if (areas[rings.front()].classNumber != 0) order.push_back(rings.front());
        }
        // Only what this start has added is turned round, so earlier regions keep their place.
        std::reverse(order.begin() + begin, order.end());
    }
    return order;
}

void writeAreas(ClassWindow& window, ResultTable& table, platform::Progress& progress) {
    progress.setStage(0, 10);
    // This first pass reads only classes. The values have to wait for a second one, since a region
    // isn't known until all rows have been seen.
    geometry::CellAreas found(window.columns());
    for (int row = 0; row < window.rows(); ++row) {
        found.addRow(window.readClasses(row));
        stopUnless(progress.report(row + 1, window.rows()));
    }
    progress.setStage(10, 35);
    const std::vector<geometry::CellArea> areas =
        found.finish([&](int row) { stopUnless(progress.report(row + 1, window.rows())); });
    const geometry::RegionPlan plan(areas);

    progress.setStage(35, 60);
    std::vector<Tally> tallies(areas.size());
    tallyStretches(window, progress, [&](int row, int column, std::uint16_t) -> Tally& {
        // An area drawn as part of another adds its cells to that one's tally, so each region's
        // row covers everything that it is drawn with.
        return tallies[plan.drawnAs(found.areaAt(row, column))];
    });

    progress.setStage(60, 100);
    std::size_t written = 0;
    for (const std::uint32_t area : inOrderOfWriting(areas, plan)) {
        std::vector<geometry::Ring> rings;
        // The region's own outline comes first and its holes follow, each as a separate ring in
        // map coordinates.
        for (const std::uint32_t outlined : plan.ringsOf(area)) {
            geometry::Ring& ring = rings.emplace_back();
            for (const geometry::CellCorner corner : found.outline(areas[outlined]))
                ring.push_back(window.pointOf(corner));
        }
        table.addArea(areas[area].classNumber, tallies[area], rings);
        stopUnless(progress.report(++written, plan.rows().size()));
    }
}

}  // namespace

LuErrorCode luDemographicAnalysis(const GridHeader* values, const GridHeader* classes, const char* output, int objects,
                                  int density, ProgressCallback callback) {
    return spatial::runOperation([&] {
        // The grids are opened afresh from their paths, and the work is done on these, not on the
        // caller's records.
        const OpenGrid valueGrid(spatial::given(values).gridPath);
        const OpenGrid classGrid(spatial::given(classes).gridPath);
        require(valueGrid->isContinuous() && classGrid->isClassified(), status::wrongGridType);
        // The window compares the positions of nodes and cells as plain numbers, which means
        // something only within one coordinate system.
        require(spatial::luDoCoordSysMatchNoBounds(valueGrid->coordSys, classGrid->coordSys) != 0,
                status::ERR_COORDSYS_MISMATCH);
        const GridHeader* const inputs[] = {values, classes};

        ClassWindow window(valueGrid, classGrid);
        ResultTable table(analysis::resultPathOf(output, inputs), valueGrid.header(), classGrid.header(), objects != 0,
                          density != 0 ? std::optional(window.cellArea()) : std::nullopt);
        platform::Progress progress(callback);
        if (objects != 0)
            writeAreas(window, table, progress);
        else
            writeClasses(window, classGrid->classes->highest, table, progress);
        // A cancel or an error leaves by an exception before this, so the table is finished only
        // once all its rows are written.
        table.finish();
    });
}

}  // namespace demograph

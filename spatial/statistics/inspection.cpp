// Writing what grids hold at a table's objects into the table's columns.
#include <algorithm>
#include <array>
#include <deque>
#include <functional>
#include <vector>

#include "platform/numbers.h"
#include "spatial/grids/grid_view.h"
#include "spatial/objects/table_input.h"
#include "spatial/operation.h"
#include "spatial/statistics/shape_statistics.h"
#include "tables/values/row_text.h"

namespace spatial {
namespace {

using tabrix::TbxlObject;
/// Results as they stand in a row's text.
using Results = std::vector<std::string>;

constexpr int resultDigits = 15;

/// By LineStatistic and by RegionStatistic, from 1.
constexpr std::array lineFields{&LineStatsRecord::minimum, &LineStatsRecord::maximum, &LineStatsRecord::mean,
                                &LineStatsRecord::range,   &LineStatsRecord::start,   &LineStatsRecord::middle,
                                &LineStatsRecord::end};
constexpr std::array regionFields{&RegionStatsRecord::minimum,
                                  &RegionStatsRecord::maximum,
                                  &RegionStatsRecord::mean,
                                  &RegionStatsRecord::median,
                                  &RegionStatsRecord::cellCount,
                                  &RegionStatsRecord::range,
                                  &RegionStatsRecord::coefficientOfVariation,
                                  &RegionStatsRecord::standardDeviation,
                                  &RegionStatsRecord::volume,
                                  &RegionStatsRecord::percentNull,
                                  &RegionStatsRecord::sum};

std::string numberColumn(double number) {
    return platform::formatGeneral(number, resultDigits);
}

/// A grid that is inspected, with the way to it from the table's coordinates.
struct InspectedGrid {
    InspectedGrid(const GridHeader& grid, const TbxlCoordSys& tableSystem)
        : reader(grid), sampler(reader), tally(reader), fromTable(tableSystem, systemOf(grid.coordSys)) {}

    gridfile::GridReader reader;
    gridfile::PointSampler sampler;
    RegionTally tally;
    Reprojection fromTable;
};

/// A table open for update, and the grids whose results go into its columns.
class Inspection {
public:
    /// The parts of an object of the kind that is inspected; none for other kinds.
    using PartsOf = Rings (*)(const TbxlObject&);
    /// Appends one grid's results for a shape in the table's coordinates. After a cancel they don't matter.
    using Inspector = std::function<void(InspectedGrid&, Rings shape, Progress&, Results&)>;

    Inspection(const char* tablePath, const std::int32_t* columns, std::span<GridHeader* const> grids,
               std::size_t resultsPerGrid)
        : table_(tabrix::Table::open(tablePathOf(tablePath), tabrix::updateMode)),
          columns_(&given(columns), grids.size() * resultsPerGrid) {
        require(table_.fieldCount() > 0, status::noSuchColumn, table_.path());
        for (const int column : columns_) columnOf(table_, column);
        if (!table_.isWritable()) throw tabrix::TableError(tabrix::error::tableReadOnly, table_.path());
        // A table without objects has nothing to inspect, in whatever system.
        const std::optional<TbxlCoordSys> system = table_.coordSys();
        for (GridHeader* grid : grids) {
            if (system) grids_.emplace_back(validGrid(grid), *system);
        }
    }

    /// Returns `withoutShapes` when no row had one.
    LuErrorCode run(PartsOf partsOf, const Inspector& inspect, LuErrorCode withoutShapes, ProgressCallback callback) {
        Progress progress(callback);
        Progress withinRow = heartbeatOf(progress);
        bool hadShape = false;
        const bool done = forEachRow(table_, progress, [&](int row) {
            const Rings shape = partsOf(table_.object());
            if (shape.empty()) return;
            hadShape = true;
            Results results;
            for (InspectedGrid& grid : grids_) inspect(grid, shape, withinRow, results);
            if (!withinRow.cancelled()) rewrite(row, results);
        });
        table_.close();
        if (!done) return status::cancelled;
        return hadShape ? status::ok : withoutShapes;
    }

private:
    void rewrite(int row, const Results& results) {
        const std::string before = table_.rowText();
        std::vector<std::string_view> fields = tabrix::SplitRow(before);
        fields.resize(table_.fieldCount());
        for (std::size_t i = 0; i < results.size(); ++i) fields[columns_[i] - 1] = results[i];
        const std::string after = tabrix::JoinRow(fields);
        if (std::max(before.size(), after.size()) >= tabrix::rowTextSize - 1) {
            throw StatusError(status::stepFailed, "row " + std::to_string(row) + " is too long");
        }
        tabrix::checkResult(tabrix::TbxlUpdateRow(table_.handle(), row, after.c_str(), nullptr));
    }

    tabrix::Table table_;
    std::span<const std::int32_t> columns_;
    std::deque<InspectedGrid> grids_;  ///< a sampler points to its reader, so they must not move
};

Rings pointParts(const TbxlObject& object) {
    return object.isPoint() ? Rings{{object.point.position}} : Rings{};
}

std::string pointResult(InspectedGrid& grid, Point place, double nullValue) {
    using gridfile::PointStatus;
    grid.fromTable.convertEach({&place, 1});
    const gridfile::PointValue found = grid.sampler.at(place.x, place.y);
    if (found.status == PointStatus::Value) return numberColumn(found.value);
    if (grid.reader.header().isContinuous()) return numberColumn(nullValue);
    if (found.status == PointStatus::Class) return tabrix::QuoteField(textOf(found.text));
    return tabrix::QuoteField(found.status == PointStatus::Outside ? "Off Grid" : "Null");
}

std::span<const std::uint16_t> checkedStatistics(const std::uint16_t* codes, std::size_t count, std::size_t highest) {
    const std::span statistics(&given(codes), count);
    for (const std::uint16_t code : statistics) {
        require(code >= 1 && code <= highest, status::outOfRange, "no such statistic");
    }
    return statistics;
}

}  // namespace

LuErrorCode luPointInspectionVarA(const char* tablePath, const std::int32_t* columns, std::uint16_t gridCount,
                                  GridHeader* const* grids, double nullValue, ProgressCallback progress) {
    return runOperation([&] {
        const auto inspect = [&](InspectedGrid& grid, const Rings& point, Progress&, Results& results) {
            results.push_back(pointResult(grid, point[0][0], nullValue));
        };
        return Inspection(tablePath, columns, {&given(grids), gridCount}, 1)
            .run(pointParts, inspect, status::ok, progress);
    });
}

LuErrorCode luLineInspection(const char* tablePath, const std::int32_t* columns, std::uint16_t gridCount,
                             GridHeader* const* grids, std::uint16_t statisticCount, const std::uint16_t* statistics,
                             std::int32_t sampleCount, ProgressCallback callback) {
    return runOperation([&] {
        const auto codes = checkedStatistics(statistics, statisticCount, lineFields.size());
        const auto inspect = [&](InspectedGrid& grid, Rings sections, Progress& progress, Results& results) {
            grid.fromTable.convertShape(sections);
            std::optional<LineStatsRecord> record = lineStatistics(grid.sampler, sections, sampleCount, progress);
            if (!record) return;
            if (record->maximum == missingValue) record->minimum = missingValue;
            for (const int code : codes) results.push_back(numberColumn((*record).*lineFields[code - 1]));
        };
        return Inspection(tablePath, columns, {&given(grids), gridCount}, codes.size())
            .run(lineSections, inspect, status::noLine, callback);
    });
}

LuErrorCode luRegionInspection(const char* tablePath, const std::int32_t* columns, std::uint16_t gridCount,
                               GridHeader* const* grids, std::uint16_t statisticCount, const std::uint16_t* statistics,
                               ProgressCallback callback) {
    return runOperation([&] {
        const auto codes = checkedStatistics(statistics, statisticCount, regionFields.size());
        const std::span inspected(&given(grids), gridCount);
        for (GridHeader* grid : inspected) requireContinuous(grid, status::wrongGridType);
        const bool wantsMedian = std::ranges::count(codes, RegionMedian) > 0;
        const auto inspect = [&](InspectedGrid& grid, Rings region, Progress& progress, Results& results) {
            grid.fromTable.convertShape(region);
            std::optional<RegionStatsRecord> record = regionStatistics(grid.tally, region, wantsMedian, progress);
            if (!record) return;
            if (record->cellCount == 0) record->minimum = missingValue;
            for (const int code : codes) results.push_back(numberColumn((*record).*regionFields[code - 1]));
        };
        return Inspection(tablePath, columns, inspected, codes.size())
            .run(regionRings, inspect, status::noRegion, callback);
    });
}

}  // namespace spatial

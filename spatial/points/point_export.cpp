// From the rows of a table to a point file.
#include <array>
#include <cmath>
#include <limits>
#include <optional>

#include "platform/text.h"
#include "spatial/coordinates/coord_sys.h"
#include "spatial/objects/table_input.h"
#include "spatial/operation.h"
#include "spatial/point_file.h"
#include "spatial/source_table.h"

namespace spatial {
namespace {

using tabrix::Table;

/// Up to here a float holds every whole number.
constexpr int highestExactRow = 1 << std::numeric_limits<float>::digits;

/// Which rows give a point, and which one.
struct PointRule {
    int valueColumn = 0;
    bool ignoreZero = false;
    int xColumn = 0;  ///< 0: the places are those of the objects
    int yColumn = 0;

    bool numbersRows() const { return valueColumn == 0 && ignoreZero; }
};

std::optional<double> coordinateIn(const Table& table, int column) {
    const std::optional<double> number = table.number(column);
    return number && std::isfinite(*number) ? number : std::nullopt;
}

std::optional<Point> placeOfRow(const Table& table, const PointRule& rule) {
    if (rule.xColumn == 0) {
        const tabrix::TbxlObject object = table.object();
        return object.isPoint() ? std::optional(object.point.position) : std::nullopt;
    }
    const std::optional<double> x = coordinateIn(table, rule.xColumn);
    const std::optional<double> y = coordinateIn(table, rule.yColumn);
    return x && y ? std::optional(Point{*x, *y}) : std::nullopt;
}

std::optional<float> valueOfRow(const Table& table, int row, const PointRule& rule) {
    if (rule.valueColumn == 0) return rule.numbersRows() ? static_cast<float>(row) : 1.0F;
    const std::optional<float> value = floatIn(table, rule.valueColumn);
    return rule.ignoreZero && value == 0.0F ? std::nullopt : value;
}

std::optional<PointRecord> pointOfRow(const Table& table, int row, const PointRule& rule) {
    const std::optional<Point> place = placeOfRow(table, rule);
    const std::optional<float> value = place ? valueOfRow(table, row, rule) : std::nullopt;
    if (!place || !value) return std::nullopt;
    return PointRecord{place->x, place->y, *value};
}

/// 0 stands for no column.
int valueFieldOf(const Table& table, int column) {
    return column != 0 ? numericField(table, column) : 0;
}

std::string unitNameOf(const std::string& clause) {
    std::array<char, gridfile::unitsNameBufferSize> name{};
    luGetUnitsFromCoordSys(clause.c_str(), name.data());
    return name.data();
}

/// Engines look for a NonEarth clause of exactly this form.
void boundPlanClause(PointFileHeader& header) {
    if (hasBounds(header.coordSys) || systemOf(header.coordSys).projectionId != tabrix::nonEarthProjection) return;
    Extent extent;
    extent.include(Point{header.xmin, header.ymin});
    extent.include(Point{header.xmax, header.ymax});
    header.coordSys = withBounds("CoordSys NonEarth Units \"" + header.distanceUnit + '"', extent.surroundings());
}

LuErrorCode writePointFile(Table& table, const PointRule& rule, PointFileHeader header, char* path,
                           ProgressCallback callback) {
    header.sourceTable = table.path();
    if (rule.valueColumn != 0) header.valueColumn = table.fields()[rule.valueColumn - 1].name;
    header.distanceUnit = unitNameOf(header.coordSys);
    require(!rule.numbersRows() || table.rowCount() <= highestExactRow, status::gridTooLarge, table.path());
    if (given(path) == '\0') require(luGetTmpFileName(path) != 0, status::cannotOpen, "no temporary file");
    refuseToReplaceSource(path, table.path());
    PointFileWriter writer(path, std::move(header));
    const std::uint64_t size = PointFile3D::recordOffset(table.rowCount()) + PointFile3D::trailerSize;
    require(luCheckForDiskSpace(path, size) != 0, status::noTemporarySpace, path);

    Progress progress(callback);
    const bool done = forEachRow(table, progress, [&](int row) {
        if (const std::optional<PointRecord> point = pointOfRow(table, row, rule)) writer.add(*point);
    });
    if (!done) return status::cancelled;
    require(writer.header().pointCount > 0, status::noPoints, table.path());
    boundPlanClause(writer.header());
    writer.finish();
    return status::ok;
}

PointFileHeader describe(std::string clause, const char* description, const char* valueUnits, int valueKind) {
    return {.coordSys = std::move(clause),
            .description = textOf(description),
            .valueUnits = textOf(valueUnits),
            .valueKind = static_cast<std::uint8_t>(valueKind)};
}

}  // namespace

LuErrorCode luGetMappableTable3dPoints(const char* tablePath, char* pointFile, std::int32_t valueColumn,
                                       std::int32_t ignoreZero, const char* description, const char* valueUnits,
                                       std::int32_t valueKind, ProgressCallback progress) {
    return runOperation([&] {
        Table table = Table::open(tablePathOf(tablePath));
        return writePointFile(table, {valueFieldOf(table, valueColumn), ignoreZero != 0},
                              describe(clauseOf(systemOf(table)), description, valueUnits, valueKind), pointFile,
                              progress);
    });
}

LuErrorCode luGetUnmappableTable3dPoints(const char* tablePath, char* pointFile, const char* clause,
                                         std::int32_t xColumn, std::int32_t yColumn, std::int32_t valueColumn,
                                         std::int32_t ignoreZero, const char* description, const char* valueUnits,
                                         std::int32_t valueKind, ProgressCallback progress) {
    return runOperation([&] {
        Table table = Table::open(tablePathOf(tablePath));
        const int x = numericField(table, xColumn);
        const int y = numericField(table, yColumn);
        const std::string coordSys = textOf(clause);
        require(coordSys.size() <= gridfile::maxCoordSysLength && parseClause(coordSys), status::badCoordSys, coordSys);
        return writePointFile(table, {valueFieldOf(table, valueColumn), ignoreZero != 0, x, y},
                              describe(coordSys, description, valueUnits, valueKind), pointFile, progress);
    });
}

LuErrorCode luGetRowID3DPointFile(const char* tablePath, std::int32_t valueColumn, std::int32_t row,
                                  std::int32_t ignoreZero, std::int32_t* position) {
    return runOperation([&] {
        given(position) = 0;
        Table table = Table::open(tablePathOf(tablePath));
        const PointRule rule{valueFieldOf(table, valueColumn), ignoreZero != 0};
        int count = 0;
        for (int walked = 1; walked <= table.rowCount() && (walked <= row || count == 0); ++walked) {
            if (!table.fetch(walked) || !pointOfRow(table, walked, rule)) continue;
            ++count;
            if (walked == row) *position = count;
        }
        if (count == 0) return status::noPoints;
        return *position != 0 ? status::ok : status::plainRowWithoutPoint;
    });
}

LuErrorCode luCanTBXLOpenTable(const char* tablePath) {
    // A table without objects has no coordinate system, and is as welcome: its points may stand in two columns.
    return runOperation([&] { Table::open(tablePathOf(tablePath)).coordSys(); });
}

}  // namespace spatial

/*
 * Stores finished regions in one of two places: `RegionTable` writes each as a polygon in a new
 * table, and `AreaColumn` sets only its area in a column of the point table. Both take one `add`
 * for each vertex and then a single `finish`, so the same template can feed either. They differ
 * for a region without pieces: the first writes no row, the second sets an area of zero.
 * Coordinates arrive normalised and are scaled back to real ones here.
 */
#include "engines/tin/voronoi/region_tables.h"

#include "engines/geometry/clause_bounds.h"
#include "engines/tin/status.h"
#include "gridfile/input_guard.h"
#include "platform/named_column.h"
#include "spatial/source_table.h"
#include "spatial/vkSpatial.h"
#include "tables/copied_fields.h"

namespace tin {
namespace {

using gridfile::require;

constexpr RegionStyle plainOutline{
    .penWidth = 1, .penPattern = 2, .penColour = 0, .brushPattern = 1, .brushForeground = 0, .brushBackground = 0};
constexpr std::int32_t noColour = -1;

tabrix::TbxlObject styledRegion(const RegionStyle& asked) {
    // A style equal to a default one counts as not asked for and is replaced by the plain outline.
    const RegionStyle& style = asked == RegionStyle{} ? plainOutline : asked;
    // Turns -1 into 0xFFFFFFFF, which is why the comparison with `noColour` below uses the signed
    // value.
    const auto word = [](std::int32_t value) { return static_cast<std::uint32_t>(value); };
    tabrix::TbxlObject object;
    object.type = tabrix::TbxlObjectType::Region;
    object.region = {};
    object.region.pen = {static_cast<std::int16_t>(style.penWidth), word(style.penPattern), 0, word(style.penColour)};
    object.region.brush = {word(style.brushPattern), word(style.brushForeground), word(style.brushBackground),
                           style.brushBackground == noColour};
    return object;
}

/// Its texts are exchanged as they are stored, so that the copies lose no letter.
std::optional<tabrix::Table> openPointTable(const VoronoiSettings& settings, const std::string& sourceTable) {
    // These refusals must come before the new table is created. They do, because `pointTable_` is
    // declared, and so initialised, ahead of `writer_`.
    spatial::refuseToReplaceSource(settings.regionTablePath, sourceTable);
    gridfile::refuseToReplace(settings.regionTablePath, settings.pointTablePath);
    gridfile::refuseToReplace(settings.regionTablePath, settings.boundaryTablePath);
    if (settings.pointTablePath.empty()) return std::nullopt;
    tabrix::Table table = tabrix::Table::open(settings.pointTablePath);
    table.useOwnCharset();
    return table;
}

/// The column of that name. No name has the signs of a path.
int columnNamed(const tabrix::Table& table, const std::string& name) {
    const bool isName = !name.empty() && name.find_first_of("./\\") == std::string::npos;
    // Columns count from 1, so the field count is the number of the last one. "Area" is looked up
    // as a name, while "out/area" falls back to the last column.
    return isName ? table.fieldMeantBy(platform::columnNamed(name)) : table.fieldCount();
}

tabrix::ColumnUpdate areaColumnOf(const VoronoiSettings& settings) {
    const std::string& path = settings.pointTablePath;
    return {path, [&](const tabrix::Table& table) {
                // For areas, the setting for the region table's path may hold the name of a column
                // instead. The check below also stops a table without columns, for which the
                // number is 0.
                const int field = columnNamed(table, settings.regionTablePath);
                require(field > 0, status::wrongFileKind, path);
                require(tabrix::fieldTypeOf(table.fields()[field - 1]) == tabrix::FieldType::Float,
                        status::areaColumnNotFloat, path);
                return std::vector{field};
            }};
}

}  // namespace

// The order of the members matters: `layout` runs while `writer_` is being initialised and uses
// `header_` and `pointTable_`, so both must be declared before it. The header is kept by reference
// and must outlive the table.
RegionTable::RegionTable(const VoronoiSettings& settings, const TinFileHeader& header, const geometry::Box& reach)
    : header_(header),
      pointTable_(openPointTable(settings, header.sourceTable)),
      writer_(settings.regionTablePath, layout(reach)),
      object_(styledRegion(settings.style)) {}

tabrix::TableLayout RegionTable::layout(const geometry::Box& reach) {
    // A table holds nothing beyond its bounds, and regions reach farther than their points.
    const std::string clause = withBoundsAround(header_.coordSys, header_.realBox(reach));
    tabrix::TbxlCoordSys system;
    spatial::luCoordString2CoordStruct(clause.c_str(), &system);
    // `add` must give cells that match these columns: one row number here, or all cells of the
    // point's row below.
    if (!pointTable_) return {{tabrix::makeFieldInfo("RegionID", tabrix::FieldType::Integer)}, system};
    return {.fields = tabrix::fieldsForCopy(*pointTable_), .coordSys = system, .charset = pointTable_->charset()};
}

void RegionTable::add(const Region& region) {
    cells_.clear();
    if (pointTable_) {
        // Fetched before the test for pieces, so an unreadable row is an error even when its
        // vertex has no region.
        if (!pointTable_->fetch(region.row)) {
            const std::string row = "row " + std::to_string(region.row) + " of " + pointTable_->path();
            throw tabrix::TableError(tabrix::error::rowUnreadable, row);
        }
        const int fieldCount = pointTable_->fieldCount();
        for (int field = 1; field <= fieldCount; ++field) cells_.push_back(pointTable_->cell(field));
    } else {
        cells_.emplace_back(region.row);
    }
    if (region.pieces.empty()) return;

    const auto real = [&](geometry::Point2 place) {
        const auto [x, y] = header_.realPlace(place);
        return tabrix::TbxlPoint{x, y};
    };
    points_.clear();
    for (const geometry::Ring& piece : region.pieces) {
        for (const geometry::Point2 corner : piece) points_.push_back(real(corner));
        // Closes the ring by repeating its first corner, so 4 corners become 5 points. A piece
        // must not be empty.
        points_.push_back(real(piece.front()));
    }
    // A second pass, because sections point into `points_`, which may move while it grows. Pieces
    // of 4 and 3 corners give sections of 5 and 4 points, starting at 0 and 5.
    sections_.clear();
    const tabrix::TbxlPoint* start = points_.data();
    for (const geometry::Ring& piece : region.pieces) {
        sections_.push_back({static_cast<std::int32_t>(piece.size() + 1), start});
        start += sections_.back().pointCount;
    }
    object_.region.centre = real(region.site);
    object_.region.sectionCount = static_cast<std::int32_t>(sections_.size());
    // `object_` now points into `sections_` and `points_`, which the next `add` refills.
    object_.region.sections = sections_.data();
    writer_.add(cells_, &object_);
}

AreaColumn::AreaColumn(const VoronoiSettings& settings, const TinFileHeader& header)
    : squaredScale_(header.scale * header.scale), column_(areaColumnOf(settings)) {}

void AreaColumn::add(const Region& region) {
    double area = 0;
    for (const geometry::Ring& piece : region.pieces) area += geometry::clockwiseArea(piece);
    // Areas grow with the square of the scale: 0.02 at a scale of 100 is 200.
    column_.setValue(region.row, squaredScale_ * area);
}

}  // namespace tin

/*
 * Writes groups of points as rows of up to three map tables. The constructor opens a writer for
 * each table that the header asks for; from then on an empty optional means that the table isn't
 * wanted, and the header is no longer consulted. Every group then passes through `add`, which
 * works out its cells once for both the point and the region row. `finishInto` comes last and
 * hands over the tables that were opened.
 */
#include "engines/natneigh/aggregation/aggregation_tables.h"

#include <array>
#include <numbers>

#include "engines/natneigh/aggregation/deviational_ellipse.h"
#include "engines/natneigh/luNatNeigh.h"
#include "engines/natneigh/map_objects.h"
#include "spatial/inherited_metadata.h"
#include "spatial/source_table.h"
#include "spatial/vkSpatial.h"

namespace natneigh {
namespace {

namespace text = spatial::text;
using tabrix::TableLayout;

constexpr std::array<std::uint32_t, 6> circleColours{0x000000, 0xFF0000, 0x00FF00, 0x0000FF, 0x00FFFF, 0xFFFF00};
/// No circle, square or ellipse lies farther outside the points than so many aggregation distances.
constexpr double reachOfRegions = 3;

// The order must match the cells that `addEllipse` appends.
std::vector<tabrix::TbxlFieldInfo> ellipseFields() {
    return {namedField(text::SamplesField, tabrix::FieldType::Integer),
            namedField(text::YRotationField),
            namedField(text::XStdField),
            namedField(text::YStdField),
            namedField(text::XLengthField),
            namedField(text::YLengthField)};
}

}  // namespace

AggregationTables::AggregationTables(const std::string& baseName, const AggPointFileHeader& header)
    : squares_{header.bucketBox.low, header.aggregationDistance},
      hasSquareRegions_(header.technique == Technique::SquareCell),
      statistics_(header) {
    // This list sets the order of the statistics both in the fields and in the cells of each row,
    // so the two cannot drift apart.
    for (int statistic = 0; statistic < Statistic::Count; ++statistic) {
        if ((header.statistics & columnBit(statistic)) != 0) columns_.push_back(statistic);
    }
    // Regions and ellipses reach beyond the points, so their coordinate system must cover a wider
    // extent. Centroids lie among the points and need no margin.
    const auto system = [&](double margin) {
        return coordSysHolding(header.coordSys, widenedExtent(header.extent).grownBy(margin));
    };
    const auto begin = [&](std::optional<tabrix::RowWriter>& table, const char* ending, const TableLayout& layout) {
        // Checked before the writer is made, so that the source table is not replaced by its own
        // result.
        spatial::refuseToReplaceSource(baseName + ending, header.sourceTable);
        table.emplace(baseName + ending, layout);
    };
    const double margin = reachOfRegions * header.aggregationDistance;
    if (header.writePointTable == 1) {
        begin(points_, ".tab", {groupFields(text::XAggnField, text::YAggnField), system(0)});
    }
    if ((header.extraTables & ExtraTable::Regions) != 0) {
        begin(regions_, "AggRegion.tab", {groupFields(text::XCentreField, text::YCentreField), system(margin)});
    }
    if ((header.extraTables & ExtraTable::Ellipses) != 0) {
        begin(ellipses_, "Ellipse.tab", {ellipseFields(), system(margin)});
    }
}

std::vector<tabrix::TbxlFieldInfo> AggregationTables::groupFields(int xName, int yName) const {
    std::vector fields{namedField(xName), namedField(yName)};
    // Relies on the names of the statistics being numbered one after another from the minimum, in
    // the order of Statistic.
    for (const int statistic : columns_) fields.push_back(namedField(text::MinimumField + statistic));
    return fields;
}

void AggregationTables::add(const Cloud& cloud, Group group) {
    // Smaller groups have no ellipse, so that table may have fewer rows than the others.
    if (ellipses_ && group.size() >= DeviationalEllipse::leastMembers) addEllipse(cloud, group);
    // Spares the centroid and the statistics when neither table would take them.
    if (!points_ && !regions_) return;

    const Point2 centroid = centroidOf(cloud, group);
    // The centroid comes first, as in `groupFields`. The vector is a member so that its memory
    // serves the next group too.
    cells_ = {centroid.x, centroid.y};
    for (const int statistic : columns_)
        cells_.emplace_back(withoutFalseDigits(statistics_.of(cloud, group, statistic)));
    if (regions_) addRegion(centroid);
    if (points_) {
        const tabrix::TbxlObject point = pointObject(centroid);
        points_->add(cells_, &point);
    }
}

void AggregationTables::addRegion(Point2 centre) {
    const double side = squares_.side;
    if (hasSquareRegions_) {
        const Point2 corner = squares_.cornerOf(centre);
        // The corner is the lower left one. With (20, 30) and a side of 10 the others are (20,
        // 40), (30, 40) and (30, 30).
        const std::array square{corner, corner + Point2{0, side}, corner + Point2{side, side},
                                corner + Point2{side, 0}};
        regions_->add(cells_, PolygonObject(square, Box::around(square).centre(), Fill::None).get());
    } else {
        const tabrix::TbxlObject circle =
            circleObject(centre, side, circleColours[circleCount_++ % circleColours.size()]);
        regions_->add(cells_, &circle);
    }
}

void AggregationTables::addEllipse(const Cloud& cloud, Group group) {
    const DeviationalEllipse ellipse(cloud, group);
    const auto [x, y] = ellipse.deviations;
    // The rotation is in radians: a quarter turn of pi / 2 becomes 90.
    const double degrees = ellipse.rotation * 180 / std::numbers::pi;
    // The last two cells are whole axes: a deviation of 3 gives a length of 6.
    ellipses_->add({group.size(), degrees, x, y, 2 * x, 2 * y},
                   PolygonObject(ellipse.outline(), ellipse.centre, Fill::None).get());
}

void AggregationTables::finishInto(platform::FileSet& files, const std::string& metadataSource) {
    // Done while the writer still holds the table, before it is handed to `files`.
    if (points_) spatial::inheritMetadata(points_->table(), metadataSource);
    for (auto* writer : {&points_, &regions_, &ellipses_}) {
        if (*writer) (*writer)->finishInto(files);
    }
}

}  // namespace natneigh

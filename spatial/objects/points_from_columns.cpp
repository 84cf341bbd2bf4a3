#include <cmath>
#include <vector>

#include "spatial/grids/output_names.h"
#include "spatial/objects/table_input.h"
#include "spatial/operation.h"
#include "tables/copied_fields.h"
#include "tables/row_writer.h"

namespace spatial {
namespace {

using tabrix::Table;
using tabrix::TbxlObject;

/// Where the places of a table's rows stand.
struct PlaceColumns {
    int x;
    int y;

    std::optional<Point> placeIn(const Table& table) const {
        const std::optional<double> east = table.number(x);
        const std::optional<double> north = table.number(y);
        const bool isPlace = east && north && std::isfinite(*east) && std::isfinite(*north);
        return isPlace ? std::optional(Point{*east, *north}) : std::nullopt;
    }
};

/// The system of a clause, with room for all places: a plane has no bounds of its own.
TbxlCoordSys systemAround(const std::string& clause, const Extent& places) {
    const TbxlCoordSys system = systemOf(clause);
    const bool needsBounds = system.projectionId == tabrix::nonEarthProjection && !hasBounds(clause);
    return needsBounds ? systemOf(withBounds(clause, places.surroundings())) : system;
}

}  // namespace

LuErrorCode pointsFromColumns(const char* tablePath, const char* outputPath, const char* clause, std::int32_t xColumn,
                              std::int32_t yColumn, ProgressCallback callback) {
    return runOperation([&] {
        Table input = Table::open(tablePathOf(tablePath));
        const std::string output = tablePathOf(outputPath);
        refuseToReplace(output, input.path());
        const PlaceColumns columns{numericField(input, xColumn), numericField(input, yColumn)};

        Progress progress(callback);
        progress.setStage(0, 30);
        Extent extent;
        const auto include = [&](int /*row*/) {
            if (const std::optional<Point> place = columns.placeIn(input)) extent.include(*place);
        };
        if (!forEachRow(input, progress, include)) return status::cancelled;
        require(!extent.empty(), status::noPoints, input.path());

        input.useOwnCharset();
        tabrix::RowWriter writer(output, {.fields = tabrix::fieldsForCopy(input),
                                          .coordSys = systemAround(textOf(clause), extent),
                                          .charset = input.charset()});
        progress.setStage(30, 100);
        std::vector<tabrix::Cell> values;
        const auto copy = [&](int /*row*/) {
            values.clear();
            for (int field = 1; field <= input.fieldCount(); ++field) values.push_back(input.cell(field));
            const std::optional<Point> place = columns.placeIn(input);
            const TbxlObject point = place ? pointObject(*place) : TbxlObject();
            writer.add(values, place ? &point : nullptr);
        };
        if (!forEachRow(input, progress, copy)) return status::cancelled;
        writer.finish();
        return status::ok;
    });
}

}  // namespace spatial

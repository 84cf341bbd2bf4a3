#include "engines/analysis/region_table.h"

#include "platform/numbers.h"
#include "spatial/operation.h"
#include "spatial/region_scan.h"

namespace analysis {

std::string clauseOfTable(const tabrix::Table& table) {
    const std::optional<tabrix::TbxlCoordSys> system = table.coordSys();
    if (!system) throw tabrix::TableError(tabrix::error::noObjectStore, table.path());
    char clause[gridfile::coordSysBufferSize] = {};
    gridfile::throwIfFailed(spatial::CoordStruct2CoordString(&*system, clause), table.path());
    return clause;
}

RegionTable::RegionTable(const std::string& path, const std::string& clause)
    : table_(tabrix::Table::open(path)), source_(table_.coordSys()), holdsObjects_(source_.has_value()) {
    gridfile::require(spatial::luCoordString2CoordStruct(clause.c_str(), &system_) != 0, spatial::status::badCoordSys,
                      clause);
    if (source_ && tabrix::TbxlCompareCoordSys(&*source_, &system_, true)) source_.reset();
}

std::vector<geometry::Ring> RegionTable::readRings(int row) {
    std::vector<geometry::Ring> rings;
    if (!holdsObjects_ || !table_.fetch(row)) return rings;
    for (spatial::Ring& points : spatial::regionRings(table_.object())) {
        points.pop_back();
        if (source_) {
            const auto count = std::int32_t(points.size());
            gridfile::throwIfFailed(
                spatial::luReProjectPoints(&count, &points.front().x, nullptr, nullptr, &*source_, &system_),
                table_.path() + ", row " + std::to_string(row));
        }
        geometry::Ring& ring = rings.emplace_back();
        ring.reserve(points.size());
        for (const spatial::Point point : points) ring.push_back({point.x, point.y});
    }
    return rings;
}

double RegionTable::numberIn(int column) const {
    const std::optional<double> number = table_.number(column);
    if (number || tabrix::IsNumericKind(table_.value(column).kind)) return number.value_or(0);
    return platform::leadingReal(table_.text(column));
}

}  // namespace analysis

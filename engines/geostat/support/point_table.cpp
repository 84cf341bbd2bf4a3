/*
 * Reads a point file into separately allocated columns and hands them to the caller as a plain
 * table, which DeleteTable frees.
 */
#include "engines/geostat/support/point_table.h"

#include <memory>
#include <new>
#include <utility>

#include "engines/estimators/status.h"

namespace geostat {
namespace {

constexpr float missingValue = -999999;

// Allocates without throwing, so that a lack of memory is reported as the status for points.
template <class Number>
std::unique_ptr<Number[]> newColumn(std::size_t size) {
    std::unique_ptr<Number[]> column(new (std::nothrow) Number[size]);
    gridfile::require(column != nullptr, estimators::status::noMemoryForPoints);
    return column;
}

}  // namespace

gridfile::LuErrorCode ArrangeData(const char* pointFile, spatial::PointFileHeader* header, TTable* table) {
    return gridfile::guarded([&] {
        gridfile::require(pointFile && header && table, gridfile::status::outOfRange);
        const spatial::PointFileReader reader(pointFile);
        // The columns stay owned here until the whole file is read, so an exception on the way
        // frees them; only then does the table take them over.
        auto x = newColumn<double>(reader.size());
        auto y = newColumn<double>(reader.size());
        auto z = newColumn<float>(reader.size());
        std::size_t next = 0;
        reader.forEach([&](const spatial::PointRecord& point) {
            x[next] = point.x;
            y[next] = point.y;
            z[next++] = point.value;
        });
        *header = reader.header();
        *table = {x.release(), y.release(), z.release(), 0, nullptr, header->pointCount, missingValue, nullptr};
    });
}

// The pointers are set to null as they are freed, so a second call deletes nothing. `names` and
// `title` are left alone.
void DeleteTable(TTable* table) {
    if (!table) return;
    delete[] std::exchange(table->x, nullptr);
    delete[] std::exchange(table->y, nullptr);
    delete[] std::exchange(table->z, nullptr);
}

}  // namespace geostat

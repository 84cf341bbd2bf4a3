#pragma once

#include <cstdint>

#include "gridfile/format/status.h"
#include "platform/door.h"
#include "spatial/point_file.h"

namespace geostat LU_DOOR {

/// Points in memory, as they are handed between libraries.
struct TTable {
    double* x;
    double* y;
    float* z;
    std::int32_t reserved;
    char** names;  ///< a label for each point, or null
    std::int32_t count;
    float valueNull;  ///< marks a missing value
    char* title;      ///< may be null
};

/// Reads a point file into a table that `DeleteTable` frees. After a failure there is nothing to free:
/// status::cannotOpen, status::readFailed or status::wrongFileKind for the file, status::noMemoryForPoints for memory.
gridfile::LuErrorCode ArrangeData(const char* pointFile, spatial::PointFileHeader* header, TTable* table);

/// Frees x, y and z.
void DeleteTable(TTable* table);

/// `ArrangeData` for as long as the object lives. Throws its status.
class LoadedTable {
public:
    explicit LoadedTable(const char* pointFile) { gridfile::throwIfFailed(ArrangeData(pointFile, &header_, &table_)); }
    ~LoadedTable() { DeleteTable(&table_); }
    LoadedTable(const LoadedTable&) = delete;
    LoadedTable& operator=(const LoadedTable&) = delete;

    const spatial::PointFileHeader& header() const { return header_; }
    const TTable& table() const { return table_; }

private:
    spatial::PointFileHeader header_;
    TTable table_{};
};

}  // namespace geostat

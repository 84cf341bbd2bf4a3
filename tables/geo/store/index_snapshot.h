#pragma once

// The bytes of an .ID file. Its header:
//
//       0  "TBXLIDX1"
//       8  uint32 version, uint32 rows
//      16  uint64 generation of its .MAP
//      24  uint64 bytes of the .MAP that it covers, uint64 dead bytes among them
//      40  four uint32 counts: points, lines, regions, others
//      56  four int32, the extent
//     124  CRC-32 of the header before it and of the entries
//
// Then 32 bytes for each row, all zero for one without an object: uint64 offset of its record, four int32 bounds,
// uint32 payload bytes, uint8 type, three zeros.

#include <cstdint>
#include <optional>
#include <string>

#include "platform/file.h"
#include "tables/geo/store/object_index.h"

namespace tabrix::geo {

struct IndexSnapshot {
    ObjectIndex index;
    std::uint64_t coveredSize = mapHeaderSize;
};

/// Reads an .ID; nothing when it is missing, unreadable, damaged, of another .MAP, or covers more than that holds.
std::optional<IndexSnapshot> readIndexSnapshot(const std::string& path, std::uint64_t generation,
                                               std::uint64_t mapSize);

/// Writes an .ID and leaves the file complete, to be committed.
void writeIndexSnapshot(platform::NewFile& file, const ObjectIndex& index, std::uint64_t generation,
                        std::uint64_t mapSize);

}  // namespace tabrix::geo

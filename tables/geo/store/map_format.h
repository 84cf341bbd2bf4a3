#pragma once

// The bytes of a .MAP file. Its header:
//
//       0  "TBXLMAP1"
//       8  uint32 header size, uint32 version
//      16  uint64 generation: random, new for every new file
//      32  the coordinate system's record
//     508  CRC-32 of all before it
//
// Then records, each at a multiple of 8. A row's last record is the one that counts.
//
//       0  CRC-32 of the rest of the record
//       4  uint32 payload bytes, a multiple of 8
//       8  int32 row
//      12  uint8 object type, 0 when the row's object is deleted; three zeros
//      16  four int32, the object's bounds
//      32  the payload, padded with zeros

#include <cstdint>
#include <optional>

#include "platform/bytes.h"
#include "tables/geo/objects/map_object.h"
#include "tables/geo/store/crc32.h"
#include "tables/geo/systems/coordsys_record.h"

namespace tabrix::geo {

inline constexpr std::size_t mapHeaderSize = 512;
inline constexpr std::size_t recordHeadSize = 32;
inline constexpr std::size_t recordAlignment = 8;
/// The highest row that may have an object. The index has an entry for each row up to the last, so rows cost memory.
inline constexpr int highestObjectRow = 1 << 27;

struct MapHeader {
    std::uint64_t generation = 0;
    TbxlCoordSys system;
};

platform::Bytes encodeMapHeader(const MapHeader& header);
std::optional<MapHeader> decodeMapHeader(ByteSpan bytes);

struct RecordHead {
    std::uint32_t payloadSize = 0;
    std::int32_t row = 0;
    ObjectType type = ObjectType::None;
    IntRect bounds;
};

/// Appends the record of an object, or with one of type None the record of its deletion.
RecordHead appendRecord(platform::Bytes& bytes, const MapObject& object, int row);

/// Reads the head of a record; nothing when these bytes cannot begin one.
std::optional<RecordHead> decodeRecordHead(ByteSpan bytes);
/// Whether a whole record has the CRC that it claims.
bool isRecordIntact(ByteSpan record);
/// Reads the object of a record; false unless this is an intact record of that row.
bool decodeRecord(ByteSpan record, int row, MapObject& object);

}  // namespace tabrix::geo

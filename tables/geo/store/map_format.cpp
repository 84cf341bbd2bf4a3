/*
 * Encodes and decodes the header and the records of a .MAP. The header's coordinate system goes
 * through one template that both writes and reads it, while a record is appended with gaps for its
 * size and CRC that are filled in afterwards. Reading a record goes in stages: a plausible head,
 * then the CRC over the whole, then the payload. Replay of the log needs only the first two, and
 * reading a row's object takes all three.
 */
#include "tables/geo/store/map_format.h"

#include <limits>
#include <stdexcept>
#include <string_view>

#include "tables/geo/store/field_streams.h"
#include "tables/geo/store/object_payload.h"
#include "tables/geo/systems/coordsys_context.h"

namespace tabrix::geo {
namespace {

constexpr std::string_view magic = "TBXLMAP1";
constexpr std::uint32_t version = 1;
constexpr std::size_t systemOffset = 32;
constexpr std::size_t crcSize = 4;
constexpr std::size_t headerCrcOffset = mapHeaderSize - crcSize;
constexpr std::size_t payloadSizeOffset = 4;

template <class Stream, class... Array>
void arrayFields(Stream& stream, Array&... array) {
    const auto elements = [&](auto& values) {
        for (auto& value : values) stream(value);
    };
    (elements(array), ...);
}

// The order of these calls is the file's layout, without names or counts in the bytes, so moving,
// adding or resizing a field makes existing files unreadable.
template <class Stream, class System>
void systemFields(Stream& stream, System& system) {
    auto& params = system.params;
    auto& datum = params.datum;
    stream(system.projectionId);
    arrayFields(stream, system.unused);
    stream(datum.ellipsoid);
    arrayFields(stream, datum.marksBefore);
    stream(datum.nonEarthUnits);
    arrayFields(stream, datum.marksAfter, datum.shift, datum.rotation);
    stream(datum.scalePpm, datum.primeMeridian, datum.number);
    arrayFields(stream, datum.unused);
    stream(params.units, params.parameterCount);
    arrayFields(stream, params.unused, params.parameters, params.inverseAffine, params.affine);
    stream(params.affineFlags, params.affineUnits, params.supportMZ);
    arrayFields(stream, params.spare);
    rectFields(stream, system.bounds);
}

}  // namespace

platform::Bytes encodeMapHeader(const MapHeader& header) {
    platform::Bytes bytes;
    bytes.reserve(mapHeaderSize);
    FieldWriter writer(bytes);
    writer.run(magic, magic.size());
    writer(std::uint32_t{mapHeaderSize}, version, header.generation);
    bytes.resize(systemOffset);
    systemFields(writer, header.system);
    // The system's fields must end by here, which leaves them 476 bytes from offset 32: a longer
    // record would be cut off.
    bytes.resize(headerCrcOffset);
    writer(crc32(bytes));
    return bytes;
}

std::optional<MapHeader> decodeMapHeader(ByteSpan bytes) {
    // The length comes first, since the other two tests reach into the bytes up to 512.
    if (bytes.size() < mapHeaderSize || !std::ranges::equal(bytes.first(magic.size()), magic) ||
        crc32(bytes.first(headerCrcOffset)) != platform::get32(&bytes[headerCrcOffset])) {
        return std::nullopt;
    }
    MapHeader header;
    std::uint32_t size = 0;
    std::uint32_t fileVersion = 0;
    FieldReader(bytes.subspan(magic.size()))(size, fileVersion, header.generation);
    FieldReader reader(bytes.subspan(systemOffset));
    systemFields(reader, header.system);
    if (size != mapHeaderSize || fileVersion != version || !IsValidProjectionId(header.system.projectionId)) {
        return std::nullopt;
    }
    return header;
}

RecordHead appendRecord(platform::Bytes& bytes, const MapObject& object, int row) {
    const std::size_t start = bytes.size();
    const IntRect bounds = object.type == ObjectType::None ? IntRect{0, 0, 0, 0} : object.bounds;
    const std::uint32_t setBelow = 0;
    FieldWriter writer(bytes);
    writer(setBelow, setBelow, row, static_cast<std::uint32_t>(object.type));
    rectFields(writer, bounds);
    appendPayload(bytes, object);

    // Rounds up to a multiple of 8, so that the next record starts on one: a payload of 13 bytes
    // makes 45 with the head, then 48, and the head claims 16.
    const std::size_t size = (bytes.size() - start + recordAlignment - 1) / recordAlignment * recordAlignment;
    if (size > std::numeric_limits<std::uint32_t>::max()) throw std::length_error("object too large for a .MAP record");
    const RecordHead head{static_cast<std::uint32_t>(size - recordHeadSize), row, object.type, bounds};
    bytes.resize(start + size);
    platform::put32(&bytes[start + payloadSizeOffset], head.payloadSize);
    // Comes after the size is filled in, because the CRC covers it. It runs to the end of the
    // buffer, so this record must be the last one there.
    platform::put32(&bytes[start], crc32(ByteSpan(bytes).subspan(start + crcSize)));
    return head;
}

// A cheap test that replay can make at every eighth byte. Zeros fail it, as row 0 is too low.
// Whether the payload fits in the file is for the caller to check.
std::optional<RecordHead> decodeRecordHead(ByteSpan bytes) {
    RecordHead head;
    std::uint32_t crc = 0;
    std::uint32_t type = 0;
    FieldReader reader(bytes);
    reader(crc, head.payloadSize, head.row, type);
    rectFields(reader, head.bounds);
    if (!reader.good() || head.payloadSize % recordAlignment != 0 || head.row < 1 || head.row > highestObjectRow ||
        !isObjectType(type)) {
        return std::nullopt;
    }
    head.type = static_cast<ObjectType>(type);
    return head;
}

// The span must end where the record does, since the CRC takes in all of it.
bool isRecordIntact(ByteSpan record) {
    return record.size() >= recordHeadSize && platform::get32(record.data()) == crc32(record.subspan(crcSize));
}

bool decodeRecord(ByteSpan record, int row, MapObject& object) {
    const auto head = decodeRecordHead(record);
    if (!head || head->row != row || !isRecordIntact(record)) return false;
    InitObject(object, head->type);
    object.bounds = head->bounds;
    // If the payload proves unreadable, `object` has already been changed.
    return readPayload(record.subspan(recordHeadSize), object);
}

}  // namespace tabrix::geo

/*
 * Turns an object into the payload of its record and back. One set of layouts in `Layout` serves
 * both directions: the stream type decides whether a field is written or filled, and the overloads
 * of `nameFields`, `pointFields` and `partFields` cover what differs between the two. A collection
 * goes through `appendPayload` or `readPayload` again for each of its parts. A reader notes a
 * failure in its stream, and `readPayload` asks for it once at the end.
 */
#include "tables/geo/store/object_payload.h"

#include "tables/geo/store/field_streams.h"

namespace tabrix::geo {
namespace {

void nameFields(FieldWriter& stream, const StyleName& name) {
    stream(static_cast<std::uint8_t>(name.view().size()));
    stream.run(name.view(), name.view().size());
}

void nameFields(FieldReader& stream, StyleName& name) {
    std::uint8_t length = 0;
    stream(length);
    // The length comes from the file and must leave at least one byte of the array free behind the
    // name.
    stream.require(length < name.bytes.size());
    const ByteSpan bytes = stream.take(length);
    if (stream.good()) std::ranges::copy(bytes, name.bytes.begin());
}

/// The point count of each section, then all points.
void pointFields(FieldWriter& stream, const MapObject& object, std::size_t sectionCount) {
    for (std::size_t i = 0; i < sectionCount; ++i) stream(static_cast<std::uint32_t>(object.section(i).size()));
    stream.run(object.points, object.points.size());
}

// Reads the point counts into `sectionEnds` and turns them into running ends in place: counts 4, 3
// and 5 become 4, 7 and 12, and 12 points follow. An empty section is refused, and so is an object
// without sections, whose total stays 0.
void pointFields(FieldReader& stream, MapObject& object, std::size_t sectionCount) {
    stream.run(object.sectionEnds, sectionCount);
    std::size_t total = 0;
    for (std::uint32_t& end : object.sectionEnds) {
        stream.require(end > 0);
        total += end;
        end = static_cast<std::uint32_t>(total);
    }
    stream.require(total > 0);
    stream.run(object.points, total);
}

void partFields(FieldWriter& stream, const MapObject& collection) {
    platform::Bytes payload;
    // The order must be that of the types in the reader, since a part is known only by its place.
    // Each part is built aside because its length goes before it; an absent one leaves the buffer
    // empty and is written as length 0.
    for (const MapObject* part : {HasRegionPart(collection), HasLinePart(collection), HasPointPart(collection)}) {
        payload.clear();
        if (part) appendPayload(payload, *part);
        stream(static_cast<std::uint32_t>(payload.size()));
        stream.run(payload, payload.size());
    }
}

void partFields(FieldReader& stream, MapObject& collection) {
    // The types come from this list and not from the payload. None of them is a collection, so
    // reading goes no more than one level deep.
    for (const ObjectType type : {ObjectType::Region, ObjectType::Polyline, ObjectType::Multipoint}) {
        std::uint32_t length = 0;
        stream(length);
        if (length == 0) continue;
        MapObject& part = collection.parts.emplace_back();
        part.type = type;
        stream.require(readPayload(stream.take(length), part));
        // A part's box is not in the payload, so it is made from the points.
        part.bounds = boxOf(part.points);
    }
}

/// The layouts, for a writer with a const object or for a reader.
template <class Stream, class Object>
class Layout {
public:
    Layout(Stream& stream, Object& object) : stream_(stream), object_(object) {}

    // The type itself is not part of the payload: it must be set before, and it alone picks the
    // layout.
    void fields() {
        switch (object_.type) {
            case ObjectType::None: return;
            case ObjectType::Point: return point();
            case ObjectType::Line: return line();
            case ObjectType::Arc: return arc();
            case ObjectType::Polyline: return polyline();
            case ObjectType::Region: return region();
            case ObjectType::Text: return text();
            case ObjectType::Rectangle:
            case ObjectType::RoundedRectangle:
            case ObjectType::Ellipse:
            case ObjectType::Frame: return box();
            case ObjectType::Multipoint: return multipoint();
            case ObjectType::Collection: return partFields(stream_, object_);
        }
    }

private:
    void point() {
        stream_(object_.first);
        symbol();
    }

    void line() {
        stream_(object_.first, object_.second);
        pen();
    }

    void arc() {
        rectFields(stream_, object_.frame);
        stream_(object_.startTenths, object_.endTenths);
        pen();
    }

    void polyline() {
        stream_.flag(object_.smooth);
        stream_(object_.centre);
        pen();
        sections();
    }

    void region() {
        stream_(object_.centre);
        pen();
        brush();
        sections();
    }

    void text() {
        rectFields(stream_, object_.frame);
        // A text keeps its rotation in `startTenths`, which an arc uses for an angle, and the end
        // of its label line in `second`.
        stream_(object_.textFlags, object_.startTenths, object_.second);
        pen();
        auto& font = object_.font;
        stream_(font.styleBits, font.styleBit8, font.styleBit9, font.styleBit10);
        nameFields(stream_, font.name);
        stream_(font.size, font.foreground, font.background, font.hasBackground);
        // Written, this is the true length; read, the next line replaces it with the one from the
        // payload. `sections` treats its count in the same way.
        auto length = static_cast<std::uint32_t>(object_.text.size());
        stream_(length);
        stream_.run(object_.text, length);
    }

    void box() {
        rectFields(stream_, object_.frame);
        // Only a rounded rectangle has this field, where `first` holds the width and height of its
        // corners and not a position.
        if (object_.type == ObjectType::RoundedRectangle) stream_(object_.first);
        pen();
        brush();
    }

    void multipoint() {
        stream_(object_.centre);
        symbol();
        // All points form a single section, so exactly one count stands before them.
        pointFields(stream_, object_, 1);
    }

    void sections() {
        auto count = static_cast<std::uint32_t>(object_.sectionCount());
        stream_(count);
        pointFields(stream_, object_, count);
    }

    void pen() {
        auto& pen = object_.pen;
        stream_(pen.width, pen.pattern, pen.thirdWord, pen.colour);
    }

    void brush() {
        auto& brush = object_.brush;
        stream_(brush.pattern, brush.foreground, brush.background, brush.transparent);
    }

    void symbol() {
        auto& symbol = object_.symbol;
        stream_(symbol.kind, symbol.shape, symbol.colour, symbol.size);
        // The kind is read first and decides what follows: nothing more for a vector symbol, name
        // and bits for a bitmap, name, bits and rotation for a font. Any other kind is refused.
        if (symbol.kind == SymbolKind::Vector) return;
        nameFields(stream_, symbol.name);
        if (symbol.kind == SymbolKind::Bitmap) return stream_(symbol.bitmapBits);
        stream_.require(symbol.kind == SymbolKind::Font);
        stream_(symbol.fontBits, symbol.rotationTenths);
        stream_.flag(symbol.fontBit8);
    }

    Stream& stream_;
    Object& object_;
};

}  // namespace

void appendPayload(platform::Bytes& bytes, const MapObject& object) {
    FieldWriter writer(bytes);
    Layout(writer, object).fields();
}

// When this gives false, the object may already be partly filled.
bool readPayload(ByteSpan payload, MapObject& object) {
    FieldReader reader(payload);
    Layout(reader, object).fields();
    return reader.good();
}

}  // namespace tabrix::geo

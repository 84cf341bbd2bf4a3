/*
 * Writes a map object into an interface record, converting its grid coordinates through a
 * GridPassage. ObjectToTbxl clears the record, makes room in the buffers, and lets RecordFiller
 * choose the record member by object type. Points, sections and text go into the buffers and the
 * record only points at them, so it is good only while those buffers stay unchanged. A failed
 * conversion at any step ends the filling and leaves an empty record.
 */
#include "tables/geo/objects/grid_passage.h"
#include "tables/geo/objects/object_exchange.h"
#include "tables/geo/objects/object_shapes.h"
#include "tables/geo/objects/record_sections.h"
#include "tables/geo/objects/style_records.h"

namespace tabrix::geo {
namespace {

/// Fills cleared records. The parts of a collection follow each other in the buffers, which have room for all.
class RecordFiller {
public:
    // Raw pointers into the buffers are taken here, so ReservePointBuffers must have made room
    // before, and the vectors must not be resized while the filler is in use.
    RecordFiller(const GridPassage& passage, ObjectBuffers& buffers)
        : passage_(passage),
          text_(buffers.text),
          nextPoint_(buffers.points.data()),
          nextSection_(buffers.sections.data()) {}

    bool fill(const MapObject& object, TbxlObject& record) {
        using Code = TbxlObjectType;
        // Sets the type before the member is filled, so a failure leaves a half-filled record that
        // the caller has to clear.
        const auto as = [&](Code code) -> TbxlObject& {
            record.type = code;
            return record;
        };
        switch (object.type) {
            case ObjectType::None: as(Code::None); return true;
            case ObjectType::Point:
                // The kind of symbol decides the type: symbolToTbxl fills the symbol and returns
                // the code for it.
                as(symbolToTbxl(object.symbol, record.point.symbol));
                return passage_.out(object.first, record.point.position);
            case ObjectType::Line: return line(object, as(Code::Line).line);
            case ObjectType::Arc: return arc(object, as(Code::Arc).arc);
            case ObjectType::Polyline:
                // Any count other than one, zero included, goes out with a section list.
                if (object.sectionCount() == 1) return polyline(object, as(Code::Polyline).polyline);
                return multiPolyline(object, as(Code::MultiPolyline).multiPolyline);
            case ObjectType::Region: return region(object, as(Code::Region).region);
            case ObjectType::Text: return text(object, as(Code::Text).text);
            case ObjectType::Rectangle: return box(object, as(Code::Rectangle).rectangle);
            case ObjectType::Ellipse: return box(object, as(Code::Ellipse).rectangle);
            case ObjectType::RoundedRectangle: return rounded(object, as(Code::RoundedRectangle).roundedRectangle);
            case ObjectType::Multipoint: return multipoint(object, as(Code::Multipoint).multipoint);
            case ObjectType::Collection: return collection(object, as(Code::Collection).collection);
            default: return false;
        }
    }

private:
    bool line(const MapObject& object, TbxlLineObject& record) const {
        record.pen = exchangePen(object.pen);
        return passage_.out(object.first, record.start) && passage_.out(object.second, record.end);
    }

    bool arc(const MapObject& object, TbxlArcObject& record) const {
        // The mirror test reads the ellipse just written, so the conversion must come first; if
        // either fails, there is no mirror and the arc is refused. Where an axis flips, the angles
        // must flip with it, or the arc would cover the wrong part of the ellipse.
        const auto mirror =
            passage_.out(object.frame, record.ellipse) ? passage_.mirrorAt(record.ellipse) : std::nullopt;
        if (!mirror) return false;
        std::int16_t start = object.startTenths;
        std::int16_t end = object.endTenths;
        NormalizeArcAngles(start, end, mirror->x, mirror->y);
        record.startAngle = start / 10.0;
        record.endAngle = end / 10.0;
        record.pen = exchangePen(object.pen);
        return true;
    }

    bool polyline(const MapObject& object, TbxlPolylineObject& record) {
        record.flags = object.smooth ? smoothPolylineFlag : 0;
        record.pen = exchangePen(object.pen);
        return points(object, record);
    }

    bool multiPolyline(const MapObject& object, TbxlMultiPolylineObject& record) {
        record.flags = object.smooth ? smoothPolylineFlag : 0;
        return sections(object, record);
    }

    bool region(const MapObject& object, TbxlRegionObject& record) {
        record.brush = exchangeBrush(object.brush);
        return sections(object, record);
    }

    bool multipoint(const MapObject& object, TbxlMultipointObject& record) {
        record.symbolCode = symbolToTbxl(object.symbol, record.symbol);
        return passage_.out(object.centre, record.centre) && points(object, record);
    }

    bool text(const MapObject& object, TbxlTextObject& record) {
        // Copied so that the record's pointer refers to the buffer and does not depend on the
        // object's lifetime.
        text_ = object.text;
        record.text = text_.c_str();
        // The object keeps these flags one bit higher than the record does, and its bit 0 is not
        // passed on.
        record.flags = object.textFlags >> 1;
        record.rotation = object.startTenths / 10.0;
        fontToTbxl(object.font, record.font);
        if (object.hasLabelLine()) record.labelLinePen = exchangePen(object.pen);
        return passage_.out(GetTextFrameBounds(object), record.frame) &&
               passage_.out(object.second, record.labelLineEnd);
    }

    template <class Record>
    bool box(const MapObject& object, Record& record) const {
        record.pen = exchangePen(object.pen);
        record.brush = exchangeBrush(object.brush);
        return passage_.out(object.frame, record.rect);
    }

    /// The corner keeps its share of the rectangle.
    bool rounded(const MapObject& object, TbxlRoundedRectObject& record) const {
        // The corner sizes below are scaled by the converted rectangle, so it must be filled
        // first.
        if (!box(object, record)) return false;
        const auto size = [](double steps, double side, double firstStep, double lastStep) {
            // With 200 steps on a frame 1000 steps wide and a converted width of 50, the corner is
            // 10 wide. A frame without extent gives 0 instead of a division by zero.
            return lastStep > firstStep ? steps * side / (lastStep - firstStep) : 0;
        };
        const IntRect& frame = object.frame;
        record.cornerWidth = size(object.first.x, record.rect.xMax - record.rect.xMin, frame.xMin, frame.xMax);
        record.cornerHeight = size(object.first.y, record.rect.yMax - record.rect.yMin, frame.yMin, frame.yMax);
        return true;
    }

    bool collection(const MapObject& object, TbxlCollectionObject& record) {
        const MapObject* areas = HasRegionPart(object);
        const MapObject* lines = HasLinePart(object);
        const MapObject* spots = HasPointPart(object);
        // A part that is absent leaves its member zero, which is how a reader tells that it is
        // missing. Each part moves the buffer positions on, so the next one is written behind it.
        return (!areas || region(*areas, record.region)) && (!lines || multiPolyline(*lines, record.polyline)) &&
               (!spots || multipoint(*spots, record.multipoint));
    }

    /// All points of an object as one run.
    template <class Record>
    bool points(const MapObject& object, Record& record) {
        record.pointCount = static_cast<std::int32_t>(object.points.size());
        record.points = nextPoint_;
        if (!passage_.out(object.points, nextPoint_)) return false;
        // Moves on only after success, past the run just written.
        nextPoint_ += object.points.size();
        return true;
    }

    template <class Record>
    bool sections(const MapObject& object, Record& record) {
        // Serves as a cursor: points() sets it to the start of the converted run, and each section
        // then takes its share. Sections of 3 and 4 points start at offsets 0 and 3. This relies
        // on the sections being visited in the order in which their points are stored.
        TbxlSection all{};
        if (!points(object, all)) return false;
        record.pen = exchangePen(object.pen);
        record.sectionCount = static_cast<std::int32_t>(object.sectionCount());
        record.sections = nextSection_;
        ForEachObjectSection(object, [&](std::span<const IntPoint> section) {
            *nextSection_++ = {static_cast<std::int32_t>(section.size()), all.points};
            all.points += section.size();
            return true;
        });
        return passage_.out(object.centre, record.centre);
    }

    const GridPassage& passage_;
    std::string& text_;
    TbxlPoint* nextPoint_;
    TbxlSection* nextSection_;
};

}  // namespace

ObjectBuffers& sharedObjectBuffers() {
    // One set for all callers, so filling another record from it overwrites what an earlier one
    // points to.
    static ObjectBuffers buffers;
    return buffers;
}

bool ReservePointBuffers(ObjectBuffers& buffers, std::size_t pointCount, std::size_t sectionCount) {
    if (objectBlockSize(pointCount, sectionCount) > largestObjectBlock) return false;
    // The buffers grow but never shrink. Growing may move their contents, which leaves pointers in
    // earlier records dangling.
    if (buffers.points.size() < pointCount) buffers.points.resize(pointCount);
    if (buffers.sections.size() < sectionCount) buffers.sections.resize(sectionCount);
    return true;
}

bool ObjectToTbxl(const MapObject& object, TbxlObject& record, const CoordSysContext& store,
                  const CoordSysContext* working, ObjectBuffers& buffers) {
    record = {};
    // The counts must cover all parts of a collection, because the filler writes without checking
    // for room.
    if (!ReservePointBuffers(buffers, countObjectPoints(object), countObjectSections(object))) return false;
    const GridPassage passage(store, working);
    if (RecordFiller(passage, buffers).fill(object, record)) return true;
    record = {};
    return false;
}

}  // namespace tabrix::geo

/*
 * Turns a record of the interface into a MapObject on the store's grid. ObjectFromTbxl picks a
 * builder function by the record's type; that function resets the object, takes over the styles,
 * sends the coordinates through the GridPassage and completes the result. The first step that
 * fails ends the work with false and may leave the object partly filled, so it should be used only
 * after true. A collection runs a second builder over the same passage for its parts.
 */
#include <algorithm>
#include <cstdlib>
#include <limits>

#include "tables/geo/objects/grid_passage.h"
#include "tables/geo/objects/object_exchange.h"
#include "tables/geo/objects/object_shapes.h"
#include "tables/geo/objects/record_sections.h"
#include "tables/geo/objects/style_records.h"

namespace tabrix::geo {
namespace {

constexpr std::size_t longestText = 32767;

/// Builds one object. Each function starts it anew and leaves it complete.
class ObjectBuilder {
public:
    // Both are kept by reference and have to outlive the builder.
    ObjectBuilder(MapObject& object, const GridPassage& passage) : object_(object), passage_(passage) {}

    bool point(const TbxlPointObject& record, TbxlObjectType code) {
        InitObject(object_, ObjectType::Point);
        return symbol(record.symbol, code) && passage_.in(record.position, object_.first) && complete();
    }

    bool line(const TbxlLineObject& record) {
        InitObject(object_, ObjectType::Line);
        object_.pen = exchangePen(record.pen);
        return passage_.in(record.start, object_.first) && passage_.in(record.end, object_.second) && complete();
    }

    bool arc(const TbxlArcObject& record) {
        InitObject(object_, ObjectType::Arc);
        // A reversed axis changes where the angles point, so the mirror has to be known before
        // they are normalized. Without a result for the ellipse's middles there is no arc.
        const auto mirror = passage_.mirrorAt(record.ellipse);
        if (!mirror) return false;
        object_.startTenths = tenthsOfDegrees(record.startAngle);
        object_.endTenths = tenthsOfDegrees(record.endAngle);
        // Changes both angles in place, and has to come before complete(), which works out the
        // arc's quadrants from them.
        NormalizeArcAngles(object_.startTenths, object_.endTenths, mirror->x, mirror->y);
        object_.pen = exchangePen(record.pen);
        return passage_.in(record.ellipse, object_.frame) && complete();
    }

    bool polyline(const TbxlSection* sections, std::int32_t sectionCount, std::int32_t flags, const TbxlPen& pen) {
        InitObject(object_, ObjectType::Polyline);
        object_.smooth = (flags & smoothPolylineFlag) != 0;
        object_.pen = exchangePen(pen);
        return append(sections, sectionCount) && complete();
    }

    bool region(const TbxlRegionObject& record) {
        InitObject(object_, ObjectType::Region);
        object_.pen = exchangePen(record.pen);
        object_.brush = exchangeBrush(record.brush);
        if (!append(record.sections, record.sectionCount)) return false;
        // A centre that doesn't convert is no failure: the result only tells CompleteObject to
        // compute one. The argument is evaluated before the call, so the centre is already in
        // place when it is checked against the bounds.
        CompleteObject(object_, passage_.in(record.centre, object_.centre));
        return true;
    }

    bool multipoint(const TbxlMultipointObject& record) {
        InitObject(object_, ObjectType::Multipoint);
        // The points become a single section, which lets append() check and convert them like any
        // other.
        const TbxlSection section{record.pointCount, record.points};
        return symbol(record.symbol, record.symbolCode) && append(&section, 1) && complete();
    }

    bool text(const TbxlTextObject& record) {
        InitObject(object_, ObjectType::Text);
        if (!record.text || !passage_.in(record.frame, object_.frame)) return false;
        object_.text = NormalizeObjectText(record.text);
        // The flags move up by one bit, and what exceeds a byte is dropped. A record flag of 16
        // becomes 32, the value from which hasLabelLine() is true, so the flags must be set before
        // that question is asked.
        object_.textFlags = static_cast<std::uint8_t>(static_cast<std::uint32_t>(record.flags) << 1);
        object_.startTenths = tenthsOfDegrees(record.rotation);
        object_.font = fontFromTbxl(record.font);
        // Without a label line the end point rests at the middle of the frame; with one it is
        // overwritten below.
        object_.second = GetRectCenter(object_.frame);
        if (object_.hasLabelLine()) {
            object_.pen = exchangePen(record.labelLinePen);
            if (!passage_.in(record.labelLineEnd, object_.second)) return false;
        }
        // The limit applies after normalizing, which can shorten the text, since a backslash-n
        // pair becomes one byte.
        return object_.text.size() <= longestText && complete();
    }

    bool box(ObjectType type, const TbxlRect& rect, const TbxlPen& pen, const TbxlBrush& brush) {
        InitObject(object_, type);
        object_.pen = exchangePen(pen);
        object_.brush = exchangeBrush(brush);
        return passage_.in(rect, object_.frame) && complete();
    }

    bool roundedRectangle(const TbxlRoundedRectObject& record) {
        // box() has already completed the object here. That does no harm, as the bounds of a
        // rounded rectangle depend on its frame alone and not on the corner.
        if (!box(ObjectType::RoundedRectangle, record.rect, record.pen, record.brush)) return false;
        // The corner is measured as a share of the rectangle: at the origin, which may lie far outside the grid or the
        // projection, it could not be converted.
        const IntRect& frame = object_.frame;
        // A corner of 5 on a side of 50 is a tenth, so a frame 2000 steps wide gets 200.
        object_.first = {cornerSteps(record.cornerWidth, record.rect.xMax - record.rect.xMin, frame.xMin, frame.xMax),
                         cornerSteps(record.cornerHeight, record.rect.yMax - record.rect.yMin, frame.yMin, frame.yMax)};
        return true;
    }

    bool collection(const TbxlCollectionObject& record) {
        InitObject(object_, ObjectType::Collection);
        MapObject part;
        ObjectBuilder builder(part, passage_);
        // SetCollectionPart stores a copy, so the same `part` can be built anew for the next kind.
        const auto keep = [&](bool built) { return built && SetCollectionPart(object_, part); };
        const TbxlMultiPolylineObject& lines = record.polyline;
        // A null section pointer means that the region or polyline is absent, while a multipoint
        // is absent when its count is zero. Absent parts are skipped, but a part that is present
        // and fails makes the whole collection fail.
        if (record.region.sections && !keep(builder.region(record.region))) return false;
        // The flags are passed as 0, so a polyline inside a collection is not smooth.
        if (lines.sections && !keep(builder.polyline(lines.sections, lines.sectionCount, 0, lines.pen))) return false;
        if (record.multipoint.pointCount != 0 && !keep(builder.multipoint(record.multipoint))) return false;
        // Comes last because the bounds are gathered from the parts. A collection without parts is
        // accepted.
        return complete();
    }

private:
    static std::int32_t cornerSteps(double corner, double side, double firstStep, double lastStep) {
        const double steps = std::round(std::abs(corner / side) * (lastStep - firstStep));
        constexpr double most = std::numeric_limits<std::int32_t>::max();
        // A rectangle without width gives NaN, as 0 / 0 or as infinity times zero steps, and gets
        // no corner. Too large a value is cut to the largest int, since converting it directly
        // would be undefined.
        return std::isnan(steps) ? 0 : static_cast<std::int32_t>(std::min(steps, most));
    }

    bool symbol(const TbxlSymbol& record, TbxlObjectType code) {
        const auto style = symbolFromTbxl(record, code);
        if (style) object_.symbol = *style;
        return style.has_value();
    }

    bool append(const TbxlSection* sections, std::int32_t sectionCount) {
        const auto checked = checkedSections(sections, sectionCount);
        if (!checked) return false;
        std::vector<IntPoint>& points = object_.points;
        for (const TbxlSection& section : *checked) {
            // An index and not a pointer, because resize() may move the points.
            const std::size_t first = points.size();
            points.resize(first + section.pointCount);
            if (!passage_.in(section.span(), &points[first])) return false;
            // Compares grid points after conversion, so ends that differ slightly in the record
            // but fall on the same step count as closed too.
            const bool closed = section.pointCount > 1 && points.back() == points[first];
            // Rings are kept without their closing point: a square given as five points is stored
            // as four. A closed polyline keeps its last point, which its final edge needs.
            if (closed && object_.type == ObjectType::Region) points.pop_back();
            // Recorded after the closing point is dropped, or the section would reach one point
            // too far.
            object_.sectionEnds.push_back(static_cast<std::uint32_t>(points.size()));
        }
        return true;
    }

    bool complete() {
        CompleteObject(object_);
        return true;
    }

    MapObject& object_;
    const GridPassage& passage_;
};

}  // namespace

bool ObjectFromTbxl(const TbxlObject& record, MapObject& object, const CoordSysContext* working,
                    const CoordSysContext& store) {
    const GridPassage passage(store, working);
    ObjectBuilder build(object, passage);
    switch (record.type) {
        case TbxlObjectType::Empty:
        // Both codes succeed and give an object of type None.
        case TbxlObjectType::None: ResetObjectType(object); return true;
        case TbxlObjectType::Point:
        case TbxlObjectType::FontPoint:
        case TbxlObjectType::BitmapPoint: return build.point(record.point, record.type);
        case TbxlObjectType::Line: return build.line(record.line);
        case TbxlObjectType::Arc: return build.arc(record.arc);
        case TbxlObjectType::Polyline: {
            // A single polyline is wrapped as one section, so both polyline records share one
            // path.
            const TbxlSection section{record.polyline.pointCount, record.polyline.points};
            return build.polyline(&section, 1, record.polyline.flags, record.polyline.pen);
        }
        case TbxlObjectType::MultiPolyline: {
            const TbxlMultiPolylineObject& lines = record.multiPolyline;
            return build.polyline(lines.sections, lines.sectionCount, lines.flags, lines.pen);
        }
        case TbxlObjectType::Region: return build.region(record.region);
        case TbxlObjectType::Text: return build.text(record.text);
        case TbxlObjectType::Rectangle:
        case TbxlObjectType::Ellipse: {
            const ObjectType type =
                record.type == TbxlObjectType::Ellipse ? ObjectType::Ellipse : ObjectType::Rectangle;
            // Rectangles and ellipses arrive in the same record member; only the type differs.
            return build.box(type, record.rectangle.rect, record.rectangle.pen, record.rectangle.brush);
        }
        case TbxlObjectType::RoundedRectangle: return build.roundedRectangle(record.roundedRectangle);
        case TbxlObjectType::Multipoint: return build.multipoint(record.multipoint);
        case TbxlObjectType::Collection: return build.collection(record.collection);
    }
    // Reached for a code that matches no case; the object is then left as it was.
    return false;
}

}  // namespace tabrix::geo

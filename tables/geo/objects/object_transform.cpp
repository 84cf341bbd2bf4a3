#include "tables/geo/objects/object_transform.h"

#include <algorithm>

#include "tables/geo/objects/record_sections.h"
#include "tables/geo/systems/coord_transform.h"

namespace tabrix::geo {
namespace {

using Run = std::span<const TbxlPoint>;

/// The runs of vertices of a record, in the order in which they leave the library. Those that cannot be followed are
/// left out; such a record fails later.
std::vector<Run> vertexRuns(const TbxlObject& record) {
    std::vector<Run> runs;
    const auto addSections = [&](const TbxlSection* sections, std::int32_t count) {
        const auto checked = checkedSections(sections, count);
        if (!checked) return;
        for (const TbxlSection& section : *checked) runs.push_back(section.span());
    };
    const auto addPoints = [&](TbxlSection section) { addSections(&section, 1); };

    switch (record.type) {
        case TbxlObjectType::Point:
        case TbxlObjectType::FontPoint:
        case TbxlObjectType::BitmapPoint: addPoints({1, &record.point.position}); break;
        case TbxlObjectType::Line:
            addPoints({1, &record.line.start});
            addPoints({1, &record.line.end});
            break;
        case TbxlObjectType::Polyline: addPoints({record.polyline.pointCount, record.polyline.points}); break;
        case TbxlObjectType::MultiPolyline:
            addSections(record.multiPolyline.sections, record.multiPolyline.sectionCount);
            break;
        case TbxlObjectType::Region: addSections(record.region.sections, record.region.sectionCount); break;
        case TbxlObjectType::Multipoint: addPoints({record.multipoint.pointCount, record.multipoint.points}); break;
        case TbxlObjectType::Collection: {
            const auto& [spots, lines, areas] = record.collection;
            addSections(areas.sections, areas.sectionCount);
            addSections(lines.sections, lines.sectionCount);
            addPoints({spots.pointCount, spots.points});
            break;
        }
        default: break;
    }
    return runs;
}

/// The points that a record has in place of vertices.
std::vector<TbxlPoint> framePoints(const TbxlObject& record) {
    const auto corners = [](const TbxlRect& rect) {
        return std::vector<TbxlPoint>{{rect.xMin, rect.yMin}, {rect.xMax, rect.yMax}};
    };
    switch (record.type) {
        case TbxlObjectType::Arc: return corners(record.arc.ellipse);
        case TbxlObjectType::Rectangle:
        case TbxlObjectType::Ellipse: return corners(record.rectangle.rect);
        case TbxlObjectType::RoundedRectangle: return corners(record.roundedRectangle.rect);
        case TbxlObjectType::Text: {
            std::vector<TbxlPoint> points = corners(record.text.frame);
            if (record.text.flags & labelLineFlags) points.push_back(record.text.labelLineEnd);
            return points;
        }
        default: return {};
    }
}

/// The same system with a grid that just covers the points, as fine as doubles allow.
CoordSysContext fittedTo(Run points, CoordSysContext context) {
    if (points.empty()) return context;
    const auto [west, east] = std::ranges::minmax(points, {}, &TbxlPoint::x);
    const auto [south, north] = std::ranges::minmax(points, {}, &TbxlPoint::y);
    const double reach = std::max(east.x - west.x, north.y - south.y);
    // A power of two leaves round coordinates on the grid.
    constexpr int gridBits = 30;
    context.grid = {{west.x, south.y}, std::isnormal(reach) ? std::ldexp(1.0, gridBits - std::ilogb(reach) - 1) : 1.0};
    return context;
}

}  // namespace

bool transformObject(const TbxlObject& in, const CoordSysContext& from, TbxlObject& out, const CoordSysContext& to,
                     ObjectBuffers& buffers) {
    std::vector<TbxlPoint> vertices;
    std::vector<std::size_t> runStarts;
    for (const Run run : vertexRuns(in)) {
        runStarts.push_back(vertices.size());
        vertices.insert(vertices.end(), run.begin(), run.end());
    }

    // The way over a grid settles the record's form, its styles, centres and frames.
    const CoordSysContext fitted = vertices.empty() ? fittedTo(framePoints(in), from) : fittedTo(vertices, from);
    const CoordTransform transform(from, to);
    MapObject object;
    if (!ObjectFromTbxl(in, object, nullptr, fitted) || transform.convert(vertices) != vertices.size() ||
        !ObjectToTbxl(object, out, fitted, transform.isIdentity() ? nullptr : &to, buffers)) {
        return false;
    }

    // The vertices then give way to the unrounded ones. A ring may have lost its closing point.
    auto start = runStarts.begin();
    for (const Run run : vertexRuns(out)) {
        std::copy_n(&vertices[*start++], run.size(), const_cast<TbxlPoint*>(run.data()));
    }
    return true;
}

}  // namespace tabrix::geo

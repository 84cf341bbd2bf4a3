#pragma once

// The records in which geometry and its styles cross the library's door.
//
//     TbxlObject object;                     // all zero
//     object.type = TbxlObjectType::Point;
//     object.point = {{x, y}, {.vector = {34, 0xFF50FF, 5}}};
//
// Colours are 0x00RRGGBB, angles degrees counter-clockwise. What a record points to belongs to the caller on the way
// in; on the way out it belongs to the library and lasts until the next object is read or transformed.

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "tables/geo/systems/plane.h"

namespace tabrix {

inline constexpr std::size_t styleNameSize = 32;  ///< 31 characters and a zero

struct TbxlPen {
    std::int16_t width;  ///< pixels up to 10; above that (width - 10) tenths of a point
    std::uint32_t pattern;
    std::int32_t thirdWord;  ///< carried unchanged
    std::uint32_t colour;

    friend bool operator==(const TbxlPen&, const TbxlPen&) = default;
};

struct TbxlBrush {
    std::uint32_t pattern;  ///< 0 is taken as 1
    std::uint32_t foreground;
    std::uint32_t background;
    std::uint8_t transparent;  ///< nonzero: the background is not painted

    friend bool operator==(const TbxlBrush&, const TbxlBrush&) = default;
};

struct TbxlVectorSymbol {
    std::int16_t shape;
    std::uint32_t colour;
    std::int16_t size;  ///< points; brought into 1..240
};

struct TbxlFontSymbol {
    std::int16_t character;
    std::uint32_t colour;
    std::int16_t size;
    char fontName[styleNameSize];
    std::int16_t style;
    double rotation;
};

struct TbxlBitmapSymbol {
    char fileName[styleNameSize];
    std::uint32_t colour;
    std::int16_t size;
    std::int16_t style;
};

/// A symbol of any kind. The type of the point, or the symbol code of the multipoint, tells which member counts.
union TbxlSymbol {
    TbxlVectorSymbol vector;
    TbxlFontSymbol font;
    TbxlBitmapSymbol bitmap;
};

struct TbxlFont {
    std::uint32_t style;  ///< bits 0-7
    std::int16_t styleBit8;
    std::int16_t styleBit9;
    std::int16_t styleBit10;
    char name[styleNameSize];
    std::uint32_t foreground;
    std::uint32_t background;
    std::uint8_t flag;  ///< carried unchanged
};

static_assert(sizeof(TbxlPen) == 16 && sizeof(TbxlBrush) == 16 && sizeof(TbxlSymbol) == 56 && sizeof(TbxlFont) == 56);

enum class TbxlObjectType : std::uint8_t {
    Empty = 0,  ///< what a row without an object reads as
    None = 200,
    Point = 201,  ///< with a vector symbol
    Line = 202,
    Arc = 203,
    Polyline = 204,  ///< of one section
    Region = 205,
    Text = 206,
    Rectangle = 207,
    RoundedRectangle = 208,
    Ellipse = 209,
    MultiPolyline = 210,
    FontPoint = 211,
    BitmapPoint = 212,
    Multipoint = 213,
    Collection = 214,
};

/// One section of a polyline or one ring of a region. A ring is read without its closing point.
struct TbxlSection {
    std::int32_t pointCount;
    const TbxlPoint* points;

    std::span<const TbxlPoint> span() const { return {points, static_cast<std::size_t>(pointCount)}; }
};

inline constexpr std::int32_t smoothPolylineFlag = 1;
inline constexpr std::int32_t labelLineFlags = 0x70;  ///< any of these in a text's flags gives it a label line

struct TbxlPointObject {
    TbxlPoint position;
    TbxlSymbol symbol;
};

struct TbxlLineObject {
    TbxlPoint start;
    TbxlPoint end;
    TbxlPen pen;
};

struct TbxlArcObject {
    TbxlRect ellipse;
    double startAngle;
    double endAngle;
    TbxlPen pen;
};

struct TbxlPolylineObject {
    std::int32_t pointCount;
    std::int32_t flags;
    TbxlPen pen;
    const TbxlPoint* points;
};

struct TbxlMultiPolylineObject {
    std::int32_t sectionCount;
    std::int32_t flags;
    TbxlPen pen;
    TbxlPoint centre;
    const TbxlSection* sections;
};

struct TbxlRegionObject {
    std::int32_t sectionCount;
    TbxlPen pen;
    TbxlBrush brush;
    TbxlPoint centre;  ///< kept when it lies within the region's bounds, else found anew
    const TbxlSection* sections;
};

struct TbxlTextObject {
    TbxlRect frame;  ///< unrotated; the text turns about its lower left corner
    TbxlPoint labelLineEnd;
    TbxlPen labelLinePen;
    double rotation;
    std::int32_t flags;  ///< bits 0-6
    TbxlFont font;
    const char* text;
};

/// A rectangle, or the ellipse within one.
struct TbxlRectObject {
    TbxlRect rect;
    TbxlPen pen;
    TbxlBrush brush;
};

struct TbxlRoundedRectObject {
    TbxlRect rect;
    double cornerWidth;
    double cornerHeight;
    TbxlPen pen;
    TbxlBrush brush;
};

struct TbxlMultipointObject {
    TbxlObjectType symbolCode;  ///< Point, FontPoint or BitmapPoint
    TbxlSymbol symbol;
    TbxlPoint centre;
    std::int32_t pointCount;
    const TbxlPoint* points;
};

struct TbxlCollectionObject {
    TbxlMultipointObject multipoint;   ///< present when it counts points
    TbxlMultiPolylineObject polyline;  ///< present when it points to sections
    TbxlRegionObject region;           ///< likewise
};

struct TbxlObject {
    TbxlObjectType type = TbxlObjectType::Empty;
    std::array<std::uint8_t, 7> unused{};
    union {
        std::array<std::byte, sizeof(TbxlCollectionObject)> cleared{};
        TbxlPointObject point;  ///< Point, FontPoint, BitmapPoint
        TbxlLineObject line;
        TbxlArcObject arc;
        TbxlPolylineObject polyline;
        TbxlMultiPolylineObject multiPolyline;
        TbxlRegionObject region;
        TbxlTextObject text;
        TbxlRectObject rectangle;  ///< Rectangle, Ellipse
        TbxlRoundedRectObject roundedRectangle;
        TbxlMultipointObject multipoint;
        TbxlCollectionObject collection;
    };

    bool isNone() const { return type == TbxlObjectType::Empty || type == TbxlObjectType::None; }
    bool isPoint() const {
        return type == TbxlObjectType::Point || type == TbxlObjectType::FontPoint ||
               type == TbxlObjectType::BitmapPoint;
    }
};

}  // namespace tabrix

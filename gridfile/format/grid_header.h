#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "gridfile/format/cell_coding.h"
#include "gridfile/format/colour.h"
#include "gridfile/format/display_links.h"
#include "gridfile/format/header_image.h"
#include "gridfile/format/lattice.h"
#include "gridfile/format/units.h"
#include "platform/door.h"
#include "platform/file.h"
#include "platform/text.h"

// The records of a grid that is open or being created. They are plain structs that other libraries
// and foreign callers read, and in places write; the grid file library makes and frees them and all
// that they point to.

namespace gridfile LU_DOOR {

/// The slot, from 1, of an open grid in the table of open grids.
using GridId = std::int32_t;

constexpr std::size_t pathBufferSize = 260;
constexpr std::size_t coordSysBufferSize = maxCoordSysLength + 1;
constexpr std::size_t descriptionBufferSize = maxDescriptionLength + 1;
constexpr std::size_t unitsNameBufferSize = 32;
constexpr std::size_t zUnitsBufferSize = maxZUnitsLength + 1;

/// The cells of a continuous grid counted into bins of equal width over its z range. With 65536
/// bins each code of a 16-bit grid has its own, and bin 0 stays empty.
struct ValueHistogram {
    double zmin;
    double zmax;
    std::uint32_t count;  ///< Cells that are not null
    std::uint32_t bins;
    std::uint32_t* counts;
};

struct GridSurfaceInfo {
    double zmin;
    double zmax;
    GridUnitCode valueKind;
    char* zUnits;  ///< zUnitsBufferSize bytes
    float lightAzimuth;
    float lightElevation;
    std::uint16_t inflectionCount;
    ColourInflection inflections[maxInflections];
    ValueHistogram* histogram;  ///< Null until LoadHistogram
    std::uint32_t reservedWords[2];
    char shadeTag[4];
    std::uint32_t shadeWord;
    std::uint8_t shadeBytes[2];  ///< Brightness and contrast, when shadeWord has shadeBytesValid

    std::span<const ColourInflection> stops() const {
        return {inflections, std::min<std::size_t>(inflectionCount, maxInflections)};
    }
    ShadeLook shadeLook() const {
        return (shadeWord & shadeBytesValid) != 0 ? ShadeLook{shadeBytes[0], shadeBytes[1]} : ShadeLook{};
    }
    void setZUnits(std::string_view text) { platform::copyText(zUnits, zUnitsBufferSize, text); }
};

struct ClassDictItem {
    std::uint8_t colourBlock[5];  ///< 0, red, green, blue, 0
    const char* text;             ///< Null for a numeric class read from a file
    double value;

    Rgb colour() const { return {colourBlock[1], colourBlock[2], colourBlock[3]}; }
};

struct ClassDictionary {
    std::uint16_t count;
    std::uint16_t highest;
    std::uint16_t numeric;  ///< Not 0: classes may be added without a text, as with numeric storage.
    ClassDictItem** items;  ///< Slots 0 to highest, by class number; null where there is no class

    /// The class of that number; null for 0 and for every number without a class.
    const ClassDictItem* find(std::uint32_t number) const {
        return number >= 1 && number <= highest ? items[number] : nullptr;
    }
};

class GridRecord;

/// The record of a grid. A copy of it serves for reading as long as the original lives.
struct GridHeader {
    const char* gridPath;     ///< While the grid is being created: its work file
    GridId gridId;            ///< 0 while the grid is being created
    platform::File* file;     ///< Null unless the record holds its file open; see luFastAccess
    char* tablePath;          ///< pathBufferSize bytes, or more for a longer path
    char* coordSys;           ///< coordSysBufferSize bytes
    char* coordSysName;       ///< coordSysBufferSize bytes
    char* description;        ///< descriptionBufferSize bytes
    char* unitsName;          ///< unitsNameBufferSize bytes: the unit of the coordinates, such as "m"
    std::uint32_t unitsCode;  ///< A GridUnitCode, or unknownUnitsCode
    double xmin;
    double xmax;
    double ymin;
    double ymax;
    std::uint16_t ncols;
    std::uint16_t nrows;
    double cellSize;
    float version;
    std::uint8_t flags;  ///< Bits of gridFlag
    StorageKind storage;
    std::uint8_t bytesPerCell;
    std::byte headerBlockA[131];
    std::byte headerBlockB[49];
    GridType type;
    GridSurfaceInfo* surface;  ///< Null for a classified grid
    ClassDictionary* classes;  ///< Null for a continuous grid
    std::uint8_t dirty;        ///< Set it after changing a field, and closing writes the change.
    DisplayHandle displayHandle;
    const char* finalGridPath;  ///< What gridPath is, or becomes when the grid is finished
    GridRecord* record;         ///< The library's own

    bool isContinuous() const { return type == GridType::Continuous; }
    bool isClassified() const { return type == GridType::Classified; }
    bool hasFlag(std::uint8_t flag) const { return (flags & flag) != 0; }
    Lattice lattice() const { return {xmin, xmax, ymin, ymax, ncols, nrows}; }
    /// How values become stored codes; for a continuous grid only.
    CellCoding coding() const { return {surface->zmin, surface->zmax, bytesPerCell}; }
    GridUnitCode coordinateUnit() const {
        return unitsCode == unknownUnitsCode ? GridUnitCode::Unknown : static_cast<GridUnitCode>(unitsCode);
    }

    std::uint64_t cellOffset(int row, int column = 0) const {
        return headerSize + (static_cast<std::uint64_t>(row) * ncols + column) * bytesPerCell;
    }
    /// Where the shade layer or the class dictionary begins.
    std::uint64_t endOfCells() const { return cellOffset(nrows); }

    void setDescription(std::string_view text) { platform::copyText(description, descriptionBufferSize, text); }
    void setCoordSysName(std::string_view text) { platform::copyText(coordSysName, coordSysBufferSize, text); }
};

/// What a grid holds at a point.
enum class PointStatus : std::int32_t {
    Outside = 0,
    Value = 1,  ///< A value with the z units as its text, or a numeric class's value without text
    Class = 2,  ///< The class number and the class's text
    Null = 3,
    UnknownClass = 4,  ///< A number that the dictionary does not hold
};

/// How luReadGridRGBRow draws a continuous grid. Without gridFlag::shadeDisplay all are Plain.
enum class RowDisplay : std::int16_t { Plain = 0, Shaded = 1, Grey = 2 };

}  // namespace gridfile

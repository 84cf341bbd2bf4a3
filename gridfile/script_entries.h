// Operations for the host's scripting language, which has doubles, 32-bit integers and texts but no pointers to follow.
// Colours that are arguments or results are 0x00RRGGBB; those of the stops in QxGridProps are 0x00BBGGRR.
#pragma once

#include <cstdint>

#include "gridfile/format/grid_header.h"
#include "gridfile/format/status.h"
#include "platform/door.h"

namespace gridfile LU_DOOR {

struct [[gnu::packed]] QxStop {
    double value;
    std::int32_t colour;
};

/// A grid's record, flat. The texts are the script's buffers, each as large as that of GridHeader; a null one is
/// skipped.
struct QxGridProps {
    char* gridPath;
    std::int32_t gridId;
    char* tablePath;
    char* coordSys;
    char* coordSysName;
    char* description;
    char* unitsName;
    std::int32_t reserved;
    double xmin;
    double xmax;
    double ymin;
    double ymax;
    std::int32_t ncols;
    std::int32_t nrows;
    double cellSize;
    double version;
    std::int32_t flags;
    std::int32_t storage;
    std::int32_t bytesPerCell;
    std::int32_t type;
    double zmin;  ///< From here to the stops: of continuous grids only
    double zmax;
    std::int32_t valueKind;
    char* zUnits;
    double lightAzimuth;
    double lightElevation;
    std::int32_t inflectionCount;
    QxStop stops[maxInflections];
    std::int32_t classCount;  ///< Of classified grids only
    std::int32_t dirty;
};

struct QxClassEntry {
    std::int32_t red;
    std::int32_t green;
    std::int32_t blue;
    char* text;  ///< The caller's buffer of 256 bytes
};

/// A colour stop as an aligned script structure has it.
struct PaddedInflection {
    ColourInflection stop;
    std::uint8_t padding;
};

LuErrorCode QxSingleToDouble(float value, double* widened);
LuErrorCode QxDoubleToSingle(double value, float* narrowed);
LuErrorCode QxDoubleCharPtrToString(const char* const* text, char* buffer);

LuErrorCode QxGetGridProps(const GridHeader* grid, QxGridProps* props);
/// Copies `props` into the record, not the file. Id, paths, counts of columns, rows and classes, storage and type stay
/// as they are, and a dirty record stays dirty.
LuErrorCode QxSetGridProps(GridHeader* grid, const QxGridProps* props);

/// Fills one entry after the other with the classes that have a text.
LuErrorCode QxGetGRCDict(const GridHeader* grid, QxClassEntry* entries);
/// Gives the colour and text of one class; status::noSuchClass when it is missing or has no text.
LuErrorCode luGetGRCDictItem(const GridHeader* grid, int classNumber, QxClassEntry* entry);
LuErrorCode QxUpdateClassColor(GridHeader* grid, int classNumber, std::int32_t colour);

/// Sets colour stops; bare 0x101 for a missing argument. More than 64 change nothing: the user is told, and it gives 0.
LuErrorCode QxSetInflections(GridHeader* grid, int count, const double* values, const std::int32_t* colours);
/// luSetInflections, after it has packed the stops to 7 bytes each in the caller's own array.
LuErrorCode luSetInflectionsStdCall(GridHeader* grid, int count, PaddedInflection* stops);
LuErrorCode QxGetRGBColorForValue(const GridHeader* grid, double z, std::int32_t* colour);
LuErrorCode VBGetRGBColorForValueStdCall(const GridHeader* grid, double z, std::int16_t* red, std::int16_t* green,
                                         std::int16_t* blue);

}  // namespace gridfile

#include "gridfile/script_entries.h"

#include <algorithm>
#include <cstring>

#include "gridfile/VKGridApi.h"
#include "gridfile/operations/neighbours.h"
#include "platform/text.h"

namespace gridfile {
namespace {

constexpr std::size_t classTextBufferSize = 256;

/// Between a script's buffer and the record's; the script may leave its own out.
void copyIfGiven(char* to, std::size_t size, const char* from) {
    if (to != nullptr && from != nullptr && to != from) platform::copyText(to, size, from);
}

void getSurface(const GridSurfaceInfo& surface, QxGridProps& props) {
    props.zmin = surface.zmin;
    props.zmax = surface.zmax;
    props.valueKind = static_cast<std::int32_t>(surface.valueKind);
    copyIfGiven(props.zUnits, zUnitsBufferSize, surface.zUnits);
    props.lightAzimuth = surface.lightAzimuth;
    props.lightElevation = surface.lightElevation;
    props.inflectionCount = surface.inflectionCount;
    std::ranges::transform(surface.stops(), props.stops, [](const ColourInflection& stop) {
        return QxStop{stop.value, static_cast<std::int32_t>(packColour(stop.colour()))};
    });
}

void setSurface(GridSurfaceInfo& surface, const QxGridProps& props) {
    surface.zmin = props.zmin;
    surface.zmax = props.zmax;
    surface.valueKind = static_cast<GridUnitCode>(props.valueKind);
    copyIfGiven(surface.zUnits, zUnitsBufferSize, props.zUnits);
    surface.lightAzimuth = static_cast<float>(props.lightAzimuth);
    surface.lightElevation = static_cast<float>(props.lightElevation);
    surface.inflectionCount = static_cast<std::uint16_t>(std::clamp(props.inflectionCount, 0, maxInflections));
    std::transform(props.stops, props.stops + surface.inflectionCount, surface.inflections, [](const QxStop& stop) {
        return makeInflection(static_cast<float>(stop.value), unpackColour(stop.colour));
    });
}

/// Null unless the class exists and has a text.
const ClassDictItem* textClass(const GridHeader* grid, std::uint32_t number) {
    const ClassDictItem* item = grid != nullptr && grid->classes != nullptr ? grid->classes->find(number) : nullptr;
    return item != nullptr && item->text != nullptr ? item : nullptr;
}

void fillEntry(QxClassEntry* entry, const ClassDictItem& item) {
    requireArguments(entry);
    const Rgb colour = item.colour();
    *entry = {colour.red, colour.green, colour.blue, entry->text};
    copyIfGiven(entry->text, classTextBufferSize, item.text);
}

}  // namespace

LuErrorCode QxSingleToDouble(float value, double* widened) {
    return guarded([&] {
        requireArguments(widened);
        *widened = value;
    });
}

LuErrorCode QxDoubleToSingle(double value, float* narrowed) {
    return guarded([&] {
        requireArguments(narrowed);
        *narrowed = static_cast<float>(value);
    });
}

LuErrorCode QxDoubleCharPtrToString(const char* const* text, char* buffer) {
    return guarded([&] {
        requireArguments(text, buffer);
        // Null is the text of a null cell and of a numeric class.
        const char* source = *text != nullptr ? *text : "";
        std::memmove(buffer, source, std::strlen(source) + 1);
    });
}

LuErrorCode QxGetGridProps(const GridHeader* grid, QxGridProps* props) {
    return guarded([&] {
        require(grid != nullptr, status::invalidGrid);
        requireArguments(props);
        const bool pathsFit = std::max(std::strlen(grid->gridPath), std::strlen(grid->tablePath)) < pathBufferSize;
        require(pathsFit, status::outOfRange, grid->gridPath);

        copyIfGiven(props->gridPath, pathBufferSize, grid->gridPath);
        props->gridId = grid->gridId;
        copyIfGiven(props->tablePath, pathBufferSize, grid->tablePath);
        copyIfGiven(props->coordSys, coordSysBufferSize, grid->coordSys);
        copyIfGiven(props->coordSysName, coordSysBufferSize, grid->coordSysName);
        copyIfGiven(props->description, descriptionBufferSize, grid->description);
        copyIfGiven(props->unitsName, unitsNameBufferSize, grid->unitsName);
        props->xmin = grid->xmin;
        props->xmax = grid->xmax;
        props->ymin = grid->ymin;
        props->ymax = grid->ymax;
        props->ncols = grid->ncols;
        props->nrows = grid->nrows;
        props->cellSize = grid->cellSize;
        props->version = grid->version;
        props->flags = grid->flags;
        props->storage = static_cast<std::int32_t>(grid->storage);
        props->bytesPerCell = grid->bytesPerCell;
        props->type = static_cast<std::int32_t>(grid->type);
        if (grid->surface != nullptr) getSurface(*grid->surface, *props);
        if (grid->classes != nullptr) props->classCount = grid->classes->count;
        props->dirty = grid->dirty;
    });
}

LuErrorCode QxSetGridProps(GridHeader* grid, const QxGridProps* props) {
    return guarded([&] {
        require(grid != nullptr, status::invalidGrid);
        requireArguments(props);
        copyIfGiven(grid->coordSys, coordSysBufferSize, props->coordSys);
        copyIfGiven(grid->coordSysName, coordSysBufferSize, props->coordSysName);
        copyIfGiven(grid->description, descriptionBufferSize, props->description);
        copyIfGiven(grid->unitsName, unitsNameBufferSize, props->unitsName);
        grid->xmin = props->xmin;
        grid->xmax = props->xmax;
        grid->ymin = props->ymin;
        grid->ymax = props->ymax;
        grid->cellSize = props->cellSize;
        grid->version = static_cast<float>(props->version);
        grid->flags = static_cast<std::uint8_t>(props->flags);
        if (grid->surface != nullptr) setSurface(*grid->surface, *props);
        if (props->dirty != 0) grid->dirty = 1;
    });
}

LuErrorCode QxGetGRCDict(const GridHeader* grid, QxClassEntry* entries) {
    return guarded([&] {
        if (grid == nullptr || grid->classes == nullptr) return;
        for (std::uint32_t number = 1; number <= grid->classes->highest; ++number) {
            if (const ClassDictItem* item = textClass(grid, number)) {
                fillEntry(entries, *item);
                ++entries;
            }
        }
    });
}

LuErrorCode luGetGRCDictItem(const GridHeader* grid, int classNumber, QxClassEntry* entry) {
    const ClassDictItem* item = textClass(grid, static_cast<std::uint32_t>(classNumber));
    if (item == nullptr) return reported(status::noSuchClass);
    return guarded([&] { fillEntry(entry, *item); });
}

LuErrorCode QxUpdateClassColor(GridHeader* grid, int classNumber, std::int32_t colour) {
    const Rgb channels = unpackHostColour(colour);
    const std::uint8_t rgb[] = {channels.red, channels.green, channels.blue};
    return luUpdateClassColor(grid, classNumber, rgb);
}

LuErrorCode QxSetInflections(GridHeader* grid, int count, const double* values, const std::int32_t* colours) {
    if (count > maxInflections) {
        return guarded([] {
            showError(
                "Setting Inflection Point operation can't be done as there can be \n"
                "a maximum of 64 inflection points only in a grid ");
        });
    }
    if (grid == nullptr || count <= 0 || values == nullptr || colours == nullptr) {
        return reported(messageNumber(status::missingArgument));
    }
    ColourInflection stops[maxInflections];
    for (int i = 0; i < count; ++i)
        stops[i] = makeInflection(static_cast<float>(values[i]), unpackHostColour(colours[i]));
    return luSetInflections(grid, count, stops);
}

LuErrorCode luSetInflectionsStdCall(GridHeader* grid, int count, PaddedInflection* stops) {
    auto* packed = reinterpret_cast<ColourInflection*>(stops);
    if (stops != nullptr && count <= maxInflections) {
        for (int i = 1; i < count; ++i) std::memmove(packed + i, stops + i, sizeof(ColourInflection));
    }
    return luSetInflections(grid, count, packed);
}

LuErrorCode QxGetRGBColorForValue(const GridHeader* grid, double z, std::int32_t* colour) {
    if (grid == nullptr || colour == nullptr) return reported(status::outOfRange);
    std::uint8_t rgb[3];
    const LuErrorCode result = luGetRGBColorForValue(grid->surface, z, rgb);
    if (result == status::ok) *colour = static_cast<std::int32_t>(packHostColour({rgb[0], rgb[1], rgb[2]}));
    return result;
}

LuErrorCode VBGetRGBColorForValueStdCall(const GridHeader* grid, double z, std::int16_t* red, std::int16_t* green,
                                         std::int16_t* blue) {
    if (red == nullptr || green == nullptr || blue == nullptr) return reported(status::outOfRange);
    std::int32_t colour = 0;
    const LuErrorCode result = QxGetRGBColorForValue(grid, z, &colour);
    if (result != status::ok) return result;
    const Rgb channels = unpackHostColour(colour);
    *red = channels.red;
    *green = channels.green;
    *blue = channels.blue;
    return status::ok;
}

}  // namespace gridfile

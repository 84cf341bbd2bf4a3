// Storing a shade layer in a grid's file.
#include <algorithm>
#include <cmath>

#include "gridfile/VKGridApi.h"
#include "gridfile/operations/file_renewal.h"
#include "gridfile/operations/grid_record.h"
#include "gridfile/operations/neighbours.h"
#include "gridfile/shading/shade_layer.h"
#include "platform/module.h"

namespace gridfile {
namespace {

constexpr std::uint8_t shadeFlags = gridFlag::shadeLayer | gridFlag::shadeDisplay;

/// The layer replaces whatever another record has stored meanwhile, so its flags and settings must count as changes
/// against what the file says now.
void catchUpWithShading(GridFileHeader& baseline, const GridFileHeader& present) {
    baseline.flags = (baseline.flags & ~shadeFlags) | (present.flags & shadeFlags);
    baseline.lightAzimuth = present.lightAzimuth;
    baseline.lightElevation = present.lightElevation;
    baseline.shadeTag = present.shadeTag;
    baseline.shadeWord = present.shadeWord;
    baseline.shadeBytes = present.shadeBytes;
}

/// Every shading adds a trailer, which is zeros.
std::uint64_t sizeWithLayer(const GridHeader& grid, const platform::File& file) {
    return std::max(file.size(), grid.endOfCells() + grid.lattice().cellCount()) + trailerSize;
}

/// In place, where the file announces no layer before the record's header is written.
void appendLayer(const GridHeader& grid, const platform::File& file, const ScratchSpace& layer) {
    const std::uint64_t start = grid.endOfCells();
    file.reserve(start, sizeWithLayer(grid, file) - start);
    layer.copyTo(file, start);
}

/// In a new file, since half of one layer and half of another would pass for a whole one.
void replaceLayer(GridRecord& record, const platform::File& file, const GridFileHeader& present,
                  const ScratchSpace& layer) {
    const GridHeader& grid = record.header();
    GridFileHeader shaded = present;
    catchUpWithShading(shaded, fileHeaderOf(grid));
    platform::NewFile replacement =
        copyWithHeader(grid, file, mergeHeaders(encodeHeader(present), encodeHeader(shaded), readHeaderImage(file)));
    layer.copyTo(replacement.file(), grid.endOfCells());
    replacement.file().setSize(sizeWithLayer(grid, file));
    renewFile(record, replacement);
    catchUpWithShading(record.baseline().fields, shaded);
}

void storeLayer(GridRecord& record, const platform::File& file, const ScratchSpace& layer) {
    if (!record.isBeingCreated()) {
        const GridFileHeader present = presentHeader(file, record.header());
        if ((present.flags & gridFlag::shadeLayer) != 0) return replaceLayer(record, file, present, layer);
        catchUpWithShading(record.baseline().fields, present);
    }
    appendLayer(record.header(), file, layer);
}

void noteLight(GridHeader& grid, double azimuth, double elevation, ShadeLook look) {
    GridSurfaceInfo& surface = *grid.surface;
    grid.flags |= shadeFlags;
    surface.lightAzimuth = static_cast<float>(azimuth);
    surface.lightElevation = static_cast<float>(elevation);
    std::ranges::copy(storedShadeTag, surface.shadeTag);
    surface.shadeWord |= shadeBytesValid;
    surface.shadeBytes[0] = look.brightness;
    surface.shadeBytes[1] = look.contrast;
}

}  // namespace

LuErrorCode luHillShadeGRD(GridHeader* grid, double azimuth, double elevation, std::uint8_t brightness,
                           std::uint8_t contrast, platform::ProgressCallback progress) {
    if (grid == nullptr || !grid->isContinuous() || grid->bytesPerCell < 2) return reported(status::invalidGrid);
    if (!std::isfinite(azimuth) || !std::isfinite(elevation)) return reported(status::outOfRange);

    const LuErrorCode result = guarded([&] {
        GridRecord& record = recordOf(grid);
        const auto file = record.fileForWriting();
        platform::Progress watcher = progressAboveZero(progress);
        const auto layer = computeShadeLayer(*grid, azimuth, elevation, watcher);
        if (!layer) return status::cancelled;
        noteLight(*grid, azimuth, elevation, {brightness, contrast});
        storeLayer(record, *file, *layer);
        grid->dirty = 1;
        return status::ok;
    });
    if (result != status::ok) grid->flags &= ~shadeFlags;
    luFastAccess(grid, 0);
    platform::setLastError(result);
    return result;
}

}  // namespace gridfile

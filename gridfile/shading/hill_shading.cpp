// Storing a shade layer in a grid's file.
#include <algorithm>
#include <cmath>

#include "gridfile/VKGridApi.h"
#include "gridfile/library/grid_record.h"
#include "gridfile/library/neighbours.h"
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

void storeLayer(GridRecord& record, const platform::File& file, const ScratchSpace& layer) {
    GridHeader& grid = record.header();
    if (!record.isBeingCreated()) catchUpWithShading(record.baseline().fields, presentHeader(file, grid));

    // The room for the trailer behind it is taken too, and is that trailer.
    const std::uint64_t start = grid.endOfCells();
    const std::uint64_t end = std::max(file.size(), start + grid.lattice().cellCount()) + trailerSize;
    file.reserve(start, end - start);
    grid.dirty = 1;  // from the first byte on, the file must not go on announcing its old layer
    layer.copyTo(file, start);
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
        storeLayer(record, *file, *layer);
        noteLight(*grid, azimuth, elevation, {brightness, contrast});
        return status::ok;
    });
    if (result != status::ok) grid->flags &= ~shadeFlags;
    luFastAccess(grid, 0);
    platform::setLastError(result);
    return result;
}

}  // namespace gridfile

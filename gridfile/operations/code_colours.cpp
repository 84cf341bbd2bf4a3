#include "gridfile/operations/code_colours.h"

#include <algorithm>

#include "gridfile/format/colour_stops.h"

namespace gridfile {

std::shared_ptr<const std::vector<std::uint32_t>> CodeColourCache::coloursOf(const GridHeader& grid) {
    const GridSurfaceInfo& surface = *grid.surface;
    const std::scoped_lock lock(mutex_);
    if (colours_ && zmin_ == surface.zmin && zmax_ == surface.zmax && std::ranges::equal(stops_, surface.stops())) {
        return colours_;
    }
    const CellCoding coding = grid.coding();
    const std::vector<ColourInflection> stops = stopsOfCells(grid);
    auto colours = std::make_shared<std::vector<std::uint32_t>>(coding.largestCode() + std::size_t{1}, nullColour);
    for (std::uint32_t code = 1; code < colours->size(); ++code) {
        (*colours)[code] = packColour(displayColour(stops, coding.decode(code)));
    }
    stops_.assign(surface.stops().begin(), surface.stops().end());
    zmin_ = surface.zmin;
    zmax_ = surface.zmax;
    colours_ = std::move(colours);
    return colours_;
}

}  // namespace gridfile

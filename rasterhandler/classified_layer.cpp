#include "rasterhandler/classified_layer.h"

#include <algorithm>

namespace rasterhandler {

ClassifiedLayer::ClassifiedLayer(const LayerFile& grid) : RhlLayer(grid) {
    takeColours(grid);
}

void ClassifiedLayer::takeColours(const LayerFile& grid) {
    const std::vector<gridfile::ClassEntry> classes = grid.readClasses();
    palette_.clear();
    if (!classes.empty()) palette_.resize(classes.back().number + std::size_t(1));
    for (const gridfile::ClassEntry& entry : classes) palette_[entry.number] = entry.colour;
}

bool ClassifiedLayer::setClassColour(std::uint16_t number, gridfile::Rgb colour) {
    if (number >= palette_.size() || !palette_[number]) return false;
    palette_[number] = colour;
    return true;
}

bool ClassifiedLayer::decode(const LayerFile& grid) {
    const platform::FileStamp file = platform::FileStamp::of(grid.file);
    if (!file.isOfSameFile(file_)) takeColours(grid);
    file_ = file;
    return decodeIndices(grid, [](RowSampler& sampler, int row, std::span<std::uint16_t> indices) {
        const std::span<const std::uint32_t> classes = sampler.codes(row);
        std::copy(classes.begin(), classes.end(), indices.begin());
    });
}

}  // namespace rasterhandler

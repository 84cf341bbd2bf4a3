#include "rasterhandler/layer.h"

#include <atomic>

#include "platform/parallel.h"
#include "platform/path.h"

namespace rasterhandler {
namespace {

using gridfile::Rgb;

constexpr std::size_t rowsPerShare = 16;

template <class Pixel, class Decoder>
bool decodeRows(const LayerFile& grid, const ReadGeometry& geometry, std::vector<Pixel>& picture,
                const Decoder& decoder) {
    std::vector<RowSampler> samplers(platform::workerCount(), RowSampler(grid, geometry));
    std::atomic<bool> allRead = true;
    platform::parallelFor(geometry.rows(), rowsPerShare, [&](platform::Share share) {
        for (std::size_t row = share.begin; row < share.end; ++row) {
            const std::optional<int> gridRow = geometry.gridRow(row);
            if (!gridRow) continue;
            Pixel* first = picture.data() + row * geometry.columns() + geometry.firstPixel();
            try {
                decoder(samplers[share.worker], *gridRow, {first, geometry.cellsOfPixels().size()});
            } catch (const platform::FileError&) {
                allRead = false;
            }
        }
    });
    return allRead;
}

}  // namespace

RhlLayer::RhlLayer(const LayerFile& grid)
    : header_(grid.header),
      file_(platform::FileStamp::of(grid.file)),
      path_(platform::absolutePath(grid.file.path())) {}

bool RhlLayer::beginRead(const RhlRect& destination, const RhlRect& source, double rowStep) {
    endRead();
    const LayerFile grid = LayerFile::reopen(path_, header_);
    try {
        read_.emplace(Read{ReadGeometry(destination, source, rowStep, header_.lattice)});
        return decode(grid);
    } catch (...) {
        endRead();
        throw;
    }
}

bool RhlLayer::decodeIndices(const LayerFile& grid, const RowDecoder<std::uint16_t>& decoder) {
    read_->indices.resize(read_->geometry.rows() * read_->geometry.columns());
    read_->colours.resize(read_->geometry.columns());
    return decodeRows(grid, read_->geometry, read_->indices, decoder);
}

bool RhlLayer::decodeColours(const LayerFile& grid, const RowDecoder<Rgb>& decoder) {
    read_->colours.assign(read_->geometry.rows() * read_->geometry.columns(), nullColour);
    return decodeRows(grid, read_->geometry, read_->colours, decoder);
}

const Rgb* RhlLayer::readRow(std::int32_t sourceRow) {
    if (!read_ || read_->colours.empty()) return nullptr;
    const std::size_t start = read_->geometry.pixelRow(sourceRow) * read_->geometry.columns();
    if (read_->indices.empty()) return read_->colours.data() + start;

    // Local copies: stores of bytes could alias the members, which would then be read again for every pixel.
    const std::span<const std::optional<Rgb>> palette = palette_;
    const Rgb none = nullColour;
    const std::uint16_t* index = read_->indices.data() + start;
    for (Rgb& pixel : read_->colours) {
        pixel = *index < palette.size() ? palette[*index].value_or(none) : none;
        ++index;
    }
    return read_->colours.data();
}

}  // namespace rasterhandler

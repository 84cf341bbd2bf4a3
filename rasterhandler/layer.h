#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "gridfile/format/colour.h"
#include "platform/file_stamp.h"
#include "rasterhandler/layer_file.h"
#include "rasterhandler/read_geometry.h"
#include "rasterhandler/row_sampler.h"

namespace rasterhandler {

constexpr gridfile::Rgb white{255, 255, 255};

/// One grid that the host shows. A read decodes its whole picture at once, on all cores: into indices of the palette,
/// which become colours only when a row is handed out, or into finished colours.
class RhlLayer {
public:
    virtual ~RhlLayer() = default;

    const std::string& path() const { return path_; }
    gridfile::DisplayHandle handle() const { return reinterpret_cast<gridfile::DisplayHandle>(this); }

    /// Decodes a picture; false if a row could not be read. Throws LayerError or std::bad_alloc, leaving no read open.
    bool beginRead(const RhlRect& destination, const RhlRect& source, double rowStep);
    /// The pixels that show a source row; null when no read is open, or it has no pixels.
    const gridfile::Rgb* readRow(std::int32_t sourceRow);
    void endRead() { read_.reset(); }

    gridfile::Rgb nullColour = white;
    /// The same grid's id in the grid file library; 0 when it isn't open there.
    std::intptr_t gridId = 0;

protected:
    explicit RhlLayer(const LayerFile& grid);

    /// Fills the pixels of one row that have cells.
    template <class Pixel>
    using RowDecoder = std::function<void(RowSampler& sampler, int gridRow, std::span<Pixel> pixels)>;

    /// Calls one of the two below and returns its result.
    virtual bool decode(const LayerFile& grid) = 0;
    bool decodeIndices(const LayerFile& grid, const RowDecoder<std::uint16_t>& decoder);
    bool decodeColours(const LayerFile& grid, const RowDecoder<gridfile::Rgb>& decoder);

    gridfile::GridFileHeader header_;
    /// The file whose colours the layer has. Another one in its place has its own.
    platform::FileStamp file_;
    /// The colours of the indices. An index without a colour, or beyond the end, is drawn in the null colour.
    std::vector<std::optional<gridfile::Rgb>> palette_;

private:
    struct Read {
        ReadGeometry geometry;
        std::vector<std::uint16_t> indices;
        /// The whole picture or, beside indices, the row that was handed out last.
        std::vector<gridfile::Rgb> colours;
    };

    std::string path_;
    std::optional<Read> read_;
};

}  // namespace rasterhandler

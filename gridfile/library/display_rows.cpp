// Cells as the colours of a picture.
#include <algorithm>
#include <vector>

#include "gridfile/VKGridApi.h"
#include "gridfile/grid_reader.h"
#include "gridfile/library/cell_runs.h"
#include "gridfile/library/grid_record.h"
#include "platform/parallel.h"

namespace gridfile {
namespace {

Rgb greyOf(std::int8_t shade) {
    if (shade == nullShade) return nullColour;
    const auto grey = static_cast<std::uint8_t>(shade + 127);
    return {grey, grey, grey};
}

GridReader readerOf(const GridHeader& grid) {
    try {
        return GridReader(grid);
    } catch (const StatusError& error) {
        throw StatusError(status::writeFailed, error.what());  // the code that callers know for it here
    }
}

/// Turns blocks of one grid into colours, on any number of threads.
class Painter {
public:
    Painter(const GridHeader& grid, RowDisplay mode)
        : reader_(readerOf(grid)), mode_(grid.hasFlag(gridFlag::shadeDisplay) ? mode : RowDisplay::Plain) {
        if (grid.isContinuous() && grid.bytesPerCell == 2) codeColours_ = recordOf(&grid).codeColours().coloursOf(grid);
    }

    void paint(const CellBlock& block, std::span<std::uint32_t> pixels) const {
        reader_.readCodes(block, pixels);
        const GridHeader& grid = reader_.header();
        if (grid.isClassified()) return paintClasses(*grid.classes, pixels);
        if (codeColours_) {
            return paintValues(block, pixels,
                               [table = codeColours_->data()](std::uint32_t code) { return table[code]; });
        }
        paintValues(block, pixels, [stops = grid.surface->stops(), coding = grid.coding()](std::uint32_t code) {
            return displayColour(stops, coding.decode(code));
        });
    }

private:
    static void paintClasses(const ClassDictionary& classes, std::span<std::uint32_t> pixels) {
        for (std::uint32_t& pixel : pixels) {
            const ClassDictItem* item = classes.find(pixel);
            pixel = packColour(item != nullptr ? item->colour() : nullColour);
        }
    }

    /// `pixels` hold the codes at first.
    template <class ColourOfCode>
    void paintValues(const CellBlock& block, std::span<std::uint32_t> pixels, ColourOfCode colourOf) const {
        if (mode_ != RowDisplay::Shaded && mode_ != RowDisplay::Grey) {
            for (std::uint32_t& pixel : pixels) pixel = packColour(pixel == 0 ? nullColour : colourOf(pixel));
            return;
        }
        std::vector<std::int8_t> shades(pixels.size());
        reader_.readShades(block, shades);
        const ShadeLook look = reader_.header().surface->shadeLook();
        std::ranges::transform(pixels, shades, pixels.begin(), [&](std::uint32_t code, std::int8_t shade) {
            if (code == 0) return packColour(nullColour);
            return packColour(mode_ == RowDisplay::Grey ? greyOf(shade) : shadedColour(colourOf(code), shade, look));
        });
    }

    GridReader reader_;
    RowDisplay mode_;
    std::shared_ptr<const std::vector<Rgb>> codeColours_;
};

}  // namespace

LuErrorCode luReadGridRGBRow(const GridHeader* grid, int row, int firstColumn, int count, RowDisplay mode,
                             std::uint32_t* colours) {
    return luReadGridRGBBlock(grid, row, firstColumn, 1, count, mode, colours);
}

LuErrorCode luReadGridRGBBlock(const GridHeader* grid, int firstRow, int firstColumn, int rows, int columns,
                               RowDisplay mode, std::uint32_t* colours) {
    if (rows == 0) return status::ok;
    return guarded([&] {
        validRecordOf(grid);
        requireInside(*grid, {firstRow, firstColumn, rows, columns});
        if (columns == 0) return;
        requireArguments(colours);

        const Painter painter(*grid, mode);
        const std::size_t rowsAtOnce = std::max<std::size_t>(1, longestRun / columns);
        platform::parallelFor(rows, rowsAtOnce, [&](platform::Share share) {
            const CellBlock band{firstRow + static_cast<int>(share.begin), firstColumn,
                                 static_cast<int>(share.end - share.begin), columns};
            painter.paint(band, {colours + share.begin * columns, band.cellCount()});
        });
    });
}

}  // namespace gridfile

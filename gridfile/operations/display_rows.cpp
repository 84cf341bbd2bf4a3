// Cells as the colours of a picture.
#include <algorithm>
#include <vector>

#include "gridfile/VKGridApi.h"
#include "gridfile/format/colour_stops.h"
#include "gridfile/grid_reader.h"
#include "gridfile/operations/cell_runs.h"
#include "gridfile/operations/grid_record.h"
#include "platform/parallel.h"

namespace gridfile {
namespace {

constexpr std::size_t cellsPerShare = 1 << 14;

std::uint32_t greyOf(std::int8_t shade) {
    if (shade == nullShade) return nullColour;
    const auto grey = static_cast<std::uint8_t>(shade + 127);
    return packColour({grey, grey, grey});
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
        if (!grid.isContinuous()) return;
        if (grid.bytesPerCell == 2) {
            codeColours_ = recordOf(&grid).codeColours().coloursOf(grid);
        } else {
            stops_ = stopsOfCells(grid);
        }
    }

    void paint(const CellBlock& block, std::span<std::uint32_t> pixels) const {
        std::vector<std::uint32_t> codes(pixels.size());
        reader_.readCodes(block, codes);
        const GridHeader& grid = reader_.header();
        if (grid.isClassified()) return paintClasses(codes, pixels);
        if (mode_ != RowDisplay::Shaded && mode_ != RowDisplay::Grey) return paintValues(codes, pixels);

        std::vector<std::int8_t> shades(pixels.size());
        reader_.readShades(block, shades);
        if (mode_ == RowDisplay::Grey) {
            std::ranges::transform(shades, pixels.begin(), greyOf);
        } else {
            paintValues(codes, pixels);
            shadeColours(pixels, shades.data(), grid.surface->shadeLook());
        }
        for (std::size_t i = 0; i < pixels.size(); ++i) pixels[i] = codes[i] == 0 ? nullColour : pixels[i];
    }

private:
    void paintClasses(std::span<const std::uint32_t> numbers, std::span<std::uint32_t> pixels) const {
        std::ranges::transform(numbers, pixels.begin(), [classes = *reader_.header().classes](std::uint32_t number) {
            const ClassDictItem* item = classes.find(number);
            return item != nullptr ? packColour(item->colour()) : nullColour;
        });
    }

    void paintValues(std::span<const std::uint32_t> codes, std::span<std::uint32_t> pixels) const {
        if (codeColours_) {
            std::ranges::transform(codes, pixels.begin(),
                                   [table = codeColours_->data()](auto code) { return table[code]; });
            return;
        }
        const CellCoding coding = reader_.header().coding();
        std::ranges::transform(codes, pixels.begin(), [&](std::uint32_t code) {
            return code == 0 ? nullColour : packColour(displayColour(stops_, coding.decode(code)));
        });
    }

    GridReader reader_;
    RowDisplay mode_;
    std::shared_ptr<const std::vector<std::uint32_t>> codeColours_;  ///< Of a grid of 2 bytes a cell,
    std::vector<ColourInflection> stops_;                            ///< and of a wider one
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
        const std::size_t rowsAtOnce = std::max<std::size_t>(1, cellsPerShare / columns);
        platform::parallelFor(rows, rowsAtOnce, [&](platform::Share share) {
            const CellBlock band{firstRow + static_cast<int>(share.begin), firstColumn,
                                 static_cast<int>(share.end - share.begin), columns};
            painter.paint(band, {colours + share.begin * columns, band.cellCount()});
        });
    });
}

}  // namespace gridfile

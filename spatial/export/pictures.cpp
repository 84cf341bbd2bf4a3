// The grid as the map shows it, one pixel a node, in 24 bits.
#include <limits>

#include "platform/bytes.h"
#include "spatial/export/formats.h"
#include "spatial/operation.h"

namespace spatial {
namespace {

using platform::append;
using platform::Bytes;

constexpr std::uint32_t bytesPerPixel = 3;
// Goes into both formats: as the fraction 72/1 in a TIFF and converted to dots per metre in a
// bitmap.
constexpr std::uint32_t dotsPerInch = 72;

// Returns one packed colour per column. Row 0 is the northernmost. The writers call this from
// pieces that are made on several cores, so the buffer belongs to the call.
std::vector<std::uint32_t> coloursOfRow(const GridHeader& grid, int row) {
    using gridfile::RowDisplay;
    // Counts only if shadeDisplay is set; without that flag the row is Plain, whatever
    // colourDisplay says.
    const RowDisplay shaded = grid.hasFlag(gridfile::gridFlag::colourDisplay) ? RowDisplay::Shaded : RowDisplay::Grey;
    const RowDisplay mode = grid.hasFlag(gridfile::gridFlag::shadeDisplay) ? shaded : RowDisplay::Plain;
    std::vector<std::uint32_t> colours(grid.ncols);
    gridfile::throwIfFailed(gridfile::luReadGridRGBRow(&grid, row, 0, grid.ncols, mode, colours.data()), grid.gridPath);
    return colours;
}

// The caller chooses the order of the channels: a bitmap stores blue first, a TIFF red first.
void appendPixel(std::string& bytes, std::uint8_t first, std::uint8_t second, std::uint8_t third) {
    for (const std::uint8_t channel : {first, second, third}) bytes += static_cast<char>(channel);
}

Bytes bitmapHeader(const Lattice& lattice, std::uint64_t pixelBytes) {
    constexpr std::uint32_t fileHeaderSize = 14;
    constexpr std::uint32_t infoHeaderSize = 40;
    // An inch is 0.0254 metres, so 72 dots per inch give 720000 / 254 = 2834 after the integer
    // division.
    constexpr std::uint32_t dotsPerMetre = dotsPerInch * 10000 / 254;
    const std::uint64_t fileSize = fileHeaderSize + infoHeaderSize + pixelBytes;
    // The sum is kept in 64 bits and checked before it is narrowed for the header. A grid of 30000
    // by 30000 nodes needs 2.7 billion bytes and is refused.
    require(fileSize <= std::numeric_limits<std::int32_t>::max(), status::gridTooLarge, "a bitmap holds up to 2 GB");
    Bytes bytes{'B', 'M'};
    append<std::uint32_t>(bytes, fileSize);
    append<std::uint32_t>(bytes, 0);
    // Where the pixels begin: byte 54, directly behind the two headers.
    append<std::uint32_t>(bytes, fileHeaderSize + infoHeaderSize);
    append<std::uint32_t>(bytes, infoHeaderSize);
    append<std::int32_t>(bytes, lattice.ncols);
    // A positive height means that the rows run from the bottom up, which is the order writeBitmap
    // sends them in.
    append<std::int32_t>(bytes, lattice.nrows);
    append<std::uint16_t>(bytes, 1);  // planes
    append<std::uint16_t>(bytes, 8 * bytesPerPixel);
    append<std::uint32_t>(bytes, 0);  // not compressed
    append<std::uint32_t>(bytes, pixelBytes);
    append<std::uint32_t>(bytes, dotsPerMetre);
    append<std::uint32_t>(bytes, dotsPerMetre);
    // The fields so far take 46 bytes. The 8 zeros added here are the counts of used and of
    // important colours.
    bytes.resize(fileHeaderSize + infoHeaderSize);  // no palette
    return bytes;
}

/// The one directory of a TIFF 6.0 file, with the values that are too long for it behind it.
class TiffDirectory {
public:
    // The codes are those of the TIFF standard. The Number given to add() must have the size that
    // the type implies, since its bytes are stored as they are.
    enum Type : std::uint16_t { Short = 3, Long = 4, Rational = 5, Double = 12 };

    /// Tags must ascend. A rational is two numbers.
    template <class Number>
    void add(std::uint16_t tag, Type type, const std::vector<Number>& numbers) {
        Bytes value;
        for (const Number number : numbers) append<Number>(value, number);
        // The count is in values, not bytes: the pair {72, 1} is one Rational of 8 bytes.
        entries_.push_back({tag, type, static_cast<std::uint32_t>(numbers.size() / (type == Rational ? 2 : 1)), value});
    }
    void addShort(std::uint16_t tag, std::uint16_t number) { add(tag, Short, std::vector{number}); }

    /// The beginning of the file.
    Bytes image() const {
        constexpr std::size_t entrySize = 12;
        constexpr std::size_t longestInlineValue = 4;
        // II announces little-endian numbers, 42 marks a TIFF, and 8 is the offset of the
        // directory, which follows at once.
        Bytes bytes{'I', 'I', 42, 0, 8, 0, 0, 0};
        append<std::uint16_t>(bytes, entries_.size());
        // Long values start behind the entries and the closing 4-byte offset. With the 15 entries
        // of tiffHeader that is 10 + 15 * 12 + 4 = 194.
        const std::size_t valuesOffset = bytes.size() + entries_.size() * entrySize + sizeof(std::uint32_t);
        Bytes values;
        for (const Entry& entry : entries_) {
            const std::size_t entryEnd = bytes.size() + entrySize;
            append<std::uint16_t>(bytes, entry.tag);
            append<std::uint16_t>(bytes, entry.type);
            append<std::uint32_t>(bytes, entry.count);
            // A value of up to 4 bytes sits in the entry itself; a longer one goes to the values
            // behind the directory, and the entry holds its offset in the file.
            const bool isInline = entry.value.size() <= longestInlineValue;
            if (!isInline) append<std::uint32_t>(bytes, valuesOffset + values.size());
            std::ranges::copy(entry.value, std::back_inserter(isInline ? bytes : values));
            // Pads a short inline value to the full 12 bytes: a single Short ends at byte 10 of
            // its entry and gets two zeros.
            bytes.resize(entryEnd);
        }
        append<std::uint32_t>(bytes, 0);  // no further directory
        std::ranges::copy(values, std::back_inserter(bytes));
        return bytes;
    }

private:
    struct Entry {
        std::uint16_t tag;
        Type type;
        std::uint32_t count;
        Bytes value;
    };

    std::vector<Entry> entries_;
};

// Listed in ascending order, which is also the order in which tiffHeader must add them. The last
// two are GeoTIFF tags that tie the pixels to coordinates.
enum TiffTag : std::uint16_t {
    ImageWidth = 256,
    ImageLength = 257,
    BitsPerSample = 258,
    Compression = 259,
    PhotometricInterpretation = 262,
    StripOffsets = 273,
    SamplesPerPixel = 277,
    RowsPerStrip = 278,
    StripByteCounts = 279,
    XResolution = 282,
    YResolution = 283,
    PlanarConfiguration = 284,
    ResolutionUnit = 296,
    ModelPixelScale = 33550,
    ModelTiepoint = 33922,
};

/// Each row is a strip; the first begins at `firstStrip`.
Bytes tiffHeader(const Lattice& lattice, std::uint32_t firstStrip) {
    constexpr std::uint16_t uncompressed = 1;
    constexpr std::uint16_t redGreenBlue = 2;
    constexpr std::uint16_t interleaved = 1;
    constexpr std::uint16_t inch = 2;
    const std::uint32_t rowBytes = lattice.ncols * bytesPerPixel;
    std::vector<std::uint32_t> offsets(lattice.nrows);
    // Strips follow each other without padding. When writeTiff only measures the header these
    // values do not matter; for the real header its size check has already run.
    for (std::uint32_t row = 0; row < offsets.size(); ++row) offsets[row] = firstStrip + row * rowBytes;
    const double cell = lattice.cellSize();

    TiffDirectory directory;
    directory.addShort(ImageWidth, lattice.ncols);
    directory.addShort(ImageLength, lattice.nrows);
    directory.add(BitsPerSample, TiffDirectory::Short, std::vector<std::uint16_t>(bytesPerPixel, 8));
    directory.addShort(Compression, uncompressed);
    directory.addShort(PhotometricInterpretation, redGreenBlue);
    directory.add(StripOffsets, TiffDirectory::Long, offsets);
    directory.addShort(SamplesPerPixel, bytesPerPixel);
    directory.addShort(RowsPerStrip, 1);
    directory.add(StripByteCounts, TiffDirectory::Long, std::vector(offsets.size(), rowBytes));
    directory.add(XResolution, TiffDirectory::Rational, std::vector{dotsPerInch, 1U});
    directory.add(YResolution, TiffDirectory::Rational, std::vector{dotsPerInch, 1U});
    directory.addShort(PlanarConfiguration, interleaved);
    directory.addShort(ResolutionUnit, inch);
    directory.add(ModelPixelScale, TiffDirectory::Double, std::vector{cell, cell, 0.0});
    // Ties the outer corner of the first pixel, not its centre, to the map. Lattice coordinates
    // belong to nodes, so the corner lies half a cell further out: with cell 10, xmin 500 and ymax
    // 900 it is at 495, 905.
    directory.add(ModelTiepoint, TiffDirectory::Double,
                  std::vector{0.0, 0.0, 0.0, lattice.xmin - cell / 2, lattice.ymax + cell / 2, 0.0});
    return directory.image();
}

}  // namespace

bool writeBitmap(ExportFile& out) {
    const Lattice& lattice = out.lattice();
    // Rows of a bitmap are rounded up to a multiple of 4 bytes: 5 pixels take 15 bytes, stored as
    // 16. The 64-bit factor keeps the product from overflowing.
    const std::uint64_t paddedRowBytes = (lattice.ncols * std::uint64_t{bytesPerPixel} + 3) / 4 * 4;
    const Bytes header = bitmapHeader(lattice, paddedRowBytes * lattice.nrows);
    out.file().write(header.data(), header.size());
    return out.writePieces(lattice.nrows, [&](int fromSouth, ExportText& row) {
        // Piece 0 becomes the first row in the file and must be the southernmost: with 100 rows it
        // reads row 99.
        for (const std::uint32_t packed : coloursOfRow(out.grid(), lattice.nrows - 1 - fromSouth)) {
            const gridfile::Rgb colour = gridfile::unpackColour(packed);
            appendPixel(row.bytes(), colour.blue, colour.green, colour.red);
        }
        // Appends the zero bytes that bring the row to its padded length; the header's sizes count
        // on them.
        row.bytes().resize(paddedRowBytes);
    });
}

bool writeTiff(ExportFile& out) {
    const Lattice& lattice = out.lattice();
    // The header's length depends on the number of rows and not on the offsets, so one built with
    // offset 0 tells where the first strip of the real one begins.
    const std::size_t headerSize = tiffHeader(lattice, 0).size();
    require(headerSize + lattice.cellCount() * bytesPerPixel <= std::numeric_limits<std::uint32_t>::max(),
            status::gridTooLarge, "a TIFF file holds up to 4 GB");
    out.file().write(tiffHeader(lattice, headerSize).data(), headerSize);
    // The rows go out from north to south at exactly ncols * 3 bytes, as the strip offsets in the
    // header promise.
    return out.writePieces(lattice.nrows, [&](int row, ExportText& strip) {
        for (const std::uint32_t packed : coloursOfRow(out.grid(), row)) {
            const gridfile::Rgb colour = gridfile::unpackColour(packed);
            appendPixel(strip.bytes(), colour.red, colour.green, colour.blue);
        }
    });
}

}  // namespace spatial

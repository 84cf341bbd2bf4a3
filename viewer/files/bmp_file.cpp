/*
 * Turns bitmap bytes into a `Dib`, a `Dib` into RGBA pixels, and RGBA pixels into a 24 bit bitmap
 * file. `parseDib` checks sizes and offsets against the bytes at hand before it cuts out the pixel
 * data. Whether bit count and compression go together is left to `DibToRgba`, which has to check
 * it before a decoder runs. Decoders fill the image in stored row order, and the finished image
 * has its bottom row at y 0. Bytes that do not fit give an empty optional.
 */
#include "viewer/files/bmp_file.h"

#include <algorithm>
#include <bit>
#include <cstdlib>

#include "platform/bytes.h"

namespace viewer {
namespace {

using platform::get;
using platform::get16;
using platform::get32;

constexpr std::string_view magic = "BM";
constexpr std::size_t fileHeaderSize = 14;
constexpr std::size_t coreHeaderSize = 12;
constexpr std::size_t infoHeaderSize = 40;
constexpr std::size_t longestHeaderSize = 124;
constexpr std::size_t masksSize = 12;
constexpr std::int64_t longestSide = 32767;

/// Offsets in the file header, the core header and the information header.
namespace inFile {
constexpr std::size_t size = 2, pixelOffset = 10;
}
namespace inCore {
constexpr std::size_t width = 4, height = 6, bitCount = 10;
}
namespace inInfo {
constexpr std::size_t width = 4, height = 8, planes = 12, bitCount = 14, compression = 16, imageSize = 20,
                      coloursUsed = 32;
}

std::size_t rowSize(int width, int bitCount) {
    // Rows are padded to whole groups of four bytes. Five pixels of 24 bits are 120 bits, which
    // gives 151 / 32 = 4 groups, or 16 bytes.
    return (static_cast<std::size_t>(width) * bitCount + 31) / 32 * 4;
}

bool hasRuns(const Dib& dib) {
    return dib.compression == DibCompression::RunLength8 || dib.compression == DibCompression::RunLength4;
}

/// Whether runs of that many bytes reach every pixel. A small file could else ask for gigabytes.
bool canBeFilled(const Dib& dib, std::size_t runBytes) {
    constexpr std::size_t longestRun = 255;
    constexpr std::size_t bytesOfRun = 2;
    // With 1000 bytes there are at most 500 runs of 255 pixels, 127500 in all, so 357 by 357
    // passes and 358 by 358 does not.
    return static_cast<std::size_t>(dib.width) * dib.height <= runBytes / bytesOfRun * longestRun;
}

/// `header` is whole, and either a core header or at least an information header.
bool parseShape(std::string_view header, Dib& dib) {
    const bool isCore = header.size() == coreHeaderSize;
    const std::int64_t width = isCore ? get16(&header[inCore::width]) : get<std::int32_t>(&header[inInfo::width]);
    // The 64 bit type lets `std::abs` take the lowest 32 bit value without overflow. A negative
    // height is valid and means that the top row is stored first.
    const std::int64_t height = isCore ? get16(&header[inCore::height]) : get<std::int32_t>(&header[inInfo::height]);
    if (width < 1 || width > longestSide || height == 0 || std::abs(height) > longestSide) return false;
    dib.width = static_cast<int>(width);
    dib.height = static_cast<int>(std::abs(height));
    dib.isTopDown = height < 0;
    dib.bitCount = get16(&header[isCore ? inCore::bitCount : inInfo::bitCount]);
    if (!isCore) dib.compression = get<DibCompression>(&header[inInfo::compression]);
    return true;
}

/// Reads masks and colour table, and returns where they end.
std::optional<std::size_t> parseColours(std::string_view packed, std::size_t headerSize, Dib& dib) {
    std::size_t start = headerSize;
    dib.masks = dib.bitCount == 16 ? std::array{0x7C00U, 0x03E0U, 0x001FU} : std::array{0xFF0000U, 0xFF00U, 0xFFU};
    if (dib.compression == DibCompression::BitFields) {
        // A 40 byte header is followed by its masks, so the colours start at 52. With a header of
        // 108 bytes the masks lie inside it, and the colours start at 108.
        start = std::max(start, infoHeaderSize + masksSize);  // the longer headers hold the masks themselves
        if (start > packed.size()) return {};
        dib.masks = get<decltype(dib.masks)>(&packed[infoHeaderSize]);
    }

    const bool isCore = headerSize == coreHeaderSize;
    const std::size_t entrySize = isCore ? 3 : 4;
    const std::size_t reachable = dib.bitCount <= 8 ? std::size_t{1} << dib.bitCount : 0;
    const std::size_t stated = isCore ? 0 : get32(&packed[inInfo::coloursUsed]);
    // A stated count decides where the table ends, even if it exceeds what the pixels can address.
    // With 4 bits and 20 stated entries, 16 are kept and all 20 are skipped. Above 8 bits none are
    // kept.
    const std::size_t count = stated != 0 ? stated : reachable;
    const std::size_t end = start + count * entrySize;
    if (end > packed.size()) return {};
    for (std::size_t index = 0; index < std::min(count, reachable); ++index) {
        const auto [blue, green, red] = get<std::array<std::uint8_t, 3>>(&packed[start + index * entrySize]);
        dib.colours.push_back({red, green, blue});
    }
    return end;
}

bool isKnownFormat(const Dib& dib) {
    const int bits = dib.bitCount;
    switch (dib.compression) {
        case DibCompression::None: return bits == 1 || bits == 4 || bits == 8 || bits == 16 || bits == 24 || bits == 32;
        case DibCompression::RunLength8: return bits == 8;
        case DibCompression::RunLength4: return bits == 4;
        case DibCompression::BitFields: return bits == 16 || bits == 32;
    }
    // The compression is read from the file as it stands, so it can hold a value outside the
    // enumerators.
    return false;
}

/// The colour of the pixel `x` among indexes that are packed into bytes, the first in the highest bits.
RgbaPixel indexedColour(const Dib& dib, const char* indexes, int x) {
    const int bit = x * dib.bitCount;
    // With 4 bits and x 3, `bit` is 12: byte 1 is shifted by 8 - 4 - 4 = 0, which leaves its low
    // half. An index beyond the table gives a default pixel.
    const std::size_t index =
        get<std::uint8_t>(indexes + bit / 8) >> (8 - dib.bitCount - bit % 8) & ((1U << dib.bitCount) - 1);
    return index < dib.colours.size() ? dib.colours[index] : RgbaPixel{};
}

/// The bits under the mask, spread over 0 to 255.
std::uint8_t channel(std::uint32_t pixel, std::uint32_t mask) {
    if (mask == 0) return 0;
    const int shift = std::countr_zero(mask);
    const std::uint64_t value = (pixel & mask) >> shift;
    const std::uint64_t full = mask >> shift;
    // Adding half of `full` rounds to the nearest value. Under a five bit mask, 16 becomes (4080 +
    // 15) / 31 = 132. The sum is done in 64 bits because a wide mask would overflow 32.
    return static_cast<std::uint8_t>(full == 255 ? value : (value * 255 + full / 2) / full);
}

RgbaPixel directColour(const Dib& dib, const char* row, int x) {
    const int size = dib.bitCount / 8;
    // Bytes are joined with the lowest first, so blue, green, red in a 24 bit row match the
    // default masks.
    std::uint32_t pixel = 0;
    for (int byte = 0; byte < size; ++byte)
        pixel |= std::uint32_t{get<std::uint8_t>(row + x * size + byte)} << 8 * byte;
    return {channel(pixel, dib.masks[0]), channel(pixel, dib.masks[1]), channel(pixel, dib.masks[2])};
}

void decodeRows(const Dib& dib, RgbaImage& image) {
    for (int y = 0; y < dib.height; ++y) {
        const char* row = dib.bits.data() + y * rowSize(dib.width, dib.bitCount);
        for (int x = 0; x < dib.width; ++x) {
            image.at(x, y) = dib.bitCount <= 8 ? indexedColour(dib, row, x) : directColour(dib, row, x);
        }
    }
}

/// Pixels that the runs skip stay as they are, those beyond the row's end are dropped. False when the runs break off.
bool decodeRuns(const Dib& dib, RgbaImage& image) {
    enum Escape { EndOfRow, EndOfImage, Jump };
    // The bit count must be 4 or 8 here, which `isKnownFormat` has made sure of.
    const int pixelsPerByte = 8 / dib.bitCount;
    std::string_view runs = dib.bits;
    int x = 0;
    int y = 0;
    const auto put = [&](RgbaPixel colour) {
        // Only the width needs a check. `y` changes in the escapes alone, and the loop tests it
        // again before another pixel is put.
        if (x < dib.width) image.at(x++, y) = colour;
    };
    while (y < dib.height) {
        // Data without an end mark is accepted only if the last row has been filled to its end.
        if (runs.size() < 2) return y == dib.height - 1 && x == dib.width;
        const auto [count, code] = get<std::array<std::uint8_t, 2>>(runs.data());
        std::size_t size = 2;
        if (count > 0) {
            // At 4 bits the two halves of the byte alternate, so count 5 with the byte 0x12 gives
            // the indexes 1, 2, 1, 2, 1.
            for (int pixel = 0; pixel < count; ++pixel) put(indexedColour(dib, &runs[1], pixel % pixelsPerByte));
        } else if (code == EndOfImage) {
            break;
        } else if (code == EndOfRow) {
            x = 0;
            ++y;
        } else if (code == Jump) {
            size += 2;
            if (runs.size() < size) return false;
            x = std::min(x + get<std::uint8_t>(&runs[2]), dib.width);
            y += get<std::uint8_t>(&runs[3]);
        } else {
            // Literal pixels are padded to an even number of bytes. Five of 8 bits take 55 / 16 =
            // 3 pairs, or 6 bytes.
            size += (code * dib.bitCount + 15) / 16 * 2;
            if (runs.size() < size) return false;
            for (int pixel = 0; pixel < code; ++pixel) put(indexedColour(dib, &runs[2], pixel));
        }
        runs.remove_prefix(size);
    }
    return true;
}

void turnOver(RgbaImage& image) {
    for (int y = 0; y < image.height / 2; ++y) {
        std::swap_ranges(&image.at(0, y), &image.at(0, y) + image.width, &image.at(0, image.height - 1 - y));
    }
}

}  // namespace

std::optional<Dib> parseDib(std::string_view bytes) {
    if (bytes.size() < fileHeaderSize) return {};
    // Without the leading mark the bytes are taken as a bare bitmap that begins with its
    // information header.
    const std::size_t start = bytes.starts_with(magic) ? fileHeaderSize : 0;
    const std::string_view packed = bytes.substr(start);
    if (packed.size() < coreHeaderSize) return {};
    const std::size_t headerSize = get32(packed.data());
    const bool isInfoHeader = headerSize >= infoHeaderSize && headerSize <= longestHeaderSize;
    if ((headerSize != coreHeaderSize && !isInfoHeader) || headerSize > packed.size()) return {};

    Dib dib;
    if (!parseShape(packed.substr(0, headerSize), dib)) return {};
    const std::optional<std::size_t> endOfColours = parseColours(packed, headerSize, dib);
    if (!endOfColours) return {};

    const std::size_t statedOffset = start != 0 ? get32(&bytes[inFile::pixelOffset]) : 0;
    // A stated offset counts from the start of the file, while `endOfColours` counts from the
    // header and needs `start` added.
    const std::size_t offset = statedOffset != 0 ? statedOffset : start + *endOfColours;
    // This has to come before the subtractions below, which would wrap around for an offset past
    // the end.
    if (offset > bytes.size()) return {};
    const std::size_t size = hasRuns(dib) ? bytes.size() - offset : rowSize(dib.width, dib.bitCount) * dib.height;
    if (size > bytes.size() - offset || (hasRuns(dib) && !canBeFilled(dib, size))) return {};
    dib.bits = bytes.substr(offset, size);
    return dib;
}

std::optional<Dib> ReadDibFile(const std::string& path) {
    return parseDib(platform::readWholeFile(path));
}

std::optional<RgbaImage> DibToRgba(const Dib& dib, std::uint8_t alpha) {
    if (!isKnownFormat(dib)) return {};
    RgbaImage image(dib.width, dib.height);
    if (!hasRuns(dib)) {
        decodeRows(dib, image);
    } else if (!decodeRuns(dib, image)) {
        return {};
    }
    if (dib.isTopDown) turnOver(image);
    // Set last and for the whole image, so pixels that the runs skipped get the same alpha.
    for (RgbaPixel& pixel : image.pixels) pixel.alpha = alpha;
    return image;
}

void WriteDibFile(const std::string& path, const RgbaImage& image) {
    platform::NewFile file(path);
    writeDib(file, image);
    file.commit();
}

void writeDib(platform::NewFile& file, const RgbaImage& image) {
    constexpr int bitCount = 24;
    platform::Bytes row(rowSize(image.width, bitCount));
    // For 5 by 2 pixels this is 16 * 2 = 32, and with 54 bytes of headers the file size becomes
    // 86.
    const auto imageSize = static_cast<std::uint32_t>(row.size() * image.height);

    std::array<char, fileHeaderSize + infoHeaderSize> headers{};
    magic.copy(headers.data(), magic.size());
    platform::put32(&headers[inFile::size], headers.size() + imageSize);
    platform::put32(&headers[inFile::pixelOffset], headers.size());
    char* info = &headers[fileHeaderSize];
    platform::put32(info, infoHeaderSize);
    platform::put32(info + inInfo::width, image.width);
    // A positive height says that the bottom row comes first, which fits an image whose y 0 is the
    // bottom. Header fields that are not set stay zero, meaning no compression and no colour
    // table.
    platform::put32(info + inInfo::height, image.height);
    platform::put16(info + inInfo::planes, 1);
    platform::put16(info + inInfo::bitCount, bitCount);
    platform::put32(info + inInfo::imageSize, imageSize);

    file.write(headers.data(), headers.size());
    for (int y = 0; y < image.height; ++y) {
        // Writing restarts at the front of the same buffer for each row. The padding at its end is
        // not touched, but is written along with the pixels.
        auto next = row.begin();
        for (int x = 0; x < image.width; ++x) {
            const RgbaPixel pixel = image.at(x, y);
            next = std::ranges::copy(std::array{pixel.blue, pixel.green, pixel.red}, next).out;
        }
        file.write(row.data(), row.size());
    }
}

}  // namespace viewer

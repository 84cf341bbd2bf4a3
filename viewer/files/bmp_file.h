// Bitmap files, read for backdrops and drapes and written from the rendered picture.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/file.h"
#include "viewer/scene/rgba_image.h"

namespace viewer {

enum class DibCompression : std::uint32_t { None = 0, RunLength8 = 1, RunLength4 = 2, BitFields = 3 };

/// A device-independent bitmap whose pixels are still as the file has them.
struct Dib {
    int width = 0;
    int height = 0;
    bool isTopDown = false;
    int bitCount = 0;
    DibCompression compression = DibCompression::None;
    std::vector<RgbaPixel> colours;        ///< up to 8 bits a pixel
    std::array<std::uint32_t, 3> masks{};  ///< from 16 bits: those of red, green and blue
    std::string bits;                      ///< all rows, each padded to 4 bytes; or runs
};

/// Parses a bitmap with or without its file header. Nothing when the bytes are none, or too few for its size.
std::optional<Dib> parseDib(std::string_view bytes);
/// The same from a file; throws a platform::FileError when that cannot be read.
std::optional<Dib> ReadDibFile(const std::string& path);

/// Decodes the pixels; an index beyond the colour table gives black. Nothing when depth and compression don't go
/// together, or runs are cut short.
std::optional<RgbaImage> DibToRgba(const Dib& dib, std::uint8_t alpha = 255);

/// Writes a bitmap of 24 bits a pixel. Throws a platform::FileError, and an older file then stays as it was.
void WriteDibFile(const std::string& path, const RgbaImage& image);
/// The same into a file that the caller commits.
void writeDib(platform::NewFile& file, const RgbaImage& image);

}  // namespace viewer

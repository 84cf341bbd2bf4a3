/*
 * Builds bitmaps byte by byte, reads them through parseDib and DibToRgba, and compares the pixels
 * as a string of letters. The same samples are then damaged at random, to show that a picture
 * comes out whole or not at all. The last test goes the other way and checks the written bytes,
 * also when the disk is full.
 */
#include "viewer/files/bmp_file.h"

#include <gmock/gmock.h>

#include <random>

#include "harness/scratch.h"
#include "platform/file.h"

namespace viewer {
namespace {

using namespace std::string_literals;

// Takes the first four bytes of each number, which are its low half on a little-endian machine:
// 0xF800 becomes 00 F8 00 00.
std::string words(std::initializer_list<std::int64_t> numbers) {
    std::string bytes;
    for (const std::int64_t& number : numbers) bytes.append(reinterpret_cast<const char*>(&number), 4);
    return bytes;
}

// The third number packs two 16-bit fields, one plane and the bit depth. `size` changes only what
// the header claims, so a sample with a longer header appends the rest itself.
std::string info(int width, int height, int bits, int compression = 0, int colours = 0, int size = 40) {
    return words({size, width, height, 1 | bits << 16, compression, 0, 0, 0, colours, 0});
}

/// A letter for each pixel, from the bottom row; "-" when the bytes are refused.
std::string lettersOf(const std::string& bytes) {
    const std::optional<Dib> dib = parseDib(bytes);
    const std::optional<RgbaImage> image = dib ? DibToRgba(*dib) : std::nullopt;
    if (!image) return "-";
    const std::pair<RgbaPixel, char> known[] = {
        {{255, 0, 0, 255}, 'r'}, {{0, 255, 0, 255}, 'g'}, {{0, 0, 255, 255}, 'b'}, {{0, 0, 0, 255}, '.'}};
    std::string letters;
    for (const RgbaPixel pixel : image->pixels) {
        const auto* found = std::ranges::find(known, pixel, &std::pair<RgbaPixel, char>::first);
        letters += found != std::end(known) ? found->second : '?';
    }
    return letters;
}

// A colour table in the file's order of blue, green, red and a spare byte: index 0 is red, index 1
// green.
const std::string redGreen = words({0xFF0000, 0x00FF00});

// An underscore stands for a byte that must not matter, such as row padding. In "1 bit", A0 is
// binary 101 and then zeros, hence "grg". In "runs of 8 bits", three literal pixels and a run of
// one give "grgr"; after the end of the line a jump of two leaves black pixels, and a run of nine
// is cut to the two that still fit.
const std::tuple<const char*, std::string, const char*> samples[] = {
    {"24 bits", info(1, 2, 24) + "\0\0\xFF_\xFF\0\0_"s, "rb"},
    {"top down", info(1, -2, 24) + "\0\0\xFF_\xFF\0\0_"s, "br"},
    {"file header and a gap", "BM" + words({0, 0, 58}) + info(1, 1, 32) + words({7, 0xFF00}), "g"},
    {"1 bit", info(3, 1, 1) + redGreen + "\xA0___", "grg"},
    {"4 bits, one beyond the table", info(3, 1, 4, 0, 2) + redGreen + "\x10\x70__", "gr."},
    {"8 bits", info(2, 1, 8, 0, 2) + redGreen + "\1\0__"s, "gr"},
    {"core header", words({12, 2 | 1 << 16, 1 | 1 << 16}) + "\xFF\0\0\0\0\xFF\x40___"s, "br"},
    {"555", info(2, 1, 16) + words({0x03E0'7C00}), "rg"},
    {"565", info(2, 1, 16, 3) + words({0xF800, 0x07E0, 0x001F, 0x001F'07E0}), "gb"},
    {"long header", info(1, 1, 32, 3, 0, 124) + words({0xFF, 0xFF00, 0xFF0000}) + std::string(72, 0) + words({0xFF}),
     "r"},
    {"runs of 8 bits", info(4, 2, 8, 1, 2) + redGreen + "\0\3\1\0\1_\1\0\0\0\0\2\2\0\x09\1\0\1"s, "grgr..gg"},
    {"runs of 4 bits", info(6, 1, 4, 2, 2) + redGreen + "\3\x01\0\3\x11\x00\0\1"s, "rgrggr"},
    {"a jump outside", info(1, 1, 8, 1, 2) + redGreen + "\0\2\x7F\x7F\5\1"s, "."},
    {"runs cut short", info(4, 2, 8, 1, 2) + redGreen + "\0\x09\1\1"s, "-"},
    {"runs that cannot fill it", info(2000, 2000, 8, 1, 2) + redGreen + "\5\1\0\1"s, "-"},
    {"rows cut short", info(1, 2, 24) + "1234567", "-"},
    {"no width", info(0, 1, 24) + "1234", "-"},
    {"too high", info(1, -32768, 1) + redGreen + std::string(4 * 32768, 0), "-"},
    {"endless table", info(1, 1, 8, 0, -1) + redGreen + "1234", "-"},
    {"7 bits", info(1, 1, 7, 0, 2) + redGreen + "1234", "-"},
    {"unknown compression", info(1, 1, 24, 4) + "1234", "-"},
    {"unknown header", info(1, 1, 24, 0, 0, 20) + "1234", "-"},
};

TEST(BmpFile, ReadsEveryDepthAndRefusesNonsense) {
    for (const auto& [name, bytes, letters] : samples) EXPECT_EQ(lettersOf(bytes), letters) << name;
}

TEST(BmpFile, DamageGivesAWholePictureOrNone) {
    std::mt19937 random(5);
    for (const auto& [name, sound, letters] : samples) {
        for (int round = 0; round < 300; ++round) {
            // Every third round cuts the sample to between 1 and 100 bytes; at least one must
            // remain for the modulo below. The fixed seed makes a failure repeatable.
            std::string bytes = sound.substr(0, round % 3 == 0 ? 1 + random() % 100 : 200);
            bytes[random() % bytes.size()] = static_cast<char>(random());
            const std::optional<Dib> dib = parseDib(bytes);
            const std::optional<RgbaImage> image = dib ? DibToRgba(*dib) : std::nullopt;
            ASSERT_TRUE(!image || std::ssize(image->pixels) == dib->width * dib->height) << name;
        }
    }
}

TEST(BmpFile, WritesExactBytesOrNothing) {
    const harness::ScratchFolder folder;
    RgbaImage image(1, 2, {1, 2, 3, 255});
    image.at(0, 1) = {4, 5, 6, 255};
    WriteDibFile(folder.path("a.bmp"), image);
    EXPECT_EQ(folder.read("a.bmp"),
              "BM" + words({62, 0, 54, 40, 1, 2, 1 | 24 << 16, 0, 8, 0, 0, 0, 0}) + "\3\2\1\0\6\5\4\0"s);

    // A picture of 50 by 50 needs far more than 100 bytes. The failed write must leave the earlier
    // a.bmp readable and no partial file beside it.
    const harness::FileSizeLimit fullDisk(100);
    EXPECT_THROW(WriteDibFile(folder.path("a.bmp"), RgbaImage(50, 50)), platform::FileError);
    EXPECT_EQ(DibToRgba(ReadDibFile(folder.path("a.bmp")).value()), image);
    EXPECT_THAT(folder.names(), testing::ElementsAre("a.bmp"));
}

}  // namespace
}  // namespace viewer

#include "tables/geo/store/crc32.h"

#include <array>

#include "platform/bytes.h"

namespace tabrix::geo {
namespace {

constexpr std::uint32_t reflectedPolynomial = 0xEDB88320;

/// Table n holds the CRC of each byte followed by n zeros (slicing; Kounavis and Berry, 2005).
constexpr auto tables = [] {
    std::array<std::array<std::uint32_t, 256>, 16> result{};
    for (std::uint32_t byte = 0; byte < 256; ++byte) {
        std::uint32_t crc = byte;
        for (auto& table : result) {
            for (int bit = 0; bit < 8; ++bit) crc = (crc >> 1) ^ (crc & 1 ? reflectedPolynomial : 0);
            table[byte] = crc;
        }
    }
    return result;
}();

/// The share of eight bytes that have `behind` more bytes behind them.
std::uint32_t slice(std::uint64_t word, std::size_t behind) {
    std::uint32_t crc = 0;
    for (std::size_t i = 0; i < 8; ++i) crc ^= tables[behind + 7 - i][(word >> 8 * i) & 0xFF];
    return crc;
}

}  // namespace

std::uint32_t crc32(ByteSpan bytes, std::uint32_t before) {
    std::uint32_t crc = ~before;
    for (; bytes.size() >= 16; bytes = bytes.subspan(16)) {
        crc = slice(platform::get64(&bytes[8]), 0) ^ slice(platform::get64(&bytes[0]) ^ crc, 8);
    }
    for (const std::uint8_t byte : bytes) crc = (crc >> 8) ^ tables[0][(crc ^ byte) & 0xFF];
    return ~crc;
}

}  // namespace tabrix::geo

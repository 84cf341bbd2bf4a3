#pragma once

#include <cstdint>
#include <span>

#include "platform/door.h"

namespace tabrix LU_DOOR {
namespace geo {

using ByteSpan = std::span<const std::uint8_t>;

/// The CRC-32 of IEEE 802.3. `before` is that of the bytes that went before.
std::uint32_t crc32(ByteSpan bytes, std::uint32_t before = 0);

}  // namespace geo
}  // namespace tabrix

// Numbers as files hold them: little-endian, at any alignment. The caller has checked that the bytes are there.
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <vector>

namespace platform {

static_assert(std::endian::native == std::endian::little, "rows of cells are read and written as they lie in memory");

using Bytes = std::vector<std::uint8_t>;

/// Reads a number of any type, the signed ones too: `get<std::int16_t>(at)`.
template <class Number>
Number get(const void* at) {
    Number value;
    std::memcpy(&value, at, sizeof value);
    return value;
}

template <class Number>
void put(void* at, std::type_identity_t<Number> value) {
    std::memcpy(at, &value, sizeof value);
}

template <class Number>
void append(Bytes& bytes, std::type_identity_t<Number> value) {
    bytes.resize(bytes.size() + sizeof value);
    put<Number>(bytes.data() + bytes.size() - sizeof value, value);
}

// clang-format off
inline std::uint16_t get16(const void* at) { return get<std::uint16_t>(at); }
inline std::uint32_t get32(const void* at) { return get<std::uint32_t>(at); }
inline std::uint64_t get64(const void* at) { return get<std::uint64_t>(at); }
inline float getF32(const void* at) { return get<float>(at); }
inline double getF64(const void* at) { return get<double>(at); }

inline void put16(void* at, std::uint16_t value) { put<std::uint16_t>(at, value); }
inline void put32(void* at, std::uint32_t value) { put<std::uint32_t>(at, value); }
inline void putF32(void* at, float value) { put<float>(at, value); }
inline void putF64(void* at, double value) { put<double>(at, value); }
// clang-format on

}  // namespace platform

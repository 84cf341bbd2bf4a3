#pragma once

// A writer and a reader of packed little-endian fields with one interface, so that a layout is written down once, as a
// function over either, and both directions agree.

#include <algorithm>
#include <array>
#include <cstring>
#include <string>
#include <type_traits>
#include <vector>

#include "platform/bytes.h"
#include "tables/geo/store/crc32.h"
#include "tables/geo/systems/plane.h"

namespace tabrix::geo {

/// What lies in memory as it does in the file: numbers, and points, which are two of them.
template <class Field>
concept PlainField = std::is_arithmetic_v<Field> || std::is_enum_v<Field> || std::is_same_v<Field, IntPoint>;
static_assert(sizeof(IntPoint) == 2 * sizeof(std::int32_t));

/// Appends fields to a buffer.
class FieldWriter {
public:
    explicit FieldWriter(platform::Bytes& bytes) : bytes_(bytes) {}

    template <PlainField... Field>
    void operator()(const Field&... field) {
        std::array<std::uint8_t, (sizeof(Field) + ...)> packed;
        std::uint8_t* at = packed.data();
        ((platform::put<Field>(at, field), at += sizeof(Field)), ...);
        bytes_.insert(bytes_.end(), packed.begin(), packed.end());
    }

    void flag(bool value) { (*this)(std::uint8_t{value}); }

    /// The elements of a vector or string, which has `count` of them.
    template <class Run>
    void run(const Run& elements, std::size_t count) {
        const auto* first = reinterpret_cast<const std::uint8_t*>(elements.data());
        bytes_.insert(bytes_.end(), first, first + count * sizeof elements[0]);
    }

    void require(bool) {}

private:
    platform::Bytes& bytes_;
};

/// Reads fields from bytes, and never beyond them: there it gives zeros, and is no longer good.
class FieldReader {
public:
    explicit FieldReader(ByteSpan bytes) : rest_(bytes) {}

    bool good() const { return good_; }

    template <PlainField... Field>
    void operator()(Field&... field) {
        const std::uint8_t* at = take((sizeof(Field) + ...)).data();
        if (good_) {
            ((field = platform::get<Field>(at), at += sizeof(Field)), ...);
        } else {
            ((field = Field{}), ...);
        }
    }

    void flag(bool& value) {
        std::uint8_t byte = 0;
        (*this)(byte);
        value = byte != 0;
    }

    template <class Run>
    void run(Run& elements, std::size_t count) {
        const ByteSpan bytes = take(count * sizeof elements[0]);
        elements.resize(good_ ? count : 0);
        if (!elements.empty()) std::memcpy(elements.data(), bytes.data(), bytes.size());
    }

    ByteSpan take(std::size_t size) {
        require(size <= rest_.size());
        const ByteSpan taken = rest_.first(std::min(size, rest_.size()));
        rest_ = rest_.subspan(taken.size());
        return taken;
    }

    void require(bool condition) { good_ = good_ && condition; }

private:
    ByteSpan rest_;
    bool good_ = true;
};

template <class Stream, class Rect>
void rectFields(Stream& stream, Rect& rect) {
    stream(rect.xMin, rect.yMin, rect.xMax, rect.yMax);
}

}  // namespace tabrix::geo

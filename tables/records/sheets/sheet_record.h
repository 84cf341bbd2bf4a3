#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "platform/bytes.h"

namespace tabrix {

/// Thrown where a worksheet's bytes are not what its format says.
struct DamagedWorksheet {};

/// One record of an Excel or Lotus file: a type and a length of 16 bits each, then the body. Whatever reaches beyond
/// the body or the file throws `DamagedWorksheet`.
class SheetRecord {
public:
    static constexpr std::size_t headerSize = 4;

    SheetRecord(std::string_view file, std::size_t offset) : file_(file), offset_(offset) {
        const std::string_view header = cut(file, offset, headerSize);
        type_ = platform::get16(header.data());
        body_ = cut(file, offset + headerSize, platform::get16(header.data() + 2));
    }

    int type() const { return type_; }
    std::size_t size() const { return body_.size(); }
    std::size_t offset() const { return offset_; }
    std::size_t end() const { return offset_ + headerSize + size(); }
    SheetRecord next() const { return {file_, end()}; }

    std::string_view bytes(std::size_t at, std::size_t count) const { return cut(body_, at, count); }
    std::string_view bytesFrom(std::size_t at) const { return cut(body_, at, size() - at); }
    template <class Number>
    Number get(std::size_t at) const {
        return platform::get<Number>(bytes(at, sizeof(Number)).data());
    }
    int byte(std::size_t at) const { return get<std::uint8_t>(at); }
    int word(std::size_t at) const { return get<std::uint16_t>(at); }

private:
    static std::string_view cut(std::string_view whole, std::size_t at, std::size_t count) {
        if (at > whole.size() || count > whole.size() - at) throw DamagedWorksheet();
        return whole.substr(at, count);
    }

    std::string_view file_;
    std::size_t offset_;
    int type_;
    std::string_view body_;
};

}  // namespace tabrix

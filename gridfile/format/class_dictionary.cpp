#include "gridfile/format/class_dictionary.h"

#include <algorithm>
#include <limits>
#include <string_view>

#include "gridfile/format/status.h"

namespace gridfile {
namespace {

constexpr std::size_t colourBlockSize = 5;

/// Hands out a file's bytes in order, from few large reads.
class ReadAhead {
public:
    ReadAhead(const platform::File& file, std::uint64_t offset) : file_(file), offset_(offset) {}

    /// Valid until the next call.
    const std::uint8_t* take(std::size_t size) {
        if (buffer_.size() - next_ < size) refill(size);
        next_ += size;
        return buffer_.data() + next_ - size;
    }

private:
    static constexpr std::size_t chunkSize = 1 << 16;  // holds the longest text

    void refill(std::size_t needed) {
        offset_ += next_;
        next_ = 0;
        buffer_.resize(chunkSize);
        buffer_.resize(withFileStatus([&] { return file_.readSomeAt(offset_, buffer_.data(), chunkSize); }));
        if (buffer_.size() < needed) throw StatusError(status::readFailed, file_.path() + " ends within its classes");
    }

    const platform::File& file_;
    std::uint64_t offset_;  ///< Of the buffer's first byte
    platform::Bytes buffer_;
    std::size_t next_ = 0;
};

ClassEntry readEntry(ReadAhead& bytes, StorageKind storage) {
    ClassEntry entry;
    entry.number = platform::get16(bytes.take(2));
    const std::uint8_t* colour = bytes.take(colourBlockSize);
    entry.colour = {colour[1], colour[2], colour[3]};
    if (hasNumericClasses(storage)) {
        entry.value = platform::getF64(bytes.take(8));
    } else {
        const std::size_t length = platform::get16(bytes.take(2));
        entry.text.assign(reinterpret_cast<const char*>(bytes.take(length)), length);
    }
    return entry;
}

}  // namespace

std::vector<ClassEntry> readDictionary(const platform::File& file, const GridFileHeader& header) {
    ReadAhead bytes(file, header.endOfCells());
    const std::size_t count = platform::get16(bytes.take(2));
    std::vector<ClassEntry> entries;
    while (entries.size() < count) entries.push_back(readEntry(bytes, header.storage));
    return entries;
}

GridFault checkDictionary(std::span<const ClassEntry> entries, StorageKind storage) {
    if (bytesPerCell(storage) == 1 && entries.size() > std::numeric_limits<std::uint8_t>::max()) {
        return GridFault::DictionaryTooLarge;
    }
    std::uint16_t before = 0;
    for (const ClassEntry& entry : entries) {
        if (entry.number <= before) return GridFault::DictionaryOrder;
        before = entry.number;
    }
    return GridFault::None;
}

platform::Bytes dictionaryImage(std::span<const ClassEntry> entries, StorageKind storage) {
    platform::Bytes image;
    platform::append<std::uint16_t>(image, static_cast<std::uint16_t>(entries.size()));
    for (const ClassEntry& entry : entries) {
        platform::append<std::uint16_t>(image, entry.number);
        image.insert(image.end(), {0, entry.colour.red, entry.colour.green, entry.colour.blue, 0});
        if (hasNumericClasses(storage)) {
            platform::append<double>(image, entry.value);
        } else {
            const auto text = std::string_view(entry.text).substr(0, std::numeric_limits<std::uint16_t>::max());
            platform::append<std::uint16_t>(image, static_cast<std::uint16_t>(text.size()));
            image.insert(image.end(), text.begin(), text.end());
        }
    }
    return image;
}

}  // namespace gridfile

#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "platform/file.h"
#include "tables/geo/store/map_format.h"
#include "tables/geo/store/object_store.h"

namespace tabrix::geo {

/// An open .MAP file: records are only ever appended, through a buffer. Failures throw `platform::FileError`.
class MapLog {
public:
    /// Opens the file; one that is no .MAP throws `TableError` 505.
    MapLog(const std::string& path, StoreMode mode);

    const MapHeader& header() const { return header_; }
    /// Where the next record will stand.
    std::uint64_t size() const { return written_ + pending_.size(); }

    /// Bytes of the file or of the buffer, fewer if the file has been cut short; valid until the next use of `reader`
    /// or the next append. Reading on from where one stopped reads ahead ever further; a jump reads no more than is
    /// asked for.
    ByteSpan read(ObjectReadContext& reader, std::uint64_t offset, std::size_t count) const;

    /// Visits the intact records from `offset` on, stepping over damage. Returns where the last of them ends.
    /// Throws `TableError` 505 for more false records than any accident makes.
    std::uint64_t replay(std::uint64_t offset,
                         const std::function<void(std::uint64_t, const RecordHead&)>& visit) const;

    /// Drops a torn write, before anything is appended.
    void cutAt(std::uint64_t size);
    /// Appends the record of a row's object. When it throws, nothing was appended.
    RecordHead append(const MapObject& object, int row);
    /// Returns when all that was appended is on the disk.
    void sync();

private:
    void reserve();
    void flush();

    platform::File file_;
    MapHeader header_;
    std::uint64_t opening_;
    std::uint64_t written_ = 0;
    std::uint64_t reserved_ = 0;
    platform::Bytes pending_;
};

}  // namespace tabrix::geo

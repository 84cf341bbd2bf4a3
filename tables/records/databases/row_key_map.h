#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "platform/file.h"

namespace tabrix {

/// Which record of a database each row number means, so that a row keeps its number, and its object, whatever other
/// programs add or delete. The file, ".aid" beside the .TAB, holds one key of 32 bits for each row, and 0 for none.
/// Failures throw `platform::FileError`.
class RowKeyMap {
public:
    /// A map without rows, whose file is not touched yet.
    explicit RowKeyMap(const std::string& tabPath);

    void load();
    /// Keeps other writers off until `release`, and takes over the rows that they have added since `load`. A file that
    /// is in use fails as denied.
    void claim();
    void release() { claim_ = {}; }
    /// The file with all keys, which takes the place of an old one when it is committed.
    platform::NewFile rewritten() const;
    /// Adds to the file the keys that it lacks. Without a claim this fails while another has one, and does nothing when
    /// others have written to the file.
    void save();
    /// Returns when what was saved is on the disk.
    void sync();

    std::int32_t rowCount() const { return static_cast<std::int32_t>(keys_.size()); }
    std::int32_t keyOf(std::int32_t row) const { return keys_.at(row - 1); }
    /// The highest key of any row, and at least 0.
    std::int32_t highestKey() const { return highestKey_; }

    /// Gives a row to each of these keys that has none.
    void addUnknown(std::span<const std::int32_t> sortedKeys);
    void add(std::int32_t key);
    /// Takes back the rows behind `rowCount`, in the file too if it can.
    void cutTo(std::int32_t rowCount) noexcept;

private:
    void write();

    std::string path_;
    platform::File file_;
    platform::File claim_;  ///< Open for reading, since whoever may not write the file can still hold it.
    std::vector<std::int32_t> keys_;
    std::size_t savedCount_ = 0;
    std::int32_t highestKey_ = 0;
};

}  // namespace tabrix

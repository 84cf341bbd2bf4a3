#include "tables/records/databases/row_key_map.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "platform/bytes.h"
#include "platform/patience.h"
#include "tables/errors/cleanup.h"
#include "tables/files/file_paths.h"

namespace tabrix {
namespace {

constexpr std::size_t entrySize = sizeof(std::int32_t);

platform::Bytes bytesOf(std::span<const std::int32_t> keys) {
    platform::Bytes bytes;
    for (const std::int32_t key : keys) platform::append<std::int32_t>(bytes, key);
    return bytes;
}

}  // namespace

RowKeyMap::RowKeyMap(const std::string& tabPath)
    : path_(NormalisePath(ChangeExtensionByKind(tabPath, FileKind::Aid))) {}

void RowKeyMap::load() {
    if (!isRegularFile(path_)) {
        throw platform::FileError(platform::FileStep::Open, platform::FileFailure::Missing, path_, "no such file");
    }
    const std::string bytes = platform::readWholeFile(path_);
    keys_.clear();
    for (std::size_t at = 0; at + entrySize <= bytes.size(); at += entrySize) {
        add(platform::get<std::int32_t>(&bytes[at]));
    }
    savedCount_ = keys_.size();
}

platform::NewFile RowKeyMap::rewritten() const {
    platform::NewFile file(path_, platform::Naming::Exact);
    const platform::Bytes bytes = bytesOf(keys_);
    if (!bytes.empty()) file.write(bytes.data(), bytes.size());
    file.complete();
    return file;
}

void RowKeyMap::claim() {
    release();
    claim_ = platform::patiently(
        [&] { return platform::File(path_, platform::OpenMode::Read, platform::Sharing::DenyAll); });
    std::vector<std::int32_t> known = std::exchange(keys_, {});
    load();
    std::ranges::sort(known);
    addUnknown(known);
}

void RowKeyMap::save() {
    if (savedCount_ == keys_.size()) return;
    if (claim_.isOpen()) return write();
    const platform::File claim(path_, platform::OpenMode::Read, platform::Sharing::DenyAll);
    if (claim.size() == savedCount_ * entrySize) write();
}

void RowKeyMap::write() {
    // Never through a link: even a reader saves, and the keys may be of a stranger's choice.
    if (!file_.isOpen())
        file_ = platform::File(path_, platform::OpenMode::Update, platform::Sharing::All, platform::Naming::Exact);
    const platform::Bytes bytes = bytesOf(std::span(keys_).subspan(savedCount_));
    file_.writeAt(savedCount_ * entrySize, bytes.data(), bytes.size());
    savedCount_ = keys_.size();
}

void RowKeyMap::sync() {
    if (file_.isOpen()) file_.sync();
}

void RowKeyMap::addUnknown(std::span<const std::int32_t> sortedKeys) {
    std::vector<std::int32_t> known = keys_;
    if (!std::ranges::is_sorted(known)) std::ranges::sort(known);
    std::vector<std::int32_t> unknown;
    std::ranges::set_difference(sortedKeys, known, std::back_inserter(unknown));
    for (const std::int32_t key : unknown) add(key);
}

void RowKeyMap::add(std::int32_t key) {
    keys_.push_back(key);
    highestKey_ = std::max(highestKey_, key);
}

void RowKeyMap::cutTo(std::int32_t rowCount) noexcept {
    keys_.resize(rowCount);
    savedCount_ = std::min(savedCount_, keys_.size());
    // A key that stays in the file for want of this only makes a row that reads as deleted.
    if (file_.isOpen()) attempt([&] { file_.setSize(savedCount_ * entrySize); });
}

}  // namespace tabrix

#include "tables/index/key_walk.h"

#include <limits>

namespace tabrix {

void KeyWalk::standBeside(IndexKey key, bool behind) {
    key_ = std::move(key);
    row_ = behind ? std::numeric_limits<std::int32_t>::max() : 0;
    onEntry_ = false;
}

void KeyWalk::standAtEnd(const IndexTree& tree, bool behind) {
    standBeside(IndexKey(tree.keyLength(), behind ? 0xFF : 0), behind);
}

std::int32_t KeyWalk::step(IndexTree& tree, bool forward, const RowMap& mapRow) {
    IndexPosition position;
    if (!onEntry_ || !tree.seekEntry(position, key_.data(), row_)) {
        tree.seek(position, key_.data(), row_);
    } else if (!forward) {
        tree.previous(position);
    }
    const auto take = [&] { return forward ? tree.next(position) : tree.previous(position); };
    for (IndexTree::Entry entry = take(); entry.key != nullptr; entry = take()) {
        const std::int32_t mapped = mapRow(entry);
        if (mapped == 0) continue;
        // The next step finds its place by key and row, and would go round in circles between two entries of both.
        if (IndexPosition found;
            !tree.seekEntry(found, entry.key, entry.row) || tree.previous(found).key != entry.key) {
            throw IndexUnusable("A row has two entries");
        }
        key_.assign(entry.key, entry.key + tree.keyLength());
        row_ = entry.row;
        onEntry_ = true;
        return mapped;
    }
    standAtEnd(tree, forward);
    return 0;
}

std::int32_t KeyWalk::move(IndexTree& tree, KeyCommand command, const IndexKey& key, const RowMap& mapRow) {
    using enum KeyCommand;
    if (key_.size() != tree.keyLength()) standAtEnd(tree, false);
    const bool forward = command <= NextEqual || command == First || command == GoFirst;
    const bool searches = command == Find || command == FindLast;

    if (searches) standBeside(key, !forward);
    if (command >= First && command <= GoLast) standAtEnd(tree, !forward);
    if (command == GoFirst || command == GoLast) return 0;
    if (onEntry_ && (command == NextDistinct || command == PreviousDistinct)) standBeside(key_, forward);

    const std::int32_t row = step(tree, forward, mapRow);
    if (!TakesKey(command) || (row != 0 && key_ == key)) return row;
    if (searches) standBeside(key, false);
    return 0;
}

}  // namespace tabrix

#pragma once

#include <cstdint>
#include <functional>

#include "platform/door.h"
#include "tables/index/index_tree.h"

namespace tabrix LU_DOOR {

enum class KeyCommand : std::uint8_t {
    Find = 1,  ///< The first entry of the given key.
    Next = 2,
    NextDistinct = 3,  ///< The next entry of another key.
    NextEqual = 4,     ///< The next entry, found only when it has the given key.
    Previous = 5,
    PreviousDistinct = 6,
    PreviousEqual = 7,
    First = 8,
    Last = 9,
    GoFirst = 10,  ///< Before the first entry; finds nothing.
    GoLast = 11,
    FindLast = 12,
};

/// Whether a command looks at the key that it is given.
constexpr bool TakesKey(KeyCommand command) {
    using enum KeyCommand;
    return command == Find || command == FindLast || command == NextEqual || command == PreviousEqual;
}

/// A walk through a tree in the order of its keys, either way. It remembers its entry and not a place in a page, so the
/// tree may change between its steps. It begins before the first entry.
class KeyWalk {
public:
    /// Gives the number that stands for an entry's row, or 0 to have the entry passed over.
    using RowMap = std::function<std::int32_t(const IndexTree::Entry&)>;

    /// The mapped row of the entry found, or 0. A search that fails leaves the walk where the key would stand.
    std::int32_t move(IndexTree& tree, KeyCommand command, const IndexKey& key, const RowMap& mapRow);

private:
    void standBeside(IndexKey key, bool behind);
    void standAtEnd(const IndexTree& tree, bool behind);
    std::int32_t step(IndexTree& tree, bool forward, const RowMap& mapRow);

    IndexKey key_;
    std::int32_t row_ = 0;
    bool onEntry_ = false;
};

}  // namespace tabrix

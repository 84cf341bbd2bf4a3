#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "platform/door.h"
#include "tables/index/index_entries.h"
#include "tables/index/index_node.h"

namespace tabrix LU_DOOR {

/// What the file's header says of one tree.
struct IndexSlot {
    std::uint32_t root = 0;        ///< 0 for a free slot.
    std::uint32_t maxEntries = 0;  ///< Of a page; odd, so that an overfull page splits evenly.
    std::uint32_t depth = 0;       ///< 1 when the root is a leaf.
    std::uint32_t keyLength = 0;

    /// A slot whose tree is yet to be built.
    static IndexSlot forKeys(std::size_t keyLength, std::uint32_t pageSize);
};

inline constexpr std::uint32_t maxIndexDepth = 32;

/// A place between two entries of a tree: the way to it from the root. Every change of the tree makes it void.
struct IndexPosition {
    struct Step {
        IndexNode node;
        /// The child that the way takes; in the leaf, the entry behind the place.
        std::uint32_t entry = 0;
    };
    /// The steps of that way by height, the leaf first.
    std::array<Step, maxIndexDepth> steps;
    std::size_t leavesPassed = 0;
};

/// A B+-tree that maps keys to rows, as a view of its slot and the file's pages. Equal keys stand in the order of their
/// rows, so that every operation takes logarithmic time however many rows share a key; in files from elsewhere they
/// may not, and are then found by walking. Every page is checked when it is first met. Throws `IndexUnusable`.
///
/// Keys are given as the address of `keyLength` bytes.
class IndexTree {
public:
    struct Entry {
        const std::uint8_t* key = nullptr;  ///< Null at either end of the tree.
        std::int32_t row = 0;
    };

    IndexTree(IndexPages& pages, IndexSlot& slot, int number) : pages_(pages), slot_(slot), number_(number) {}

    std::size_t keyLength() const { return slot_.keyLength; }
    bool isKey(const Entry& entry, const std::uint8_t* key) const;

    /// Moves to the place behind all entries of smaller keys, and of this key up to this row.
    void seek(IndexPosition& position, const std::uint8_t* key, std::int32_t row = 0);
    /// Moves to the place behind that very entry; false when there is none.
    bool seekEntry(IndexPosition& position, const std::uint8_t* key, std::int32_t row);
    /// The entry behind or before the place, which moves over it.
    Entry next(IndexPosition& position);
    Entry previous(IndexPosition& position);
    bool contains(const std::uint8_t* key);
    bool contains(const std::uint8_t* key, std::int32_t row);

    void insert(const std::uint8_t* key, std::int32_t row);
    /// Adds sorted entries whose rows lie behind all in the tree; with `unique` only those whose key the tree lacks.
    void append(IndexEntries& entries, bool unique);
    /// Removes an entry; false when there is no such entry.
    bool erase(const std::uint8_t* key, std::int32_t row);

    /// Makes the tree of a slot that has no root from sorted entries, with full pages.
    void build(const IndexEntries& entries);
    /// Gives all pages back and leaves the slot without a root.
    void release();

private:
    IndexNode node(std::uint32_t offset, std::uint32_t height, const std::uint8_t* lowest = nullptr,
                   const std::uint8_t* highest = nullptr);
    IndexNode root() { return node(slot_.root, slot_.depth - 1); }
    IndexNode child(const IndexNode& parent, std::uint32_t entry, std::uint32_t parentHeight);
    IndexNode newNode(std::uint32_t height);
    const IndexNode& change(const IndexNode& node);
    std::uint32_t roleAt(std::uint32_t height) const;
    void check(const IndexNode& node, std::uint32_t height, const std::uint8_t* lowest,
               const std::uint8_t* highest) const;

    bool hidesEntry(const IndexNode& leaf) const;
    bool beginsBehind(IndexNode node, std::uint32_t entry, std::uint32_t height, std::int32_t row);
    bool enterNeighbourLeaf(IndexPosition& position, bool forward);

    bool advanceInLeaf(IndexPosition& position, const std::uint8_t* key) const;
    bool insertAt(IndexPosition& position, const std::uint8_t* key, std::uint32_t value);
    void link(const IndexNode& left, std::uint32_t rightOffset, std::uint32_t height);
    IndexNode split(const IndexPosition::Step& step, std::uint32_t height, const std::uint8_t* key,
                    std::uint32_t value);
    void growRoot(const IndexNode& right);
    void passFirstKeyUp(const IndexPosition& position);
    void refill(const IndexPosition::Step& parent, std::uint32_t height);
    std::vector<IndexNode> takeLeaves();
    void merge(const IndexEntries& entries);
    template <class NextEntry>
    void buildFrom(std::size_t count, NextEntry nextEntry);
    template <class NextEntry>
    std::vector<IndexNode> buildLevel(std::size_t count, std::uint32_t height, NextEntry nextEntry);

    IndexPages& pages_;
    IndexSlot& slot_;
    int number_;
};

}  // namespace tabrix

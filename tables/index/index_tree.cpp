#include "tables/index/index_tree.h"

#include <algorithm>
#include <utility>

namespace tabrix {
namespace {

constexpr std::array<std::uint8_t, 256> zeroKey{};
/// Of a page that has been taken out of its tree. No tree has the number 0.
constexpr std::uint32_t takenRole = 1;

/// A key that is compared with many others, most of which its first eight bytes tell apart.
class SoughtKey {
public:
    SoughtKey(const std::uint8_t* key, std::size_t length) : key_(key), length_(length) {
        std::array<std::uint8_t, sizeof prefix_> start{};
        std::copy_n(key, std::min(length, start.size()), start.begin());
        prefix_ = KeyPrefix(start.data(), length);
    }

    /// Whether a key in a page is the larger; for an equal one `onTie` decides.
    template <class OnTie>
    bool isBelow(const std::uint8_t* stored, OnTie onTie) const {
        const std::uint64_t prefix = KeyPrefix(stored, length_);
        if (prefix != prefix_) return prefix > prefix_;
        const int order = CompareKeyTails(stored, key_, length_);
        return order != 0 ? order > 0 : onTie();
    }

private:
    const std::uint8_t* key_;
    std::size_t length_;
    std::uint64_t prefix_;
};

/// The first of the numbers from `first` to before `end` of which a growing predicate holds, else `end`.
template <class Predicate>
std::uint32_t firstWhere(std::uint32_t first, std::uint32_t end, Predicate holds) {
    while (first < end) {
        const std::uint32_t middle = (first + end) / 2;
        if (holds(middle)) {
            end = middle;
        } else {
            first = middle + 1;
        }
    }
    return first;
}

/// Null stands for no bound.
void requireOrder(const std::uint8_t* a, const std::uint8_t* b, std::size_t keyLength) {
    if (a != nullptr && b != nullptr && std::memcmp(a, b, keyLength) > 0) throw IndexUnusable("Keys are unsorted");
}

/// A damaged count or link above the leaves shows as two leaves that the tree has side by side, and their links don't.
void requireNeighbours(const IndexNode& left, const IndexNode& right) {
    if (left.next() != right.offset() || right.previous() != left.offset()) throw IndexUnusable("Leaves are missing");
}

bool standsBefore(const IndexNode& a, std::uint32_t entryOfA, const IndexNode& b, std::uint32_t entryOfB,
                  std::size_t keyLength) {
    const int order = std::memcmp(a.key(entryOfA), b.key(entryOfB), keyLength);
    return order != 0 ? order < 0 : a.value(entryOfA) < b.value(entryOfB);
}

}  // namespace

IndexSlot IndexSlot::forKeys(std::size_t keyLength, std::uint32_t pageSize) {
    const std::uint32_t fitting = (pageSize - IndexPage::entriesAt) / (keyLength + sizeof(std::uint32_t));
    return {.maxEntries = fitting % 2 == 0 ? fitting - 1 : fitting, .keyLength = static_cast<std::uint32_t>(keyLength)};
}

std::uint32_t IndexTree::roleAt(std::uint32_t height) const {
    return static_cast<std::uint32_t>(number_) * maxIndexDepth + height;
}

void IndexTree::check(const IndexNode& node, std::uint32_t height, const std::uint8_t* lowest,
                      const std::uint8_t* highest) const {
    const bool mayBeEmpty = slot_.depth == 1;
    if (node.count() > slot_.maxEntries || (node.count() == 0 && !mayBeEmpty)) throw IndexUnusable("A count is wrong");
    // The first key of an inner page is never compared.
    for (std::uint32_t i = height == 0 ? 0 : 1; i < node.count(); ++i) {
        requireOrder(lowest, node.key(i), keyLength());
        lowest = node.key(i);
    }
    requireOrder(lowest, highest, keyLength());
    if (height == 0 && hidesEntry(node)) throw IndexInDoubt("A count may be too low");
}

/// Whether what stands behind a leaf's last entry belongs between that and the next leaf's first. Other writers leave
/// old entries there, which as a rule don't.
bool IndexTree::hidesEntry(const IndexNode& leaf) const {
    const std::uint32_t behind = leaf.count();
    if (behind == slot_.maxEntries || leaf.value(behind) == 0) return false;
    if (behind > 0 && !standsBefore(leaf, behind - 1, leaf, behind, keyLength())) return false;
    if (leaf.next() == 0) return true;
    const IndexNode next(pages_.at(leaf.next()).bytes.get(), leaf.next(), slot_.keyLength);
    return standsBefore(leaf, behind, next, 0, keyLength());
}

IndexNode IndexTree::node(std::uint32_t offset, std::uint32_t height, const std::uint8_t* lowest,
                          const std::uint8_t* highest) {
    IndexPage& page = pages_.at(offset);
    const IndexNode found(page.bytes.get(), offset, slot_.keyLength);
    if (page.role != roleAt(height)) {
        if (page.role != 0) throw IndexUnusable("A page serves two purposes");
        check(found, height, lowest, highest);
        page.role = roleAt(height);
    }
    return found;
}

IndexNode IndexTree::child(const IndexNode& parent, std::uint32_t entry, std::uint32_t parentHeight) {
    return node(parent.value(entry), parentHeight - 1, entry > 0 ? parent.key(entry) : nullptr,
                entry + 1 < parent.count() ? parent.key(entry + 1) : nullptr);
}

IndexNode IndexTree::newNode(std::uint32_t height) {
    const std::uint32_t offset = pages_.allocate();
    pages_.at(offset).role = roleAt(height);
    return node(offset, height);
}

const IndexNode& IndexTree::change(const IndexNode& node) {
    pages_.at(node.offset()).changed = true;
    return node;
}

bool IndexTree::isKey(const Entry& entry, const std::uint8_t* key) const {
    return entry.key != nullptr && std::memcmp(entry.key, key, keyLength()) == 0;
}

/// Breaks a tie: whether an entry that has the sought key, and so all beneath it, comes after this row of that key. The
/// first leaf entry beneath decides, whose key may be larger than the one that stands for it further up.
bool IndexTree::beginsBehind(IndexNode node, std::uint32_t entry, std::uint32_t height, std::int32_t row) {
    if (row == 0) return true;
    const std::uint8_t* key = node.key(entry);
    for (; height > 0; --height) node = child(node, std::exchange(entry, 0), height);
    return node.value(entry) > static_cast<std::uint32_t>(row) || !isKey({node.key(entry)}, key);
}

void IndexTree::seek(IndexPosition& position, const std::uint8_t* key, std::int32_t row) {
    const SoughtKey sought(key, keyLength());
    position.leavesPassed = 0;
    IndexNode current = root();
    for (std::uint32_t height = slot_.depth - 1;; --height) {
        const auto isBehind = [&](std::uint32_t i) {
            return sought.isBelow(current.key(i), [&] { return beginsBehind(current, i, height, row); });
        };
        if (height == 0) {
            position.steps[0] = {current, firstWhere(0, current.count(), isBehind)};
            return;
        }
        const std::uint32_t entry = firstWhere(1, current.count(), isBehind) - 1;
        position.steps[height] = {current, entry};
        current = child(current, entry, height);
    }
}

bool IndexTree::enterNeighbourLeaf(IndexPosition& position, bool forward) {
    auto& steps = position.steps;
    const auto isOutermost = [&](const auto& step) { return step.entry == (forward ? step.node.count() - 1 : 0); };
    std::uint32_t height = 1;
    while (height < slot_.depth && isOutermost(steps[height])) ++height;
    const IndexNode leaf = steps[0].node;
    if (height == slot_.depth) {
        if ((forward ? leaf.next() : leaf.previous()) != 0) throw IndexUnusable("Leaves are missing");
        return false;
    }
    if (++position.leavesPassed > pages_.pageCount()) throw IndexUnusable("Two links lead to one page");
    const std::uint8_t* separator = steps[height].node.key(steps[height].entry + (forward ? 1 : 0));
    steps[height].entry += forward ? 1 : -1;
    for (; height > 0; --height) {
        const IndexNode below = child(steps[height].node, steps[height].entry, height);
        const std::uint32_t last = height == 1 ? below.count() : below.count() - 1;
        steps[height - 1] = {below, forward ? 0 : last};
    }
    const auto [left, right] = forward ? std::pair(leaf, steps[0].node) : std::pair(steps[0].node, leaf);
    requireNeighbours(left, right);
    requireOrder(left.key(left.count() - 1), separator, keyLength());
    requireOrder(separator, right.key(0), keyLength());
    return true;
}

IndexTree::Entry IndexTree::next(IndexPosition& position) {
    IndexPosition::Step& leaf = position.steps[0];
    while (leaf.entry == leaf.node.count()) {
        if (!enterNeighbourLeaf(position, true)) return {};
    }
    const std::uint32_t entry = leaf.entry++;
    return {leaf.node.key(entry), static_cast<std::int32_t>(leaf.node.value(entry))};
}

IndexTree::Entry IndexTree::previous(IndexPosition& position) {
    IndexPosition::Step& leaf = position.steps[0];
    while (leaf.entry == 0) {
        if (!enterNeighbourLeaf(position, false)) return {};
    }
    const std::uint32_t entry = --leaf.entry;
    return {leaf.node.key(entry), static_cast<std::int32_t>(leaf.node.value(entry))};
}

bool IndexTree::contains(const std::uint8_t* key) {
    IndexPosition position;
    seek(position, key);
    return isKey(next(position), key);
}

bool IndexTree::contains(const std::uint8_t* key, std::int32_t row) {
    IndexPosition position;
    return seekEntry(position, key, row);
}

void IndexTree::link(const IndexNode& left, std::uint32_t rightOffset, std::uint32_t height) {
    change(left).setNext(rightOffset);
    if (rightOffset != 0) change(node(rightOffset, height)).setPrevious(left.offset());
}

/// Shares the entries of a full page, and one more, with a new page to its right.
IndexNode IndexTree::split(const IndexPosition::Step& step, std::uint32_t height, const std::uint8_t* key,
                           std::uint32_t value) {
    const IndexNode& left = step.node;
    const IndexNode right = newNode(height);
    const std::uint32_t half = slot_.maxEntries / 2 + 1;
    const bool goesLeft = step.entry < half;
    const std::uint32_t kept = goesLeft ? half - 1 : half;
    left.moveTo(right, 0, kept, left.count() - kept);
    if (goesLeft) {
        left.insert(step.entry, key, value);
    } else {
        right.insert(step.entry - kept, key, value);
    }
    link(right, left.next(), height);
    link(left, right.offset(), height);
    return right;
}

void IndexTree::growRoot(const IndexNode& right) {
    if (slot_.depth == maxIndexDepth) throw IndexUnusable("The tree is too deep");
    const IndexNode top = newNode(slot_.depth);
    top.insert(0, zeroKey.data(), slot_.root);
    top.insert(1, right.key(0), right.offset());
    slot_.root = top.offset();
    ++slot_.depth;
}

/// Tells whether a page was split.
bool IndexTree::insertAt(IndexPosition& position, const std::uint8_t* key, std::uint32_t value) {
    for (std::uint32_t height = 0;; ++height) {
        const IndexPosition::Step& step = position.steps[height];
        if (step.node.count() < slot_.maxEntries) {
            change(step.node).insert(step.entry, key, value);
            return height > 0;
        }
        const IndexNode right = split(step, height, key, value);
        if (height + 1 == slot_.depth) {
            growRoot(right);
            return true;
        }
        ++position.steps[height + 1].entry;
        key = right.key(0);
        value = right.offset();
    }
}

void IndexTree::insert(const std::uint8_t* key, std::int32_t row) {
    IndexPosition position;
    seek(position, key, row);
    insertAt(position, key, row);
}

void IndexTree::append(IndexEntries& entries, bool unique) {
    if (entries.size() == 0) return;
    if (unique) entries.dropDuplicates();
    IndexPosition position;
    seek(position, entries.key(0), entries.row(0));

    // So many entries touch most pages, unless they all go to the end. Those are cheaper to read in long runs than one
    // by one, and to fill anew than to split.
    const bool isEmpty = root().count() == 0;
    if (isEmpty || (entries.size() > pages_.pageCount() && position.steps[0].node.next() != 0)) {
        if (!isEmpty) pages_.readAll();
        if (isEmpty || !unique) return merge(entries);
    }
    for (std::size_t i = 0; i < entries.size(); ++i) {
        const std::uint8_t* key = entries.key(i);
        if (unique && contains(key)) continue;
        if (position.steps[0].node.offset() == 0 || !advanceInLeaf(position, key)) seek(position, key, entries.row(i));
        // After a split the way to the leaf is no longer known.
        if (insertAt(position, key, entries.row(i))) position.steps[0] = {};
    }
}

/// Moves on behind all entries up to this key. False unless an entry of the leaf is larger, or the leaf is the last.
bool IndexTree::advanceInLeaf(IndexPosition& position, const std::uint8_t* key) const {
    const SoughtKey sought(key, keyLength());
    auto& [leaf, entry] = position.steps[0];
    while (entry < leaf.count() && !sought.isBelow(leaf.key(entry), [] { return false; })) ++entry;
    return entry < leaf.count() || leaf.next() == 0;
}

bool IndexTree::seekEntry(IndexPosition& position, const std::uint8_t* key, std::int32_t row) {
    for (const std::int32_t start : {row - 1, 0}) {
        seek(position, key, start);
        for (Entry entry = next(position); isKey(entry, key); entry = next(position)) {
            if (entry.row == row) return true;
        }
    }
    return false;
}

/// Keeps the separators above a leaf equal to its first key.
void IndexTree::passFirstKeyUp(const IndexPosition& position) {
    for (std::uint32_t height = 1; height < slot_.depth; ++height) {
        const IndexPosition::Step& step = position.steps[height];
        change(step.node).setKey(step.entry, position.steps[0].node.key(0));
        if (step.entry > 0) break;
    }
}

/// Joins a page that is less than half full with its right neighbour, or for want of one its left; when one page can't
/// hold both, they share their entries.
void IndexTree::refill(const IndexPosition::Step& parent, std::uint32_t height) {
    if (parent.node.count() < 2) throw IndexUnusable("A page has a single child");
    const std::uint32_t rightEntry = std::min(parent.entry + 1, parent.node.count() - 1);
    const IndexNode left = change(child(parent.node, rightEntry - 1, height + 1));
    const IndexNode right = change(child(parent.node, rightEntry, height + 1));
    if (left.offset() == right.offset()) throw IndexUnusable("Two links lead to one page");
    if (height > 0) right.setKey(0, parent.node.key(rightEntry));

    const std::uint32_t total = left.count() + right.count();
    if (total <= slot_.maxEntries) {
        right.moveTo(left, left.count(), 0, right.count());
        link(left, right.next(), height);
        change(parent.node).erase(rightEntry, 1);
        pages_.release(right.offset());
        return;
    }
    if (left.count() < right.count()) {
        right.moveTo(left, left.count(), 0, total / 2 - left.count());
    } else {
        const std::uint32_t moved = total / 2 - right.count();
        left.moveTo(right, 0, left.count() - moved, moved);
    }
    change(parent.node).setKey(rightEntry, right.key(0));
}

bool IndexTree::erase(const std::uint8_t* key, std::int32_t row) {
    IndexPosition position;
    if (!seekEntry(position, key, row)) return false;
    const IndexPosition::Step& leaf = position.steps[0];
    change(leaf.node).erase(leaf.entry - 1, 1);
    if (leaf.entry == 1 && leaf.node.count() > 0) passFirstKeyUp(position);

    for (std::uint32_t height = 0; height + 1 < slot_.depth; ++height) {
        if (position.steps[height].node.count() > slot_.maxEntries / 2) break;
        refill(position.steps[height + 1], height);
    }
    if (const IndexNode top = root(); slot_.depth > 1 && top.count() == 1) {
        slot_.root = top.value(0);
        --slot_.depth;
        pages_.release(top.offset());
    }
    return true;
}

/// Fills pages from left to right; the last two share their entries, so that neither is less than half full.
template <class NextEntry>
std::vector<IndexNode> IndexTree::buildLevel(std::size_t count, std::uint32_t height, NextEntry nextEntry) {
    std::vector<IndexNode> level;
    std::size_t done = 0;
    do {
        const std::size_t left = count - done;
        const bool lastButOne = left > slot_.maxEntries && left < std::size_t{2} * slot_.maxEntries;
        const std::size_t taken = lastButOne ? left / 2 : std::min<std::size_t>(left, slot_.maxEntries);
        const IndexNode page = newNode(height);
        for (std::uint32_t i = 0; i < taken; ++i) {
            const auto [key, value] = nextEntry(done++);
            page.insert(i, key, value);
        }
        if (!level.empty()) link(level.back(), page.offset(), height);
        level.push_back(page);
    } while (done < count);
    return level;
}

template <class NextEntry>
void IndexTree::buildFrom(std::size_t count, NextEntry nextEntry) {
    auto level = buildLevel(count, 0, nextEntry);
    for (slot_.depth = 1; level.size() > 1; ++slot_.depth) {
        level = buildLevel(level.size(), slot_.depth, [&](std::size_t i) {
            return std::pair(i == 0 ? zeroKey.data() : level[i].key(0), level[i].offset());
        });
    }
    slot_.root = level.front().offset();
}

void IndexTree::build(const IndexEntries& entries) {
    buildFrom(entries.size(), [&](std::size_t i) { return std::pair(entries.key(i), entries.row(i)); });
}

/// Builds the tree anew from its own entries and these. Each old leaf is given back as soon as it is read, to become
/// one of the new ones.
void IndexTree::merge(const IndexEntries& entries) {
    std::vector<IndexNode> leaves = takeLeaves();
    std::size_t count = entries.size();
    for (const IndexNode& leaf : leaves) count += leaf.count();

    auto leaf = leaves.begin();
    if (leaf->count() == 0) pages_.chainAsFree(leaf++->offset());
    std::uint32_t inLeaf = 0;
    std::size_t added = 0;
    buildFrom(count, [&](std::size_t) -> std::pair<const std::uint8_t*, std::uint32_t> {
        const bool takesAdded =
            leaf == leaves.end() ||
            (added < entries.size() && std::memcmp(entries.key(added), leaf->key(inLeaf), keyLength()) < 0);
        if (takesAdded) {
            const std::size_t i = added++;
            return {entries.key(i), entries.row(i)};
        }
        const std::pair old(leaf->key(inLeaf), leaf->value(inLeaf));
        if (++inLeaf == leaf->count()) {
            pages_.chainAsFree(leaf++->offset());
            inLeaf = 0;
        }
        return old;
    });
}

/// Leaves the slot without a root, and gives the inner pages back.
std::vector<IndexNode> IndexTree::takeLeaves() {
    std::vector<IndexNode> level{root()};
    for (std::uint32_t height = slot_.depth - 1; height > 0; --height) {
        for (const IndexNode& parent : std::exchange(level, {})) {
            for (std::uint32_t i = 0; i < parent.count(); ++i) {
                level.push_back(child(parent, i, height));
                pages_.at(level.back().offset()).role = takenRole;
            }
            pages_.chainAsFree(parent.offset());
        }
    }
    for (std::size_t i = 1; i < level.size(); ++i) requireNeighbours(level[i - 1], level[i]);
    if (level.front().previous() != 0 || level.back().next() != 0) throw IndexUnusable("Leaves are missing");
    slot_.root = 0;
    return level;
}

void IndexTree::release() {
    const std::vector<IndexNode> leaves = takeLeaves();
    // Backwards, so that they are used again in the order that they have now.
    for (auto leaf = leaves.rbegin(); leaf != leaves.rend(); ++leaf) pages_.chainAsFree(leaf->offset());
}

}  // namespace tabrix

#pragma once

#include <cstddef>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/door.h"
#include "tables/text/charset.h"

namespace tabrix LU_DOOR {

inline constexpr std::string_view readOnlyKey = "\\IsReadOnly";
inline constexpr std::size_t maxMetadataKeyLength = 239;

struct MetadataNode {
    std::string name;
    std::string value;                          ///< Line feeds stand between the pieces of a long value.
    std::vector<MetadataNode> children;         ///< In the order in which they were added.
    std::map<std::string, std::size_t> places;  ///< Where each child stands, by its name in upper case.

    /// The value as it was set: its pieces joined.
    std::string text() const;
};

/// A table's metadata: a tree of keys with text values. A key is the path of names from the root, each behind a
/// backslash, such as "\Lu\Min. Points"; the root is "\". Names are compared without regard to case.
class MetadataTree {
public:
    /// Keys and values are bytes in `charset`.
    explicit MetadataTree(CharsetId charset) : charset_(charset) {}

    bool empty() const { return root_.children.empty(); }
    const MetadataNode& root() const { return root_; }

    /// The node of a key; null when there is no such key.
    const MetadataNode* find(std::string_view key) const;
    /// The joined value; empty for a missing key.
    std::string text(std::string_view key) const;

    /// Sets a value as it is and makes the keys above it. False for a key that doesn't begin with a backslash, is too
    /// long, or has a name that is empty or reads as the mark of a continuation line ("+1").
    bool set(std::string_view key, std::string_view value);
    /// Adds a piece to the value of an existing key.
    bool append(std::string_view key, std::string_view piece);
    /// Sets a caller's value, cut into pieces that fit a line. Throws 1999 for a bad key and for line ends. False for
    /// the key `readOnlyKey`, which is the library's own.
    bool setText(std::string_view key, std::string_view value);
    /// Removes a key with all below it.
    bool remove(std::string_view key);
    /// Adds the keys of `other`, and its values where this tree has none.
    void merge(const MetadataTree& other);

    /// True unless the tree is empty or `readOnlyKey` is "FALSE".
    bool isReadOnly() const;
    bool isSeamless() const { return isSet("\\IsSeamless"); }
    bool isDrilldown() const { return isSet("\\IsDrilldown"); }

private:
    std::vector<std::string_view> namesOf(std::string_view key) const;
    MetadataNode* follow(std::span<const std::string_view> names);
    MetadataNode& makeChild(MetadataNode& parent, std::string_view name);
    void mergeNode(MetadataNode& target, const MetadataNode& source);
    bool isSet(std::string_view flagKey) const;

    CharsetId charset_;
    MetadataNode root_;
};

}  // namespace tabrix
